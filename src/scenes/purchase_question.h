#pragma once
// The store that comes with the game's own server takes no money, so it asks the player each time.

// From now on purchases are possible, each after a yes in a dialog. Only for a run with that server.
void openLocalStore();

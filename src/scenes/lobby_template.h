#pragma once
// Registers the lobby and what belongs to it.
void registerLobby();

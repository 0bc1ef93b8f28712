#pragma once
// The game plays by itself, without a window, with real taps and its real server: saves a picture and prints
// a line at each stop, and keeps the books beside the wallet. Answers the process's exit code; not reaching a
// stop, or a chip too many or too few, is an error.
#include "game/options.h"

int takeTour(const GameOptions& options);

#pragma once
// The game plays by itself, without a window, with real taps and its real server: saves a picture at each
// stop and checks the wallet. Answers the process's exit code; not reaching a stop is an error.
#include "game/options.h"

int takeTour(const GameOptions& options);

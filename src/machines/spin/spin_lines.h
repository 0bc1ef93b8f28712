#pragma once
// Forced spins in text form, one document each way: what `spin-odds --forced` reads and answers.
#include "machines/spin/classic.h"
#include "machines/spin/spin.h"
#include "machines/spin/tumble.h"

// {"stops":[0,2,1,0,0]} and, where the family knows them, "free", "mystery", "reelSet", "feature" and
// "heldWilds". The answer: {"payout","freeSpins","wins":[{"pay","symbol","count","index"}]}; ways and
// scatters have no index.
Json answerSpinLine(const SpinSheet& sheet, const Json& line);

// {"window":[[three names],...]}, a list for each reel.
Json answerSpinLine(const ClassicSheet& sheet, const Json& line);

// The same at rest, with "refill": for each reel the names that fall in, the first to fall first. The answer
// has "tumbles", what each window paid.
Json answerSpinLine(const TumbleSheet& sheet, const Json& line);

#pragma once
// How loud a sound is to the ear, and whether it clicks.
#include "render.h"

// The mean of its sounding moments (a tenth of a second each), weighted as the ear hears, in dB below full
// scale.
double loudness(const Samples& samples);
float peak(const Samples& samples);

// The jump at the ends, compared with the steps beside it: at most 1 where nothing clicks. A loop's end is
// followed by its beginning, any other sound by silence.
double clickAtEnds(const Samples& samples, bool isLoop);

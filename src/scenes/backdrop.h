#pragma once
// What lies behind the screens outside the machines.
#include "engine/graphics.h"
#include "engine/names.h"

constexpr float logoY = 130;  // from the middle of the screen

Image& addBackdrop(Node& root);     // covers any window and swallows taps
Node& addTitlePicture(Node& root);  // the game's logo before turning light

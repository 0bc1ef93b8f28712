#pragma once
// What lies behind the screens outside the machines.
#include "engine/graphics.h"
#include "engine/names.h"

Image& addBackdrop(Node& root);    // covers any window and swallows taps
void addTitlePicture(Node& root);  // the game's logo before turning light

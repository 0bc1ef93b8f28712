#pragma once
// How the symbols of a machine are drawn.
#include "machines.h"
#include "studio.h"

// Draws the symbol around 0,0 in a cell of this size.
Layer symbolLayer(const Machine& machine, const std::string& symbol, const Json& recipes, double width,
                  double height);

// A symbol in parts: its plate, the emblem that moves on it, and the label over both. None: it moves whole.
std::vector<Layer> symbolParts(const Layer& symbol);

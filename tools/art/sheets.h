#pragma once
// Overview pictures for people: many of the build's pictures side by side.
#include <string>
#include <vector>

#include "catalogue.h"
#include "machines.h"

// The tiles of the lobby in tiles.png; eight machines a picture, with every symbol on their reels, in
// screens-1.png and on; and what the pay tables tell, one machine of each family, in pages-1.png and on.
void drawSheets(const std::vector<const Machine*>& machines, const Catalogue& catalogue, const Json& recipes,
                const std::string& folder);

#pragma once
// Overview pictures for people: many of the build's pictures side by side.
#include <string>
#include <vector>

#include "machines.h"

// Under `outputFolder`/sheets: tiles.png, symbols.png (eight machines) and pages.png (four pay-table pages).
void drawSheets(const std::vector<const Machine*>& machines, const std::string& outputFolder);

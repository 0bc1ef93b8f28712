#pragma once
// Pay-table pages, drawn from the machine's own sheet.
#include "machines.h"
#include "studio.h"

// What the page tells follows from its key: lines, pays, or the rules of the machine's features.
std::vector<Layer> payTablePage(const Machine& machine, const std::string& key, int page, const Json& recipes,
                                double width, double height);

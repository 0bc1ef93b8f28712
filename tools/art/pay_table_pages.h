#pragma once
// Pay-table pages, drawn from the machine's own sheet and the rules of its family (content/art/rules.json).
#include "machines.h"
#include "studio.h"

// What the page tells follows from its key: lines, pays, or the rules of the machine's features.
std::vector<Layer> payTablePage(const Machine& machine, const std::string& key, const Json& recipes,
                                const Json& allRules, double width, double height);

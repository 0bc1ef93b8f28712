#pragma once
// Pay-table pages, drawn from the machine's own sheet and the rules of its family (content/art/rules.json).
#include "machines.h"
#include "machines/spin/sheet.h"
#include "studio.h"

// What the page tells follows from its key: lines, pays, or the rules of the machine's features.
std::vector<Layer> payTablePage(const Machine& machine, const std::string& key, const Json& recipes,
                                const Json& allRules, double width, double height);

// The most of a symbol that a line can show: the sheet's pays for more are never won. Many wilds are missing
// on the first reel, so that no line begins with them. For symbols that wilds help this is no limit.
int mostOnLine(const SpinSheet& sheet, std::string_view symbol);

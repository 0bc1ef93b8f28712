#pragma once
// Lines that look grown: skylines, foliage and grass as path data. The same numbers give the same lines.
#include <functional>
#include <string>
#include <string_view>
#include <vector>

using ReadNumber = std::function<double(std::string_view name, double fallback)>;

bool isNature(std::string_view kind);  // "ridge", "leaves" or "grass"

// One path for each tone, the darkest first; a ridge has one. What the numbers mean stands in pieces.h.
std::vector<std::string> drawNature(std::string_view kind, const ReadNumber& number);

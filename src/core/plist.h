#pragma once
// Property lists, as sprite sheets and particle systems are written: dictionaries, lists, texts, numbers and
// switches. Error on anything else.
#include <string>
#include <string_view>

#include "base/json.h"

struct PList {
    static Json Load(const std::string& file);
    static Json LoadText(std::string_view text);
};

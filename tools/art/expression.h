#pragma once
// Small sums inside templates: "{width / 2 + 6}", "{radius * cos(30 * i)}", "{label}".
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>

struct TemplateError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Answers the text of a name; an unknown name is an error of the finder's.
using FindName = std::function<std::string(std::string_view)>;

// Numbers, names, + - * / %, comparisons, "a ? b : c", and sin, cos (degrees), min, max, abs, floor,
// random(seed).
double evaluate(std::string_view expression, const FindName& find);

// Replaces every "{...}": a lone name gives its text, "mix(one, other, part)" a colour between two, anything
// else a number with at most two decimals.
std::string fillIn(std::string_view text, const FindName& find);

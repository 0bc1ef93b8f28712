#pragma once
// Numbers and plain text forms, read and written without the process locale.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Shortest plain decimals, no exponent, no needless ".0".
std::string plainNumber(double value);

// Outer blanks and a sign are allowed, nothing else may follow; none when the text is no finite number.
std::optional<double> parseNumber(std::string_view text);
std::optional<std::int64_t> parseWhole(std::string_view text);

// "," between groups of three, "." before the decimals. Halves go away from zero, judged on the shortest
// decimal form: 2.675 -> "2.68". `ungroup` reads it back.
std::string grouped(double value, int decimals = 0);
std::optional<double> ungroup(std::string_view text);

// Fixed decimals without grouping, rounded like `grouped`.
std::string fixedNumber(double value, int decimals);
// At most so many decimals, without trailing zeros: the pattern "0.##" is (x, 2).
std::string shortNumber(double value, int decimals);

std::string trimmed(std::string_view text);
std::string lowered(std::string_view text);  // ASCII letters only
// With a blank for each letter that a terminal obeys, such as the end of a line.
std::string onOneLine(std::string text);
std::string replacedAll(std::string text, std::string_view from, std::string_view to);
std::vector<std::string> split(std::string_view text, char separator);

#pragma once
// Moments as local date-and-time text with the offset, as stored and sent: "2024-05-01T14:00:00+02:00". Kept
// and compared they are UTC seconds.
#include <optional>
#include <string>
#include <string_view>

std::string dateText(double utcSeconds);
std::optional<double> parseDateText(std::string_view text);  // none when it is no such text

#include "base/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

std::string_view withoutBlanks(std::string_view text) {
    const auto first = text.find_first_not_of(" \t\r\n");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

// from_chars knows no plus sign.
std::string_view withoutPlus(std::string_view text) {
    const bool plus = text.size() > 1 && text[0] == '+' && text[1] != '-' && text[1] != '+';
    return plus ? text.substr(1) : text;
}

// Adds one to the last digit of a text of digits with at most one point.
void roundUp(std::string& digits) {
    for (std::size_t i = digits.size(); i-- > 0;) {
        if (digits[i] == '.') continue;
        if (digits[i] != '9') {
            ++digits[i];
            return;
        }
        digits[i] = '0';
    }
    digits.insert(digits.begin(), '1');
}

}  // namespace

std::string plainNumber(double value) {
    if (!std::isfinite(value)) return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return "0";
    char buffer[400];
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed);
    return {buffer, end.ptr};
}

std::optional<double> parseNumber(std::string_view text) {
    text = withoutPlus(withoutBlanks(text));
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || error != std::errc() || end != text.data() + text.size() || !std::isfinite(value))
        return {};
    return value;
}

std::optional<std::int64_t> parseWhole(std::string_view text) {
    text = withoutPlus(withoutBlanks(text));
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

std::string fixedNumber(double value, int decimals) {
    if (!std::isfinite(value)) return plainNumber(value);
    std::string digits = plainNumber(std::abs(value));
    const auto point = std::min(digits.find('.'), digits.size());
    const std::size_t wanted = point + (decimals > 0 ? static_cast<std::size_t>(decimals) + 1 : 0);
    if (point == digits.size() && decimals > 0) digits += '.';
    const bool up = wanted < digits.size() && digits[decimals > 0 ? wanted : point + 1] >= '5';
    digits.resize(wanted, '0');
    if (up) roundUp(digits);
    const bool zero = digits.find_first_not_of("0.") == std::string::npos;
    return value < 0 && !zero ? "-" + digits : digits;
}

std::string grouped(double value, int decimals) {
    std::string text = fixedNumber(value, decimals);
    if (!std::isfinite(value)) return text;
    const std::size_t first = text[0] == '-' ? 1 : 0;
    for (std::size_t at = std::min(text.find('.'), text.size()); at > first + 3;) {
        at -= 3;
        text.insert(at, 1, ',');
    }
    return text;
}

std::optional<double> ungroup(std::string_view text) {
    return parseNumber(replacedAll(std::string(text), ",", ""));
}

std::string shortNumber(double value, int decimals) {
    std::string text = fixedNumber(value, decimals);
    if (text.find('.') == std::string::npos) return text;
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text == "-0" ? "0" : text;
}

std::string trimmed(std::string_view text) { return std::string(withoutBlanks(text)); }

std::string lowered(std::string_view text) {
    std::string result(text);
    for (char& c : result) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
    }
    return result;
}

std::string replacedAll(std::string text, std::string_view from, std::string_view to) {
    if (from.empty()) return text;
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size()) {
        text.replace(at, from.size(), to);
    }
    return text;
}

std::string onOneLine(std::string text) {
    unsigned char before = 0;
    for (char& letter : text) {
        const auto here = static_cast<unsigned char>(letter);
        if (here < ' ' || here == 0x7f) letter = ' ';
        if (before == 0xc2 && here < 0xa0) letter = '\xa0';  // U+0080 to U+009F, which some obey, too
        before = here;
    }
    return text;
}

std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (std::size_t start = 0;;) {
        const auto end = text.find(separator, start);
        parts.emplace_back(text.substr(start, end == std::string_view::npos ? end : end - start));
        if (end == std::string_view::npos) return parts;
        start = end + 1;
    }
}

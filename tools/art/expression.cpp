#include "expression.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

double toNumber(const std::string& text, std::string_view name) {
    double value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        throw TemplateError(fmt::format("\"{}\" is not a number: \"{}\"", name, text));
    return value;
}

double scatter(double seed) {
    double value = std::sin(seed * 12.9898 + 4.1414) * 43758.5453;
    return value - std::floor(value);
}

bool isLetter(char c) { return std::isalpha(static_cast<unsigned char>(c)) || c == '_'; }
bool isDigit(char c) { return std::isdigit(static_cast<unsigned char>(c)) || c == '.'; }

class Parser {
public:
    Parser(std::string_view text, const FindName& find) : text_(text), find_(find) {}

    double whole() {
        double value = choice();
        if (peek()) throw TemplateError(fmt::format("cannot read \"{}\"", text_));
        return value;
    }

private:
    char peek() {
        while (at_ < text_.size() && text_[at_] == ' ') ++at_;
        return at_ < text_.size() ? text_[at_] : 0;
    }
    bool take(char wanted) {
        if (peek() != wanted) return false;
        ++at_;
        return true;
    }
    double choice() {
        double test = comparison();
        if (!take('?')) return test;
        double yes = choice();
        if (!take(':')) throw TemplateError(fmt::format("\"{}\" lacks a ':'", text_));
        double no = choice();
        return test ? yes : no;
    }
    double comparison() {
        double left = sum();
        if (take('<')) return left < sum();
        if (take('>')) return left > sum();
        if (take('=')) return take('='), left == sum();
        return left;
    }
    double sum() {
        double value = product();
        while (true) {
            if (take('+'))
                value += product();
            else if (take('-'))
                value -= product();
            else
                return value;
        }
    }
    double product() {
        double value = factor();
        while (true) {
            if (take('*'))
                value *= factor();
            else if (take('/'))
                value /= factor();
            else if (take('%'))
                value = std::fmod(value, factor());
            else
                return value;
        }
    }
    double factor() {
        if (take('-')) return -factor();
        if (take('(')) {
            double value = choice();
            if (!take(')')) throw TemplateError(fmt::format("\"{}\" lacks a ')'", text_));
            return value;
        }
        if (isDigit(peek())) return toNumber(std::string(word(isDigit)), "number");
        if (!isLetter(peek())) throw TemplateError(fmt::format("cannot read \"{}\"", text_));
        std::string_view name = word([](char c) { return isLetter(c) || isDigit(c); });
        return take('(') ? call(name) : toNumber(find_(name), name);
    }
    template <typename Test>
    std::string_view word(Test test) {
        std::size_t start = at_;
        while (at_ < text_.size() && test(text_[at_])) ++at_;
        return text_.substr(start, at_ - start);
    }
    double call(std::string_view name) {
        std::vector<double> values{choice()};
        while (take(',')) values.push_back(choice());
        if (!take(')')) throw TemplateError(fmt::format("\"{}\" lacks a ')'", text_));
        double a = values[0], b = values.back();
        if (name == "sin") return std::sin(a * std::numbers::pi / 180);
        if (name == "cos") return std::cos(a * std::numbers::pi / 180);
        if (name == "min") return std::min(a, b);
        if (name == "max") return std::max(a, b);
        if (name == "abs") return std::abs(a);
        if (name == "floor") return std::floor(a);
        if (name == "random") return scatter(a);
        throw TemplateError(fmt::format("no function \"{}\"", name));
    }

    std::string_view text_;
    const FindName& find_;
    std::size_t at_ = 0;
};

bool isName(std::string_view text) {
    for (char c : text)
        if (!isLetter(c) && !isDigit(c)) return false;
    return !text.empty() && isLetter(text[0]);
}

std::string shortNumber(double value) {
    std::string text = fmt::format("{:.2f}", value);
    while (text.back() == '0') text.pop_back();
    if (text.back() == '.') text.pop_back();
    return text == "-0" ? "0" : text;
}

bool isMix(std::string_view text) { return text.starts_with("mix(") && text.ends_with(')'); }
std::string mixed(std::string_view text, const FindName& find);

// "#rgb" or "#rrggbb", the name of such a colour, or a mix.
std::array<double, 3> colourOf(std::string_view word, const FindName& find) {
    word.remove_prefix(std::min(word.find_first_not_of(' '), word.size()));
    const std::string text = word.starts_with('#') ? std::string(word)
                             : isMix(word)         ? mixed(word, find)
                                                   : find(word);
    const std::size_t digits = text.size() / 3;
    if (text[0] != '#' || text.size() != 3 * digits + 1 || digits < 1 || digits > 2 ||
        text.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string::npos)
        throw TemplateError(fmt::format("\"{}\" is no colour", text));
    std::array<double, 3> parts{};
    for (std::size_t i = 0; i < 3; ++i)
        parts[i] = std::stoi(text.substr(1 + digits * i, digits), nullptr, 16) * (digits == 1 ? 17 : 1);
    return parts;
}

std::size_t commaOutsideBrackets(std::string_view words, std::size_t at) {
    for (int open = 0; at < words.size(); ++at) {
        if (words[at] == '(') ++open;
        if (words[at] == ')') --open;
        if (words[at] == ',' && open == 0) return at;
    }
    return std::string_view::npos;
}

std::string mixed(std::string_view text, const FindName& find) {
    const std::string_view words = text.substr(4, text.size() - 5);
    const std::size_t first = commaOutsideBrackets(words, 0), second = commaOutsideBrackets(words, first + 1);
    if (first == std::string_view::npos || second == std::string_view::npos)
        throw TemplateError(fmt::format("\"{}\" lacks a part", text));
    const auto one = colourOf(words.substr(0, first), find);
    const auto other = colourOf(words.substr(first + 1, second - first - 1), find);
    const double part = std::clamp(evaluate(words.substr(second + 1), find), 0., 1.);
    const auto at = [&](int i) { return static_cast<int>(std::lround(one[i] + (other[i] - one[i]) * part)); };
    return fmt::format("#{:02x}{:02x}{:02x}", at(0), at(1), at(2));
}

}  // namespace

double evaluate(std::string_view expression, const FindName& find) {
    return Parser(expression, find).whole();
}

std::string fillIn(std::string_view text, const FindName& find) {
    std::string result;
    while (true) {
        std::size_t open = text.find('{');
        result += text.substr(0, open);
        if (open == std::string_view::npos) return result;
        std::size_t close = text.find('}', open);
        if (close == std::string_view::npos) throw TemplateError(fmt::format("\"{}\" lacks a '}}'", text));
        std::string_view inner = text.substr(open + 1, close - open - 1);
        if (isMix(inner))
            result += mixed(inner, find);
        else
            result += isName(inner) ? find(inner) : shortNumber(evaluate(inner, find));
        text.remove_prefix(close + 1);
    }
}

#include "base/json.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "base/number_text.h"

namespace {

[[noreturn]] void wrong(std::string_view name, std::string_view wanted, const Json& value) {
    const std::string found =
        value.is_structured() ? std::string(value.type_name()) : textForm(value).value_or("null");
    throw DocumentError(fmt::format("\"{}\": {} expected, found {}", name, wanted, found.substr(0, 40)));
}

[[noreturn]] void missing(std::string_view key) {
    throw DocumentError(fmt::format("\"{}\" is missing", key));
}

void requireFinite(const Json& value) {
    if (value.is_number_float() && !std::isfinite(value.get<double>())) {
        throw DocumentError("a number that is not finite cannot be written");
    }
    if (value.is_structured()) {
        for (const Json& member : value) requireFinite(member);
    }
}

std::string dump(const Json& value, int indent) {
    requireFinite(value);
    return value.dump(indent, ' ', false, Json::error_handler_t::replace);
}

const Json& required(const Json& document, std::string_view key) {
    const Json* member = findMember(document, key);
    if (!member) missing(key);
    return *member;
}

// An object or list, also when it arrives as its JSON text.
Json structured(Json value, std::string_view name, Json::value_t kind) {
    const std::string_view wanted = kind == Json::value_t::object ? "an object" : "a list";
    if (value.type() == kind) return value;
    if (!value.is_string()) wrong(name, wanted, value);
    Json parsed = parseJson(value.get_ref<const std::string&>());
    if (parsed.type() != kind) wrong(name, wanted, parsed);
    return parsed;
}

// The position behind a text, a comment or a single letter that begins here.
std::size_t endOfQuoted(std::string_view text, std::size_t at) {
    const auto behind = [&](std::string_view end, std::size_t from) {
        const std::size_t found = text.find(end, from);
        return found == std::string_view::npos ? text.size() : found + end.size();
    };
    if (text.substr(at, 2) == "//") return behind("\n", at + 2);
    if (text.substr(at, 2) == "/*") return behind("*/", at + 2);
    if (text[at] != '"') return at + 1;
    for (++at; at < text.size() && text[at] != '"'; ++at) at += text[at] == '\\';
    return std::min(at + 1, text.size());
}

// Writing, copying and comparing a document follow its nesting by recursion, and each value takes far more
// room than its text: no document from outside may use up the stack or the memory. Ours are nested a dozen
// deep and hold less than a hundred thousand values.
void refuseOversized(std::string_view text) {
    constexpr int deepest = 200, mostValues = 2'000'000;
    int depth = 0, values = 1;
    char before = 0;  // the last letter that was no blank and no comment
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (letter <= ' ') continue;
        if (letter == '"' || letter == '/') i = endOfQuoted(text, i) - 1;
        if (letter == '/') continue;
        const bool opens = letter == '[' || letter == '{', closes = letter == ']' || letter == '}';
        // A value ends at each comma, and another one where a list or an object ends that is not empty.
        values += letter == ',' || (closes && before != '[' && before != '{');
        depth += opens - closes;
        if (depth > deepest) throw DocumentError("a document that is nested too deep");
        if (values > mostValues) throw DocumentError("a document of too many values");
        before = letter;
    }
}

// Servers that cut names by their length leave half a letter now and then, in bytes or of two escapes. It
// must not take the whole document.
std::string withWholeLetters(std::string_view text) {
    std::string whole = Json::parse(dump(text, -1));  // which replaces broken bytes
    const auto halfAt = [&](std::size_t at) {         // 1 and 2: those of a letter with two escapes
        unsigned half = 0;
        if (at + 6 <= whole.size() && whole.compare(at, 2, "\\u") == 0)
            std::from_chars(&whole[at + 2], &whole[at] + 6, half, 16);
        return half >> 10 == 0xd800 >> 10 ? 1 : half >> 10 == 0xdc00 >> 10 ? 2 : 0;
    };
    for (std::size_t at = 0; (at = whole.find('\\', at)) != std::string::npos;) {
        const bool isPair = halfAt(at) == 1 && halfAt(at + 6) == 2;
        if (!isPair && halfAt(at)) whole.replace(at, 6, "\\ufffd");
        at += isPair ? 12 : 2;
    }
    return whole;
}

Json parsed(std::string_view text) {
    try {
        return Json::parse(text, nullptr, true, true);
    } catch (const Json::parse_error&) {
        return Json::parse(withWholeLetters(text), nullptr, true, true);
    }
}

}  // namespace

Json parseJson(std::string_view text) {
    refuseOversized(text);
    try {
        return parsed(text);
    } catch (const Json::parse_error& error) {
        throw DocumentError(fmt::format("malformed document at byte {}", error.byte));
    } catch (const Json::out_of_range&) {
        throw DocumentError("a number that is too large");
    }
}

Json parseObject(std::string_view text) {
    return structured(parseJson(text), "document", Json::value_t::object);
}
Json parseList(std::string_view text) {
    return structured(parseJson(text), "document", Json::value_t::array);
}

Json parseOwnObject(std::string_view text) {
    if (!Json::accept(text, true)) throw DocumentError("a damaged document");
    return parseObject(text);
}

std::string compactJson(const Json& value) { return dump(value, -1); }
std::string indentedJson(const Json& value) { return dump(value, 2); }

Json jsonNumber(double value) {
    const bool isWhole = std::abs(value) < 9e15 && value == std::floor(value);
    return isWhole ? Json(static_cast<std::int64_t>(value)) : Json(value);
}

std::optional<std::string> textForm(const Json& value) {
    switch (value.type()) {
        case Json::value_t::null:
        case Json::value_t::discarded:
            return std::nullopt;
        case Json::value_t::string:
            return value.get<std::string>();
        case Json::value_t::boolean:
            return value.get<bool>() ? "True" : "False";
        case Json::value_t::number_integer:
            return std::to_string(value.get<std::int64_t>());
        case Json::value_t::number_unsigned:
            return std::to_string(value.get<std::uint64_t>());
        case Json::value_t::number_float:
            return plainNumber(value.get<double>());
        default:
            return compactJson(value);
    }
}

const Json* findMember(const Json& document, std::string_view key) {
    if (!document.is_object()) return nullptr;
    const auto found = document.find(key);
    return found == document.end() || found->is_null() ? nullptr : &*found;
}

double toDouble(const Json& value, std::string_view name) {
    if (value.is_number()) return value.get<double>();
    if (value.is_string()) {
        if (const auto number = parseNumber(value.get_ref<const std::string&>())) return *number;
    }
    wrong(name, "a number", value);
}

std::int64_t toInt64(const Json& value, std::string_view name) {
    if (value.is_number_unsigned() && value.get<std::uint64_t>() > INT64_MAX)
        wrong(name, "a whole number", value);
    if (value.is_number_integer()) return value.get<std::int64_t>();
    if (value.is_string()) {
        if (const auto whole = parseWhole(value.get_ref<const std::string&>())) return *whole;
    }
    const double number = toDouble(value, name);
    if (number != std::floor(number) || std::abs(number) >= 9.2e18) wrong(name, "a whole number", value);
    return static_cast<std::int64_t>(number);
}

int toInt(const Json& value, std::string_view name) {
    const std::int64_t whole = toInt64(value, name);
    if (whole < std::numeric_limits<int>::min() || whole > std::numeric_limits<int>::max()) {
        wrong(name, "a smaller whole number", value);
    }
    return static_cast<int>(whole);
}

bool toBool(const Json& value, std::string_view name) {
    if (value.is_boolean()) return value.get<bool>();
    if (value.is_string()) {
        const std::string text = lowered(trimmed(value.get_ref<const std::string&>()));
        if (text == "true") return true;
        if (text == "false") return false;
    }
    wrong(name, "true or false", value);
}

std::string toText(const Json& value, std::string_view name) {
    if (auto text = textForm(value)) return *std::move(text);
    missing(name);
}

Json asList(const Json& value) {
    if (value.is_array()) return value;
    return value.is_null() ? Json::array() : Json::array({value});
}

int readInt(const Json& document, std::string_view key) { return toInt(required(document, key), key); }
int readInt(const Json& document, std::string_view key, int fallback) {
    const Json* member = findMember(document, key);
    return member ? toInt(*member, key) : fallback;
}
std::int64_t readInt64(const Json& document, std::string_view key) {
    return toInt64(required(document, key), key);
}
std::int64_t readInt64(const Json& document, std::string_view key, std::int64_t fallback) {
    const Json* member = findMember(document, key);
    return member ? toInt64(*member, key) : fallback;
}
double readDouble(const Json& document, std::string_view key) {
    return toDouble(required(document, key), key);
}
double readDouble(const Json& document, std::string_view key, double fallback) {
    const Json* member = findMember(document, key);
    return member ? toDouble(*member, key) : fallback;
}
float readFloat(const Json& document, std::string_view key) {
    return static_cast<float>(readDouble(document, key));
}
float readFloat(const Json& document, std::string_view key, float fallback) {
    const Json* member = findMember(document, key);
    return member ? static_cast<float>(toDouble(*member, key)) : fallback;
}
bool readBool(const Json& document, std::string_view key) { return toBool(required(document, key), key); }
bool readBool(const Json& document, std::string_view key, bool fallback) {
    const Json* member = findMember(document, key);
    return member ? toBool(*member, key) : fallback;
}
std::string readText(const Json& document, std::string_view key) {
    return toText(required(document, key), key);
}
std::string readText(const Json& document, std::string_view key, std::string_view fallback) {
    const Json* member = findMember(document, key);
    return member ? toText(*member, key) : std::string(fallback);
}
Json readObject(const Json& document, std::string_view key) {
    return structured(required(document, key), key, Json::value_t::object);
}
Json readObject(const Json& document, std::string_view key, const Json& fallback) {
    const Json* member = findMember(document, key);
    return member ? structured(*member, key, Json::value_t::object) : fallback;
}
Json readList(const Json& document, std::string_view key) {
    return structured(required(document, key), key, Json::value_t::array);
}
Json readList(const Json& document, std::string_view key, const Json& fallback) {
    const Json* member = findMember(document, key);
    return member ? structured(*member, key, Json::value_t::array) : fallback;
}

/*
 * Turns vectors, node transforms and colours into JSON or text and back, and reads and writes CSV.
 * The transform functions build on the vector helpers. Both CSV parsers use one row reader, which
 * moves a shared position through the text: ParseCSV calls it until the text is used up,
 * ParseSimpleCSVLine calls it once. The reader finds where a cell ends, and a separate step takes
 * its quotes off.
 */
#include "reserve/serialization_utils.h"

#include <fmt/format.h>

#include <cmath>

#include "base/number_text.h"
#include "core/common.h"
#include "engine/errors.h"

namespace {

Json vector3(Vec2 v, float z) { return {{"x", v.x}, {"y", v.y}, {"z", z}}; }

// Clamping keeps the result within 0 to 255, which fits two hex digits. It rounds instead of
// cutting off: .5 gives 127.5 and, in the default rounding mode, 128.
int channel(float value) { return static_cast<int>(std::nearbyint(std::clamp(value, 0.f, 1.f) * 255)); }

std::string cellFrom(std::string_view text) {
    // Doubled quotes are merged before the outer pair comes off: "a""b" becomes "a"b" and then
    // a"b.
    std::string cell = replacedAll(std::string(text), "\"\"", "\"");
    const bool isQuoted = cell.size() >= 2 && cell.front() == '"' && cell.back() == '"';
    return isQuoted ? cell.substr(1, cell.size() - 2) : cell;
}

// One row; `at` moves behind its line feed.
CsvRow readRow(std::string_view text, std::size_t& at, char separator) {
    CsvRow row;
    std::size_t start = at;
    const auto is = [text](std::size_t place, char letter) {
        // The bounds check lets the loop look one or two letters ahead at the end of the text.
        return place < text.size() && text[place] == letter;
    };
    for (bool quoted = false; at < text.size(); ++at) {
        if (is(at, '"')) {
            if (quoted && is(at + 1, '"')) {
                // Three quotes in a row inside a quoted cell are a doubled one and the closing
                // one. In "a""",b the position jumps to the third quote and `quoted` turns false,
                // so the comma after it ends the cell.
                const bool closes = is(at + 2, '"');
                at += closes ? 2 : 1;
                quoted = !closes;
            } else {
                quoted = !quoted;
            }
        } else if (!quoted && (is(at, separator) || is(at, '\n'))) {
            row.push_back(cellFrom(text.substr(start, at - start)));
            start = at + 1;
            // The position moves past the line feed, so the next call begins with the next row. A
            // blank line gives a row with one empty cell.
            if (is(at, '\n')) return ++at, row;
        }
    }
    at = text.size();
    // The last row needs no line feed. A quote that is never closed takes the rest of the text
    // into this cell.
    if (start < text.size()) row.push_back(cellFrom(text.substr(start)));
    return row;
}

}  // namespace

Json SerializationUtils::SerializeVector2(Vec2 v) { return {{"x", v.x}, {"y", v.y}}; }

Vec2 SerializationUtils::DeserializeVector2(const Json& document, std::string_view key) {
    const Json vector = readObject(document, key, Json::object());
    return {readFloat(vector, "x", 0), readFloat(vector, "y", 0)};
}

Json SerializationUtils::SerializeTransform(const Node& node) {
    // Brings the turn into 0 up to 360: -90 becomes 270, and 450 becomes 90. The outer fmod is
    // needed because adding 360 lifts turns that were already positive above the range.
    const float turn = std::fmod(std::fmod(node.rotation(), 360.f) + 360, 360.f);
    return {{"pos", vector3(node.localPosition(), 0)},
            {"rot", vector3({}, turn)},
            {"scale", vector3(node.scale(), 1)}};
}

void SerializationUtils::DeserializeTransform(const Json& document, Node& node, std::string_view key) {
    const Json transform = readObject(document, key, Json::object());
    // The node is flat, so "z" is read for the turn alone and ignored in "pos" and "scale".
    node.setLocalPosition(DeserializeVector2(transform, "pos"));
    node.setRotation(readFloat(readObject(transform, "rot", Json::object()), "z", 0));
    node.setScale(DeserializeVector2(transform, "scale"));
}

std::string SerializationUtils::SerializeColour(const Colour& colour) {
    return fmt::format("#{:02X}{:02X}{:02X}{:02X}", channel(colour.red), channel(colour.green),
                       channel(colour.blue), channel(colour.alpha));
}

Colour SerializationUtils::DeserializeRGBColour(std::string_view text) {
    Colour colour{0, 0, 0, 0};
    // Six digits or eight may follow the '#'. They are checked here, so hexToColor gets nothing
    // but hex digits.
    const bool isOne = text.starts_with('#') && (text.size() == 7 || text.size() == 9) &&
                       text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string_view::npos;
    if (isOne) {
        colour = Common::hexToColor(text);
    } else {
        log(LogLevel::error, "Cannot parse colour string: " + std::string(text));
    }
    return colour;
}

std::vector<CsvRow> SerializationUtils::ParseCSV(std::string_view text, char separator) {
    std::vector<CsvRow> rows;
    // Each call moves `at` forward by at least one letter, so the loop ends. Empty text gives no
    // rows.
    for (std::size_t at = 0; at < text.size();) rows.push_back(readRow(text, at, separator));
    return rows;
}

CsvRow SerializationUtils::ParseSimpleCSVLine(std::string_view text) {
    std::size_t at = 0;
    return readRow(text, at, ',');
}

std::string SerializationUtils::WriteCSVLine(const CsvRow& cells, char separator) {
    std::string line;
    for (const std::string& cell : cells) {
        // Addresses are compared, not texts, so a later cell that equals the first still gets its
        // separator.
        if (&cell != &cells.front()) line += separator;
        const bool isPlain = cell.find_first_of(std::string("\r\n\"") + separator) == std::string::npos;
        line += isPlain ? cell : '"' + replacedAll(cell, "\"", "\"\"") + '"';
    }
    return line;
}

std::string SerializationUtils::WriteCSV(const std::vector<CsvRow>& rows) {
    std::string text;
    for (const CsvRow& row : rows) text += (&row == &rows.front() ? "" : "\n") + WriteCSVLine(row);
    return text;
}

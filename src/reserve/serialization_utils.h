#pragma once
// Places, colours and tables as documents. Numbers, texts and lists are read with the readers of base/json.h.
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "engine/names.h"
#include "engine/node.h"

using CsvRow = std::vector<std::string>;

struct SerializationUtils {
    static Json SerializeVector2(Vec2 v);  // {"x":..,"y":..}
    // What is missing is 0.
    static Vec2 DeserializeVector2(const Json& document, std::string_view key);
    // Place, turn and scale in the parent: {"pos","rot","scale"}, each with "x", "y" and "z".
    static Json SerializeTransform(const Node& node);
    static void DeserializeTransform(const Json& document, Node& node, std::string_view key);

    static std::string SerializeColour(const Colour& colour);   // "#FF0080FF"
    static Colour DeserializeRGBColour(std::string_view text);  // logged and clear when it is no colour

    // Cells may be quoted; a quote in them is written twice. Only a line feed ends a row; a carriage return
    // is a letter like any other.
    static std::vector<CsvRow> ParseCSV(std::string_view text, char separator = ',');
    static CsvRow ParseSimpleCSVLine(std::string_view text);  // the first row
    static std::string WriteCSVLine(const CsvRow& cells, char separator = ',');
    static std::string WriteCSV(const std::vector<CsvRow>& rows);
};

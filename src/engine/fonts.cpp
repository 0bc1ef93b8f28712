#include "engine/fonts.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <optional>

#include "base/json.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace engine {

namespace {

// "#rrggbb" or "#rrggbbaa"
Colour readColour(const std::string& text) {
    std::uint32_t value = 0;
    const char* end = text.data() + text.size();
    const bool digits = text.size() > 1 && std::from_chars(text.data() + 1, end, value, 16).ptr == end;
    if (!digits || text[0] != '#' || (text.size() != 7 && text.size() != 9)) {
        throw DocumentError(fmt::format("\"{}\" is no colour such as #ff8000", text));
    }
    if (text.size() == 7) return Colour::hex(value);
    return Colour::hex(value >> 8, float(value & 255) / 255);
}

std::vector<FontLook::Stop> readGradient(const Json& document) {
    std::vector<FontLook::Stop> stops;
    for (const Json& stop : readList(document, "gradient", Json::array())) {
        if (!stop.is_array() || stop.size() != 2) throw DocumentError("a stop of \"gradient\" is no pair");
        stops.push_back({float(toDouble(stop[0], "gradient")), readColour(toText(stop[1], "gradient"))});
    }
    if (stops.empty()) stops.push_back({0, readColour(readText(document, "colour", "#ffffff"))});
    return stops;
}

void readOutline(const Json& document, FontLook& look) {
    const Json* outline = findMember(document, "outline");
    if (!outline) return;
    look.outline = readColour(readText(*outline, "colour"));
    look.outlineWidth = std::clamp(readFloat(*outline, "width"), 0.f, 1.f);
}

void readShadow(const Json& document, FontLook& look) {
    const Json* shadow = findMember(document, "shadow");
    if (!shadow) return;
    look.hasShadow = true;
    look.shadow = readColour(readText(*shadow, "colour"));
    look.shadowOffset = {std::clamp(readFloat(*shadow, "x", 0), -1.f, 1.f),
                         std::clamp(readFloat(*shadow, "y", 0), -1.f, 1.f)};
}

}  // namespace

Colour FontLook::colourAt(float part) const {
    const auto after =
        std::find_if(gradient.begin(), gradient.end(), [part](const Stop& stop) { return stop.at >= part; });
    if (after == gradient.begin()) return gradient.front().colour;
    if (after == gradient.end()) return gradient.back().colour;
    const Stop &low = after[-1], &high = *after;
    const float f = (part - low.at) / std::max(high.at - low.at, 1e-6f);
    const auto mix = [f](float a, float b) { return a + (b - a) * f; };
    return {mix(low.colour.red, high.colour.red), mix(low.colour.green, high.colour.green),
            mix(low.colour.blue, high.colour.blue), mix(low.colour.alpha, high.colour.alpha)};
}

Fonts::Fonts() : builtIn_(builtInFont()) {
    auto plain = std::make_unique<FontLook>();
    plain->face = plain->spare = &builtIn_;
    plain->gradient.push_back({0, {}});
    looks_[""] = std::move(plain);
}

const FontLook* Fonts::look(const std::string& name) {
    const auto found = looks_.find(name);
    if (found != looks_.end()) return found->second.get();
    auto& look = looks_[name];  // stays none when it can't be read, so that it's logged once
    try {
        look = read(name);
    } catch (const std::exception& error) {
        log(LogLevel::error, fmt::format("font \"{}\": {}", name, error.what()));
    }
    return look.get();
}

std::unique_ptr<FontLook> Fonts::read(const std::string& name) {
    constexpr std::string_view folder = "Fonts/";
    const auto text = packagedText(name.starts_with(folder) ? name : std::string(folder) + name);
    if (!text) return nullptr;  // the look-up has logged it
    const Json document = parseObject(*text);
    auto look = std::make_unique<FontLook>();
    look->face = &typeface(readText(document, "typeface"));
    look->spare = &builtIn_;
    look->gradient = readGradient(document);
    readOutline(document, *look);
    readShadow(document, *look);
    return look;
}

Typeface& Fonts::typeface(const std::string& file) {
    auto& face = typefaces_[file];
    if (!face) face = std::make_unique<Typeface>(readFile(joinBelow(assetFolder(), file)));
    return *face;
}

}  // namespace engine

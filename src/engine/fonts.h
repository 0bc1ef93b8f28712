#pragma once
// Private to the engine: typefaces and the looks that make fonts of them.
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/geometry.h"

struct FT_FaceRec_;

namespace engine {

std::span<const unsigned char> builtInFont();

// How much of each pixel a letter covers, 0..255.
struct GlyphMask {
    int left = 0, top = 0;  // of its upper left pixel, from the pen, lines counted upwards
    int width = 0, height = 0;
    std::vector<std::uint8_t> coverage;
};

// Lengths are fractions of the text size.
class Typeface {
public:
    // Keeps the bytes. Error when they are no font.
    explicit Typeface(std::string bytes);
    explicit Typeface(std::span<const unsigned char> staysValid);
    ~Typeface();
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;

    bool has(char32_t letter) const;
    float advance(char32_t letter);
    float kerning(char32_t left, char32_t right) const;
    float capitalHeight = .7f, lineHeight = 1.2f;

    struct Pen {
        float size = 0, outline = 0;  // pixels
        bool bold = false;
        int quarter = 0;  // quarters of a pixel to the right
    };
    const GlyphMask& mask(char32_t letter, const Pen& pen);
    static float boldness(float size) { return size / 30; }

private:
    void open(std::span<const unsigned char> bytes);
    GlyphMask makeMask(char32_t letter, const Pen& pen) const;
    std::string bytes_;
    FT_FaceRec_* face_ = nullptr;
    std::unordered_map<char32_t, float> advances_;
    std::unordered_map<std::uint64_t, GlyphMask> masks_;
};

struct FontLook {
    Typeface* face = nullptr;
    Typeface* spare = nullptr;  // for letters that the face lacks
    struct Stop {
        float at;  // 0 = top of the capitals, 1 = the line they stand on
        Colour colour;
    };
    std::vector<Stop> gradient;
    Colour outline, shadow;
    float outlineWidth = 0;
    Vec2 shadowOffset;
    bool hasShadow = false;

    Typeface& faceFor(char32_t letter) const {
        return face->has(letter) || !spare->has(letter) ? *face : *spare;
    }
    Colour colourAt(float part) const;
};

class Fonts {
public:
    Fonts();
    const FontLook* look(const std::string& name);  // none: not packaged, logged once

private:
    std::unique_ptr<FontLook> read(const std::string& name);
    Typeface& typeface(const std::string& file);
    Typeface builtIn_;
    std::unordered_map<std::string, std::unique_ptr<Typeface>> typefaces_;
    std::unordered_map<std::string, std::unique_ptr<FontLook>> looks_;
};

}  // namespace engine

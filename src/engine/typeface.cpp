/*
 * Opens a font from memory with FreeType, measures its letters and renders them as coverage masks.
 * Measures are fractions of the font size, taken from unscaled font units, so one stored advance
 * serves all sizes. Masks depend on size, outline, boldness and a shift within the pixel, and are
 * kept under a key packed from these. Failures while opening throw; a letter that cannot be
 * rendered gives an empty mask.
 */
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H

#include <cmath>
#include <stdexcept>
#include <utility>

#include "engine/fonts.h"

namespace engine {

namespace {

FT_Library library() {
    // Made at the first call and shared by all faces. If making it throws, the next call tries
    // again.
    static const FT_Library it = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw std::runtime_error("no font library");
        return made;
    }();
    return it;
}

// FreeType's fixed point with 6 bits of fraction: 1.5 pixels become 96.
FT_Pos sixtyFourths(float pixels) { return std::lround(pixels * 64); }

struct GlyphDeleter {
    void operator()(FT_Glyph glyph) const { FT_Done_Glyph(glyph); }
};
using Glyph = std::unique_ptr<FT_GlyphRec_, GlyphDeleter>;

// The letter's shape grown by the width of the outline, to lie beneath the letter.
void grow(Glyph& glyph, float width) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(library(), &stroker)) return;
    FT_Stroker_Set(stroker, sixtyFourths(width), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph grown = glyph.get();
    // FreeType returns 0 for success. The old glyph is left to its owner, so reset frees it and
    // takes the grown one; on failure the letter keeps its plain shape.
    if (!FT_Glyph_StrokeBorder(&grown, stroker, 0, 0)) glyph.reset(grown);
    FT_Stroker_Done(stroker);
}

GlyphMask maskOf(const FT_BitmapGlyphRec_& made) {
    const FT_Bitmap& bitmap = made.bitmap;
    GlyphMask mask{made.left, made.top, int(bitmap.width), int(bitmap.rows), {}};
    mask.coverage.reserve(std::size_t(mask.width) * mask.height);
    for (int y = 0; y < mask.height; ++y) {
        // Rows lie pitch bytes apart, which may be more than the width; copying row by row leaves
        // out the padding.
        const unsigned char* row = bitmap.buffer + std::ptrdiff_t(y) * bitmap.pitch;
        mask.coverage.insert(mask.coverage.end(), row, row + mask.width);
    }
    return mask;
}

}  // namespace

// The face goes on reading these bytes while it is open, so they are kept as a member and are
// freed after the destructor has closed it.
Typeface::Typeface(std::string bytes) : bytes_(std::move(bytes)) {
    open({reinterpret_cast<const unsigned char*>(bytes_.data()), bytes_.size()});
}

// Nothing is copied: the caller's bytes must outlast the typeface.
Typeface::Typeface(std::span<const unsigned char> staysValid) { open(staysValid); }

Typeface::~Typeface() {
    if (face_) FT_Done_Face(face_);
}

void Typeface::open(std::span<const unsigned char> bytes) {
    if (FT_New_Memory_Face(library(), bytes.data(), FT_Long(bytes.size()), 0, &face_)) {
        throw std::runtime_error("these bytes are no typeface");
    }
    if (!FT_IS_SCALABLE(face_)) {
        // Closed by hand, since the destructor does not run when a constructor throws.
        FT_Done_Face(std::exchange(face_, nullptr));
        throw std::runtime_error("the typeface has no outlines");
    }
    const auto unit = float(face_->units_per_EM);
    // The descender is negative below the baseline: 800 and -200 of 1000 units give a line height
    // of 1.
    lineHeight = float(face_->ascender - face_->descender) / unit;
    const auto* table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2));
    // The height of capitals exists from version 2 of this table on; otherwise capitalHeight keeps
    // its earlier value.
    if (table && table->version >= 2 && table->sCapHeight > 0)
        capitalHeight = float(table->sCapHeight) / unit;
}

bool Typeface::has(char32_t letter) const { return FT_Get_Char_Index(face_, letter) != 0; }

float Typeface::advance(char32_t letter) {
    const auto found = advances_.find(letter);
    if (found != advances_.end()) return found->second;
    const bool loaded = !FT_Load_Char(face_, letter, FT_LOAD_NO_SCALE);
    const float width = loaded ? float(face_->glyph->metrics.horiAdvance) / float(face_->units_per_EM) : 0;
    return advances_[letter] = width;
}

float Typeface::kerning(char32_t left, char32_t right) const {
    if (!FT_HAS_KERNING(face_)) return 0;
    FT_Vector distance{};
    FT_Get_Kerning(face_, FT_Get_Char_Index(face_, left), FT_Get_Char_Index(face_, right),
                   FT_KERNING_UNSCALED, &distance);
    return float(distance.x) / float(face_->units_per_EM);
}

const GlyphMask& Typeface::mask(char32_t letter, const Pen& pen) {
    const auto size = std::uint64_t(sixtyFourths(pen.size)),
               outline = std::uint64_t(sixtyFourths(pen.outline));
    // From the top: 21 bits of letter, 18 of size, 22 of outline, 2 of quarter and 1 of boldness,
    // filling 64. Sizes stay distinct below 4096 pixels, where 18 bits of 64ths run out.
    const std::uint64_t key = std::uint64_t(letter) << 43 | (size & 0x3ffff) << 25 |
                              (outline & 0x3fffff) << 3 | std::uint64_t(pen.quarter & 3) << 1 |
                              std::uint64_t(pen.bold);
    const auto found = masks_.find(key);
    if (found != masks_.end()) return found->second;
    constexpr std::size_t kept = 6000;
    // Clearing ends the life of masks handed out earlier, so a returned reference should be used
    // before the next one is asked for.
    if (masks_.size() >= kept) masks_.clear();
    return masks_[key] = makeMask(letter, pen);
}

GlyphMask Typeface::makeMask(char32_t letter, const Pen& pen) const {
    // At 72 dots per inch a point is a pixel. Sizes below one pixel are raised to one.
    if (FT_Set_Char_Size(face_, 0, std::max<FT_Pos>(64, sixtyFourths(pen.size)), 72, 72)) return {};
    if (FT_Load_Char(face_, letter, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};
    if (face_->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    // Thickened before the outline is grown, so the outline surrounds the bold shape.
    if (pen.bold) FT_Outline_Embolden(&face_->glyph->outline, sixtyFourths(boldness(pen.size)));
    // A quarter of a pixel is 16 sixty-fourths, so a quarter of 3 moves the shape right by 48, or
    // .75 of a pixel.
    FT_Outline_Translate(&face_->glyph->outline, FT_Pos{16} * pen.quarter, 0);
    FT_Glyph loaded = nullptr;
    if (FT_Get_Glyph(face_->glyph, &loaded)) return {};
    Glyph glyph(loaded);
    if (pen.outline > 0) grow(glyph, pen.outline);
    FT_Glyph drawn = glyph.get();
    // On success this points drawn at a new glyph and leaves the old one alone, so each has its
    // own owner; on failure drawn is still the old one, which glyph frees.
    if (FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, 0)) return {};
    const Glyph owner(drawn);
    return maskOf(*reinterpret_cast<FT_BitmapGlyph>(drawn));
}

}  // namespace engine

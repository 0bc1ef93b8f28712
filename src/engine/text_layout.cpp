/*
 * Turns UTF-8 into letters and sets them on lines, with a pen position for each letter and the
 * extent of the whole. LineBreaker takes one letter at a time and remembers the last blank; when a
 * line grows too wide it ends the line there and feeds the rest through again. fittingSize repeats
 * the full layout for every size it tries, since the line breaks change with the size.
 */
#include "engine/text_layout.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr char32_t broken = 0xfffd;

// One letter; moves `at` past it.
char32_t nextLetter(std::string_view text, std::size_t& at) {
    // Reading past the end gives 0, which is no continuation byte, so a sequence cut off by the
    // end of the text comes out as broken.
    const auto byte = [&](std::size_t i) {
        return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u;
    };
    const unsigned first = byte(at++);
    if (first < 0x80) return first;
    const int more = first >= 0xf0 && first < 0xf5   ? 3
                     : first >= 0xe0 && first < 0xf0 ? 2
                     : first >= 0xc2 && first < 0xe0 ? 1
                                                     : 0;
    if (more == 0) return broken;
    // The lead byte keeps 5, 4 or 3 bits, for 1, 2 or 3 bytes to follow. The bytes e2 82 ac give
    // 2, then 0x82, then 0x20ac, the euro sign.
    char32_t letter = first & (0x3f >> more);
    for (int i = 0; i < more; ++i) {
        // The offending byte is not consumed; the next call starts with it, so a good letter after
        // a damaged one survives.
        if ((byte(at) & 0xc0) != 0x80) return broken;
        letter = letter << 6 | (byte(at++) & 0x3f);
    }
    return letter;
}

class LineBreaker {
public:
    LineBreaker(const TextStyle& style, float size) : style_(style), size_(size) {}

    TextLayout run(const std::u32string& letters) {
        for (const char32_t letter : letters) letter == U'\n' ? endLine() : add(letter);
        // The last line has no line break of its own. An empty text therefore still has one empty
        // line, and its height.
        endLine();
        TextLayout layout{std::move(lines_), size_, {}};
        for (const TextLine& line : layout.lines) layout.extent.x = std::max(layout.extent.x, line.width);
        layout.extent.y = float(layout.lines.size()) * size_ * style_.look->face->lineHeight;
        return layout;
    }

private:
    void add(char32_t letter) {
        if (letter < 32) return;
        Typeface& face = style_.look->faceFor(letter);
        const bool kerns = !line_.letters.empty() && &face == style_.look->face;
        const float pen = line_.width + (kerns ? size_ * face.kerning(line_.letters.back(), letter) : 0);
        line_.letters += letter;
        line_.places.push_back(pen);
        line_.width = pen + size_ * face.advance(letter) + (style_.bold ? Typeface::boldness(size_) : 0);
        // A blank never causes a break itself, so blanks may hang over the edge. A word with no
        // blank before it on its line runs past the width undivided.
        if (letter == U' ') {
            lastBlank_ = line_.letters.size();
        } else if (style_.wrapWidth > 0 && line_.width > style_.wrapWidth + .01f && lastBlank_ > 0) {
            breakAtBlank();
        }
    }
    void breakAtBlank() {
        // If "ab cd" gets too wide at d, lastBlank_ is 3: "cd" is carried over, the blank at index
        // 2 is dropped and the line's width becomes the place where the blank stood. The rest
        // holds no blank, so adding it again cannot break once more.
        const std::u32string rest = line_.letters.substr(lastBlank_);
        const std::size_t blank = lastBlank_ - 1;
        line_.width = line_.places[blank];
        line_.letters.resize(blank);
        line_.places.resize(blank);
        endLine();
        for (const char32_t letter : rest) add(letter);
    }
    void endLine() {
        lines_.push_back(std::exchange(line_, {}));
        lastBlank_ = 0;
    }

    const TextStyle& style_;
    float size_;
    std::vector<TextLine> lines_;
    TextLine line_;
    std::size_t lastBlank_ = 0;  // one past it
};

bool fits(const TextLayout& layout, Vec2 room) {
    return layout.extent.x <= room.x + .01f && layout.extent.y <= room.y + .01f;
}

}  // namespace

std::u32string lettersOf(std::string_view utf8) {
    std::u32string letters;
    for (std::size_t at = 0; at < utf8.size();) letters += nextLetter(utf8, at);
    return letters;
}

TextLayout layOut(const std::u32string& letters, const TextStyle& style, float size) {
    return LineBreaker(style, size).run(letters);
}

float fittingSize(const std::u32string& letters, const TextStyle& style, int from, int to, Vec2 room) {
    int low = from, high = std::max(from, to);
    while (low < high) {
        // Rounding up keeps the search moving: between 10 and 11 it tries 11, while 10 would leave
        // low unchanged for ever. If no size fits, the smallest is returned and the text
        // overflows.
        const int middle = (low + high + 1) / 2;
        if (fits(layOut(letters, style, float(middle)), room)) {
            low = middle;
        } else {
            high = middle - 1;
        }
    }
    return float(low);
}

}  // namespace engine

#include "machines/parts/reel_symbols.h"

#include <cmath>

#include "engine/blur.h"
#include "engine/content.h"
#include "engine/edge_light.h"
#include "machines/data/themes/machine_art.h"

namespace {

SymbolParts partsFrom(const Sprite& picture, const Sprite& whole) {
    const auto count = static_cast<int>(std::lround(picture.size().x / whole.size().x));
    const Vec2 size = picture.pixelSize();
    const float width = size.x / static_cast<float>(count);
    const auto part = [&](int place) {
        if (place >= count) return Sprite{};
        return picture.part({{width * static_cast<float>(place), 0}, {width, size.y}}, whole.name());
    };
    return {.ground = part(0), .figure = part(1), .label = part(2), .hasPlate = isMostlySolid(part(0))};
}

}  // namespace

ReelSymbols::ReelSymbols(const std::vector<Sprite>& pictures, const SymbolMoves& moves) {
    for (const Sprite& picture : pictures) {
        const auto move = picture ? moves.find(picture.name()) : moves.end();
        symbols_.push_back({.sharp = picture,
                            .blurred = blurredDownwards(picture, blurLength),
                            .move = move == moves.end() ? nullptr : move->second,
                            .parts = {.figure = picture}});
    }
}

void ReelSymbols::loadParts(Component& owner) {
    for (ReelSymbol& symbol : symbols_) {
        const std::string key = symbolPartsKey(symbol.sharp ? symbol.sharp.name() : "");
        if (!symbol.move || !content().has(key)) continue;
        content().load(key, AssetKind::sprite).then(owner, [&symbol](const Asset& asset) {
            if (!asset.sprite()) return;
            symbol.parts = partsFrom(*asset.sprite(), symbol.sharp);
            symbol.frame = {};
        });
    }
}

const ReelSymbol& ReelSymbols::operator[](int id) const {
    static const ReelSymbol none;
    const auto place = static_cast<std::size_t>(id);
    return place < symbols_.size() ? symbols_[place] : none;
}

// A label reaches over the edge of its plate, so the light runs around both.
const Sprite& ReelSymbols::frameOf(int id) {
    const auto place = static_cast<std::size_t>(id);
    if (place >= symbols_.size()) return (*this)[id].frame;
    ReelSymbol& symbol = symbols_[place];
    const SymbolParts& parts = symbol.parts;
    const Sprite& lit = !parts.hasPlate ? parts.figure : parts.label ? symbol.sharp : parts.ground;
    if (!symbol.frame) symbol.frame = edgeLightOf(lit);
    return symbol.frame;
}

Vec2 ReelSymbols::edgeOf(int id, Vec2 inside, Vec2 outside) {
    constexpr float steps = 200;
    constexpr std::uint32_t bright = 128;  // alpha
    const Sprite& frame = frameOf(id);
    const std::vector<std::uint32_t> pixels = frame.pixels();
    const Vec2 size = frame ? frame.pixelSize() : Vec2{};
    for (float step = steps; step > 0; --step) {
        const Vec2 point = inside + (outside - inside) * (step / steps);
        const Vec2 pixel{size.x / 2 + point.x, size.y / 2 - point.y};
        if (pixel.x < 0 || pixel.y < 0 || pixel.x >= size.x || pixel.y >= size.y) continue;
        const auto place = std::floor(pixel.y) * size.x + std::floor(pixel.x);
        if (pixels[static_cast<std::size_t>(place)] >> 24 >= bright) return point;
    }
    return inside;
}

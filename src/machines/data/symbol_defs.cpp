/*
 * Reads a machine's symbol document into a list with one entry for each symbol of the family,
 * placed so that the index is the symbol's id. Elements may come in any order, as their names
 * decide the place. Gaps are then filled for the symbols that may be absent. Any other gap, a
 * repeated symbol or an unknown name throws, so a caller never gets half a list.
 */
#include "machines/data/symbol_defs.h"

#include <algorithm>
#include <array>

#include "base/xml.h"

namespace {

int animForName(std::string_view name) {
    static constexpr std::array<std::pair<std::string_view, int>, 11> kinds{{
        {"VFXAnimationHit", VFXAnimationHit},
        {"VFXWildMultiplier", VFXWildMultiplier},
        {"VFXExpandingWild", VFXExpandingWild},
        {"VFXExpandingWildTop", VFXExpandingWildTop},
        {"VFXExpandingWildMiddle", VFXExpandingWildMiddle},
        {"VFXExpandingWildBottom", VFXExpandingWildBottom},
        {"VFXAnimationWalk", VFXAnimationWalk},
        {"VFXAnimationBonusIdle", VFXAnimationBonusIdle},
        {"VFXAnimationBonusOpen", VFXAnimationBonusOpen},
        {"VFXAnimationLand", VFXAnimationLand},
        {"VFXAnimationVanish", VFXAnimationVanish},
    }};
    // A name outside the table gives -1, and its effect is still stored under that key.
    const auto found =
        std::find_if(kinds.begin(), kinds.end(), [&](auto& kind) { return kind.first == name; });
    return found == kinds.end() ? -1 : found->second;
}

// One or many under the key, as a list; none when it is absent. An element without content reads as text.
Json elements(const Json& parent, std::string_view key) {
    const Json* member = findMember(parent, key);
    Json result = member ? asList(*member) : Json::array();
    // Goes from the end, so that erasing does not shift elements still to be visited. Three
    // elements are visited as 2, 1, 0.
    for (std::size_t at = result.size(); at-- > 0;) {
        if (!result[at].is_object()) result.erase(at);
    }
    return result;
}

VFXDescription readEffect(const Json& element) {
    VFXDescription effect{readText(element, "effectName", ""), {}};
    if (const Json* aliases = findMember(element, "imageAliases")) {
        for (const auto& alias : elements(*aliases, "alias")) {
            effect.imageAliases[readText(alias, "key")] = readText(alias, "value", "");
        }
    }
    return effect;
}

SymbolDef readSymbolDef(SlotFamily family, const Json& element) {
    SymbolDef def;
    def.name = readText(element, "name");
    def.symbolID = getSymbolIndexFromName(family, def.name);
    if (def.symbolID == noSymbol)
        throw DocumentError("symbol \"" + def.name + "\" is none of this machine's");
    def.imageName = readText(element, "defaultImage");
    if (findMember(element, "soundEffect")) def.soundEffect = readText(element, "soundEffect");
    if (const Json* animations = findMember(element, "animations")) {
        // Makes the map present even when "animations" holds no effect, which keeps that case
        // apart from a symbol without the element.
        def.vfxDescriptions.emplace();
        for (const auto& effect : elements(*animations, "vfxElem")) {
            (*def.vfxDescriptions)[animForName(readText(effect, "animName", ""))] = readEffect(effect);
        }
    }
    return def;
}

bool mayBeLeftOut(std::string_view name) { return name == blankSymbol || name == "S1"; }

}  // namespace

std::vector<SymbolDef> readSymbolDefs(SlotFamily family, std::string_view xml) {
    // Entries start with `noSymbol` as their id, which marks a place as free in both loops below.
    std::vector<SymbolDef> defs(symbolCount(family));
    const Json document = xmlToJson(xml);
    for (const auto& element : elements(readObject(document, "symbols"), "symbol")) {
        const bool hasPlace = getSymbolIndexFromName(family, readText(element, "name")) != noSymbol;
        // A family without a blank may still find one in its document, and it is passed over.
        // Other unknown names go on to `readSymbolDef`, which throws; that also keeps `noSymbol`
        // from being used as an index below.
        if (!hasPlace && readText(element, "name") == blankSymbol) continue;
        SymbolDef def = readSymbolDef(family, element);
        SymbolDef& place = defs[def.symbolID];
        if (place.symbolID != noSymbol) throw DocumentError("symbol \"" + def.name + "\" is there twice");
        place = std::move(def);
    }
    // An absent "S1" with id 3 gets an entry of just that id and name, without picture or effects.
    for (int id = 0; id < static_cast<int>(defs.size()); ++id) {
        const std::string name(symbolName(family, id));
        if (defs[id].symbolID != noSymbol) continue;
        if (!mayBeLeftOut(name)) throw DocumentError("symbol \"" + name + "\" is missing");
        defs[id] = {.symbolID = id, .name = name};
    }
    return defs;
}

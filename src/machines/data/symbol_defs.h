#pragma once
// A machine's symbols as its content describes them: picture, sound and effects of each.
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "machines/spin/family.h"

enum VFXAnimations {
    VFXAnimationHit,
    VFXWildMultiplier,
    VFXExpandingWild,
    VFXExpandingWildTop,
    VFXExpandingWildMiddle,
    VFXExpandingWildBottom,
    VFXAnimationWalk,
    VFXAnimationBonusIdle,
    VFXAnimationBonusOpen,
    VFXAnimationLand,
    VFXAnimationOpen,
    VFXAnimationClose,
    VFXAnimationExpand,
    VFXAnimationCollapse,
    VFXAnimationExpandedHit,
    VFXAnimationVanish,
    VFXAnimationNone,
};

struct VFXDescription {
    std::string effectName;
    std::map<std::string, std::string> imageAliases;  // picture in the effect -> the one that replaces it
};

struct SymbolDef {
    int symbolID = noSymbol;
    std::string name, imageName;
    std::optional<std::string> soundEffect;
    // By VFXAnimations. Content also names kinds that nothing plays; the last of those stands under -1.
    std::optional<std::map<int, VFXDescription>> vfxDescriptions;
};

// Every symbol of the family, by id. Error (DocumentError) when one is missing, unknown or there twice. Only
// the last of some families, the blank and ThirdParty's closed "S1", may be left out, and has no image then.
std::vector<SymbolDef> readSymbolDefs(SlotFamily family, std::string_view xml);

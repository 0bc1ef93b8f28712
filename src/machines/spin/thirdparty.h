#pragma once
// ThirdParty: each spin draws one symbol for all mystery cells, and which reels change their strip.
#include "base/json.h"
#include "machines/spin/pay_lines.h"
#include "machines/spin/strips.h"

struct ThirdPartySheet : LineSheet {
    struct SpinKind {
        Strips reels, changed;
        std::vector<SymbolId> mysteries;
        std::vector<double> mysteryWeights;
        std::vector<ReelMask> changes;
        std::vector<double> changeWeights;

        const Strip& stripOf(int reel, const ReelMask& isChanged) const {
            return (isChanged[reel] ? changed : reels)[reel];
        }
    };
    static constexpr int maxScatters = 5;  // more count as five
    SpinKind paid, free;
    std::array<int, maxScatters + 1> freeSpins{};  // by scatters, even fewer than three
};

class SheetReader;
ThirdPartySheet readThirdParty(const SheetReader& from);

struct Play;
void play(const ThirdPartySheet& sheet, Play& spin);

struct SpinState;
struct ForcedSpin;
ForcedSpin readThirdPartyTest(const Json& test);  // "symbolToUse", "reelsToReplace"; "stops" where given
void readForcedLine(const ThirdPartySheet& sheet, const Json& line, SpinState& state, ForcedSpin& forced);

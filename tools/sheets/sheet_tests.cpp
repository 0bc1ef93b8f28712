// Finds the outcomes that a sheet's tests name, by playing it with the same chance at every build.
#include <functional>

#include "machines/spin/spin.h"
#include "sheet_source.h"

namespace {

struct Outcome {
    Json test;
    SpinResult result;
    double bets;  // the payout in total bets
    int mysteryCells = 0;
};

// `worth`: how well an outcome shows what the test is for; 0: not at all.
struct Wish {
    std::string name;
    std::function<double(const Outcome&)> worth;
};

double near(double value, double wished) { return 1 / (1 + std::abs(value - wished)); }

class Finder {
public:
    Finder(SlotFamily family, const Json& sheet)
        : family_(family), document_(sheet), sheet_(readSpinSheet(family, sheet)) {}

    Json find(const std::vector<Wish>& wishes) {
        std::vector<double> best(wishes.size());
        std::vector<Json> found(wishes.size());
        for (int i = 0; i < 30'000; ++i) {
            const Outcome outcome = play();
            for (std::size_t wish = 0; wish < wishes.size(); ++wish) {
                const double worth = wishes[wish].worth(outcome);
                if (worth > best[wish]) best[wish] = worth, found[wish] = outcome.test;
            }
        }
        Json tests = Json::object();
        for (std::size_t wish = 0; wish < wishes.size(); ++wish)
            if (!found[wish].is_null()) tests[wishes[wish].name] = found[wish];
        return tests;
    }

private:
    const Json& strips(bool wildReels) const {
        if (family_ == SlotFamily::Wheel) return document_["reels"]["symbols"];
        for (const char* key :
             {wildReels ? "reels_wild" : "reels_bonus", "reels", "reels_normal", "reels_base", "reels_hades"})
            if (const Json* found = findMember(document_, key)) return *found;
        throw DocumentError("no strips");
    }

    // The form that the family's named tests have.
    Json draw(const Json& stops, bool wildReels) {
        switch (family_) {
            case SlotFamily::ZuraRuza:
                return {{"stops", stops}, {"reel_set", wildReels ? "wild" : "bonus"}};
            case SlotFamily::Vivodo:
                return {{"stops", stops}, {"ss", pick(document_["ss_weights_base"])}};
            case SlotFamily::Rezez: {
                Json test{{"stops", stops}};
                if (wildReels)
                    test["feature"] = {{"symbols", pick(document_["feature_symbol_sets"])},
                                       {"reels", "11100"}};
                return test;
            }
            case SlotFamily::ThirdParty: {
                const Json& pars = document_["pars"];
                const Json& changes = pars["reelReplacementConfig"];
                return {{"stops", stops},
                        {"symbolToUse", pick(pars["replacementWeight"])},
                        {"reelsToReplace", changes.at(pick(changes)).at("replace")}};
            }
            default:
                return stops;
        }
    }

    Outcome play() {
        const bool wildReels = random_.randomInt(0, 2) == 0;
        Json stops = Json::array();
        for (const Json& strip : strips(wildReels))
            stops.push_back(random_.randomInt(0, static_cast<int>(strip.size()) - 1));
        const Json test = draw(stops, wildReels);
        const ForcedSpin forced = readForcedSpin(sheet_, test);
        Outcome outcome{test, spin(sheet_, {}, random_, &forced), 0};
        outcome.bets = outcome.result.payout / (sheet_.lineCount() > 0 ? sheet_.lineCount() : waysBetBase);
        if (family_ == SlotFamily::Vivodo) outcome.mysteryCells = mysteryCells(stops);
        return outcome;
    }

    std::string pick(const Json& names) {
        auto name = names.begin();
        std::advance(name, random_.randomInt(0, static_cast<int>(names.size())));
        return name.key();
    }

    int mysteryCells(const Json& stops) const {
        int cells = 0;
        for (int reel = 0; reel < 5; ++reel) {
            const Json& strip = document_["reels"][reel];
            for (int row = 0; row < 3; ++row)
                cells += strip[(stops[reel].get<int>() + row) % strip.size()] == "SS";
        }
        return cells;
    }

    SlotFamily family_;
    const Json& document_;
    SpinSheet sheet_;
    Random random_{11};
};

bool winsFreeSpins(const SpinResult& result) {
    return result.choosesFreeSpins || (result.freeSpins > 0 && result.reelSet != ReelSet::Wild);
}

bool isPlain(const Outcome& outcome) {
    const SpinResult& result = outcome.result;
    return result.freeSpins == 0 && !result.choosesFreeSpins && result.pickItems.empty() &&
           result.wheelStop < 0 && outcome.bets > 0;
}

std::vector<Wish> wishesOf(SlotFamily family) {
    const auto freeSpins = [](const Outcome& one) {
        return winsFreeSpins(one.result) ? near(one.bets, 1) : 0;
    };
    const auto pickPrize = [](const Outcome& one) {
        return one.result.pickItems.empty() ? 0 : near(one.bets, 1);
    };
    std::vector<Wish> wishes{{"small_win", [](auto& one) { return isPlain(one) ? near(one.bets, 1) : 0; }},
                             {"big_win", [](auto& one) { return isPlain(one) ? near(one.bets, 25) : 0; }}};
    switch (family) {
        case SlotFamily::Diamonds:
        case SlotFamily::Darada:
        case SlotFamily::Deal:
            wishes.push_back({"nue_bonus", [](auto& one) { return near(one.bets, 12); }});
            return wishes;
        case SlotFamily::Wheel:
            wishes.push_back({"nue_bonus", [](auto& one) { return one.result.wheelStop >= 0; }});
            wishes.push_back({"jackpot", [](auto& one) { return one.result.jackpot; }});
            return wishes;
        case SlotFamily::ZuraRuza:
            for (const char* name : {"nue_bonus", "pick_coins", "pick_spins"})
                wishes.push_back({name, pickPrize});
            wishes.push_back({"walking_wild", [](auto& one) {
                                  return one.result.reelSet == ReelSet::Wild && one.result.freeSpins > 0
                                             ? near(one.bets, 2)
                                             : 0;
                              }});
            return wishes;
        case SlotFamily::Vivodo:
            wishes.push_back({"mystery", [](auto& one) { return one.bets > 2 ? one.mysteryCells : 0; }});
            break;
        case SlotFamily::Dravin:
            wishes.push_back({"cascade", [](auto& one) { return one.result.steps.size(); }});
            break;
        case SlotFamily::Rezez:
            wishes.push_back({"clone", [](auto& one) {
                                  return one.test.contains("feature") && isPlain(one) ? near(one.bets, 10)
                                                                                      : 0;
                              }});
            break;
        default:
            break;
    }
    wishes.push_back({"nue_bonus", freeSpins});
    wishes.push_back({"free_spins", freeSpins});
    return wishes;
}

}  // namespace

void addTests(const std::string& family, Json& sheet) {
    const SlotFamily known = familyFromName(family).value();
    sheet["tests"] = Finder(known, sheet).find(wishesOf(known));
    if (!sheet["tests"].contains("nue_bonus")) throw DocumentError("no spin shows its bonus");
}

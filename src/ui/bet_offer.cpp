#include "ui/bet_offer.h"

#include <algorithm>

#include "data/game_feeds.h"
#include "data/game_settings.h"
#include "data/player_wallet.h"
#include "ui/frame_cycle.h"
#include "ui/jackpot_counter.h"
#include "ui/mega_pj_display.h"
#include "ui/placing.h"

std::vector<double> offeredBets(const std::vector<double>& bets, const std::vector<double>& tierMinimums,
                                double inPlay, int most) {
    std::vector<double> offered;
    auto next = bets.begin();
    const double first = tierMinimums.empty() ? 0 : tierMinimums.front();
    while (next != bets.end() && (tierMinimums.empty() || *next < first)) offered.push_back(*next++);
    for (const double minimum : tierMinimums) {
        next = std::find_if(next, bets.end(), [&](double bet) { return bet >= minimum; });
        if (next == bets.end()) break;
        offered.push_back(*next++);
    }
    if (std::ranges::find(offered, inPlay) == offered.end()) offered.push_back(inPlay);
    std::ranges::sort(offered);
    const auto count = static_cast<std::ptrdiff_t>(offered.size());
    if (count <= most) return offered;
    const auto place = std::ranges::find(offered, inPlay) - offered.begin();
    const auto from = offered.begin() + std::clamp<std::ptrdiff_t>(place - most / 2, 0, count - most);
    return {from, from + most};
}

// A broken row ends the list, so that the others keep their numbers.
std::vector<double> jackpotTierMinimums() {
    std::vector<double> minimums;
    const Json* defs = GameFeeds::instance().megaProgressiveJackpotDefs();
    if (!defs || !defs->is_array()) return minimums;
    for (const Json& def : *defs) {
        try {
            readText(def, "key");
            minimums.push_back(readDouble(def, "min_bet"));
        } catch (const DocumentError&) {
            break;
        }
    }
    return minimums;
}

JackpotLevel jackpotLevelOf(double bet, const std::vector<double>& machineBets) {
    if (jackpotTierMinimums().empty()) return NO_JACKPOT;
    if (GameSettings::instance().restrictedMegaPJEligibility()) {
        const int suiting = PlayerWallet::instance().defaultAdaptiveBetIndexForBetAmounts(machineBets);
        if (bet < machineBets.at(static_cast<std::size_t>(suiting))) return NO_JACKPOT;
    }
    return std::min(GameFeeds::instance().megaProgressiveJackpotLevelForBet(bet), SUPER_MEGA_JACKPOT);
}

namespace {

void addJackpot(Node& node, Image& card, JackpotLevel tier) {
    const Place place = fixed({240, 40}, {-24, 0}, {1, .5f}, {1, .5f});
    if (tier == NO_JACKPOT) {
        card.colour = Colour{.5f, .5f, .5f, 1};
        addLabel(node, "Jackpot", "No Jackpot", place,
                 {.font = "text", .size = 28, .align = Align::right, .colour = Colour{.6f, .6f, .6f, 1}});
        return;
    }
    FrameCycle::on(card, {kitSprite("card"), kitSprite("card_blue")}, 1);
    add<Image>(Node::create("TierBadge", &node, fixed({150, 46}, {16, 0})),
               jackpotTierSprite("popup_", tier));
    Text& value = addLabel(node, "Jackpot", "", place,
                           {.font = "text", .size = 28, .align = Align::right, .fits = true});
    ProgressiveJackpotCounter::on(value, jackpotKeyOf(tier)).grow();
}

}  // namespace

Node& addBetRow(Node& parent, std::string name, Vec2 place, const BetRow& row, std::function<void()> tapped) {
    Node& node = Node::create(std::move(name), &parent, fixed(betRowSize, place));
    Image& card = add<Image>(node, kitSprite("card"));
    card.takesTaps = true;
    Button& button = add<Button>(node);
    button.image = card;
    button.clicked.subscribe(button, std::move(tapped));
    addLabel(
        node, "Bet", Common::stringWithChips(row.bet),
        row.jackpot ? fixed({230, 48}, {34, 0}, {0, .5f}, {0, .5f}) : filling(),
        {.font = "number", .size = 38, .align = row.jackpot ? Align::left : Align::centre, .fits = true});
    if (row.jackpot) addJackpot(node, card, *row.jackpot);
    if (row.isInPlay) addPicture(node, "Current", "check", fixed({44, 44}, {8, 0}, {0, .5f}));
    return node;
}

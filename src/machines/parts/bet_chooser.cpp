#include "machines/parts/bet_chooser.h"

#include <algorithm>
#include <array>

#include "base/number_text.h"
#include "core/common.h"
#include "core/screen_parts.h"
#include "data/game_feeds.h"
#include "data/game_settings.h"
#include "data/player_wallet.h"
#include "engine/engine.h"
#include "engine/templates.h"
#include "machines/parts/game_handler.h"

namespace {

struct Tier {
    double minimumBet;
    std::string key;
};

// A broken row of the list keeps its place, so that the others keep their numbers; no bet reaches it.
std::vector<Tier> jackpotTiers() {
    std::vector<Tier> tiers;
    const Json* defs = GameFeeds::instance().megaProgressiveJackpotDefs();
    if (!defs || !defs->is_array()) return tiers;
    for (const Json& def : *defs) {
        try {
            tiers.push_back({readDouble(def, "min_bet"), readText(def, "key")});
        } catch (const DocumentError&) {
            break;
        }
    }
    return tiers;
}

constexpr std::array<const char*, JACKPOT_LEVELS> tierNames{
    "", "BRONZE", "SILVER", "GOLD", "MEGA", "PLATINUM", "SAPPHIRE", "RUBY", "DIAMOND", "SUPER MEGA"};

constexpr std::array<Colour, JACKPOT_LEVELS> tierColours{{{1, 1, 1, 1},
                                                          {.85f, .5f, .25f, 1},
                                                          {.75f, .8f, .9f, 1},
                                                          {1, .8f, .2f, 1},
                                                          {1, .35f, .8f, 1},
                                                          {.8f, 1, 1, 1},
                                                          {.3f, .5f, 1, 1},
                                                          {1, .25f, .3f, 1},
                                                          {.5f, .95f, 1, 1},
                                                          {1, .55f, .1f, 1}}};

std::string jackpotText(double value) {
    return Common::stringWithChips(std::trunc(parseNumber(fixedNumber(value, 1)).value_or(0)));
}

}  // namespace

std::vector<double> offeredBets(const std::vector<double>& bets, const std::vector<double>& tierMinimums,
                                double inPlay) {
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
    constexpr std::ptrdiff_t rows = ChooseBetDialogBox::rowCount;
    const auto count = static_cast<std::ptrdiff_t>(offered.size());
    if (count <= rows) return offered;
    const auto place = std::ranges::find(offered, inPlay) - offered.begin();
    const auto from = offered.begin() + std::clamp(place - rows / 2, std::ptrdiff_t{0}, count - rows);
    return {from, from + rows};
}

void ChooseBetDialogBox::setBetsInit(const std::vector<double>& bets, double currentBet,
                                     double currentSelectedBet) {
    currentSelectedBetAmount_ = currentSelectedBet;
    std::vector<double> minimums;
    for (const Tier& tier : jackpotTiers()) minimums.push_back(tier.minimumBet);
    bets_ = offeredBets(bets, minimums, currentBet);
    const auto count = static_cast<int>(bets_.size());
    for (int row = 0; row < rowCount; ++row) {
        Node& view = *rows->child(row);
        setActive(view, row < count);
        if (row < count) fillRow(view, count - 1 - row);
    }
}

// The jackpots' number of a bet; 0 for none, also where the bet is below what suits the player's wallet.
int ChooseBetDialogBox::tierOf(double bet) const {
    const GameSettings& rules = GameSettings::instance();
    const GameFeeds& feeds = GameFeeds::instance();
    if (jackpotTiers().empty()) return NO_JACKPOT;
    if (rules.restrictedMegaPJEligibility()) {
        const int suiting = PlayerWallet::instance().defaultAdaptiveBetIndexForBetAmounts(bets_);
        if (bet < bets_.at(static_cast<std::size_t>(suiting))) return NO_JACKPOT;
    }
    return std::min<int>(feeds.megaProgressiveJackpotLevelForBet(bet), SUPER_MEGA_JACKPOT);
}

void ChooseBetDialogBox::fillRow(Node& row, int position) {
    const double bet = bets_[static_cast<std::size_t>(position)];
    const int tier = tierOf(bet);
    Text& amount = *get<Text>(*row.findBelow("Bet"));
    amount.setText(Common::stringWithChips(bet));
    get<Text>(*row.findBelow("Tier"))->setText(tierNames.at(static_cast<std::size_t>(tier)));
    Text& value = *get<Text>(*row.findBelow("Jackpot"));
    const auto tiers = jackpotTiers();
    if (tiers.empty()) {  // the bet has the row for itself
        amount.align = Align::centre;
        amount.node().setPlace(filling());
    }
    if (tier > 0 && tier <= static_cast<int>(tiers.size())) {
        Node& badge = *row.findBelow("TierBadge");
        get<Image>(badge)->colour = tierColours.at(static_cast<std::size_t>(tier));
        setActive(badge, true);
        start(*this, changeLook(*get<Image>(row)));
        start(*this, tick(tiers[static_cast<std::size_t>(tier - 1)].key, value));
    } else {
        value.setText(tiers.empty() ? "" : "No Jackpot");
        value.colour = Colour{.6f, .6f, .6f, 1};
        if (!tiers.empty()) get<Image>(row)->colour = Colour{.5f, .5f, .5f, 1};
    }
    setActive(row.findBelow("Current"), bet == currentSelectedBetAmount_);
    get<Button>(row)->clicked.subscribe(
        *this, [this, tier, position, bet] { OnButtonClicked(tier, position, bet); });
}

void ChooseBetDialogBox::OnButtonClicked(int jackpotIndex, int betIndex, double bet) {
    GameHandler::OnBetChoose().raise(jackpotIndex, betIndex, bet);
    destroy(node().root());
}

// Rows that play for a jackpot are livelier than the others.
Routine ChooseBetDialogBox::changeLook(Weak<Image> card) {
    for (bool isBlue = false; card; isBlue = !isBlue) {
        card->setSprite(kitSprite(isBlue ? "card_blue" : "card"));
        co_await wait(1);
    }
}

// The feed comes rarely; in between the value grows as fast as the players feed it.
Routine ChooseBetDialogBox::tick(std::string jackpotKey, Weak<Text> text) {
    const GameFeeds& game = GameFeeds::instance();
    double value = game.progressiveJackpotValueForKey(jackpotKey);
    while (text) {
        value += GameFeeds::instance().progressiveJackpotEstimatedRateForKey(jackpotKey) * .5;
        text->setText(jackpotText(value));
        co_await wait(randomSource().randomFloat(.5, 1));
    }
}

namespace {

constexpr Vec2 rowSize{700, 76};

void buildRow(Node& parent, int index) {
    const float y = 172 - static_cast<float>(index) * 84;
    Node& row = Node::create("Row " + std::to_string(index), &parent, fixed(rowSize, {0, y}));
    Image& card = add<Image>(row, kitSprite("card"));
    card.takesTaps = true;
    add<Button>(row).image = card;
    addText(row, "Bet", "", fixed({230, 48}, {30, 0}, {0, .5f}, {0, .5f}),
            {.font = "number", .size = 38, .align = Align::left, .fits = true});
    setActive(addPicture(row, "TierBadge", "well_square", fixed({166, 46}, {20, 0})).node(), false);
    addText(row, "Tier", "", fixed({150, 30}, {20, 0}), {.font = "text", .size = 24, .fits = true});
    addText(row, "Jackpot", "", fixed({220, 40}, {-28, 0}, {1, .5f}, {1, .5f}),
            {.font = "text", .size = 28, .align = Align::right, .fits = true});
    Node& mark = addPicture(row, "Current", "check", fixed({44, 44}, {8, 0}, {0, .5f})).node();
    setActive(mark, false);
}

void buildBetChooser(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::betChooser);
    auto& chooser = add<ChooseBetDialogBox>(root);
    Node& panel = addWindow(root, {.title = "CHOOSE YOUR BET", .size = {820, 540}});
    Node& rows = Node::create("Rows", &panel, filling(30, 30, 30, 50));
    for (int i = 0; i < ChooseBetDialogBox::rowCount; ++i) buildRow(rows, i);
    chooser.rows = rows;
    chooser.closeButton =
        addPictureButton(panel, "CloseButton", "close", fixed({62, 62}, {-10, -10}, {1, 1}));
}

}  // namespace

void registerBetChooser() { registerTemplate("ChooseBetDialog", buildBetChooser); }

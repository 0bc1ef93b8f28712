#include "machines/framework/geisha_layer.h"

#include <algorithm>

#include "core/common.h"
#include "core/count_up.h"
#include "core/screen_parts.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "machines/parts/gift_bonus_game.h"
#include "machines/spin/whole_game.h"

namespace {

constexpr int payoutReel = 2;          // where each win stands, unless it ends before
constexpr int machineOfPresents = 48;  // whose players may pick them

}  // namespace

void GeishaGameLayer::setUp() {
    BaseGameLayer::setUp();
    turnTitles(2);
}

// Whoever spins reads how ways win.
Routine GeishaGameLayer::turnReels() {
    if (!isRunningFreeSpins()) turnTitles();
    co_await BaseGameLayer::turnReels();
}

// The scatters first, then the wild, then the pictures from the best on.
std::vector<WinLine> GeishaGameLayer::winsInOrder() const {
    std::vector<WinLine> wins = spin().result.winLines;
    const SymbolId scatter = scatterSymbol(data().family());
    std::ranges::stable_sort(
        wins, {}, [&](const WinLine& win) { return win.symbol == scatter ? noSymbol : win.symbol; });
    return wins;
}

void GeishaGameLayer::lightWin(const CellSet& cells) {
    BaseGameLayer::lightWin(cells);
    destroy(notes_);
    notes_ = Node::create("Payway", &screen.reels->node(), filling());
    const auto& wins = spin().result.winLines;
    const auto win = std::ranges::find(wins, cells, &WinLine::cells);
    if (win == wins.end()) return;  // scatters that only bring free spins
    if (spin().result.wildsMultiplied) showDoubling(cells);
    showPayout(*win);
}

void GeishaGameLayer::clearWins() {
    destroy(notes_);
    BaseGameLayer::clearWins();
}

// On the lowest cell of the third reel.
void GeishaGameLayer::showPayout(const WinLine& win) {
    const int reel = win.cells.countOn(payoutReel) > 0 ? payoutReel : payoutReel - 1;
    const std::vector<int> rows = win.cells.rowsOn(reel);
    if (rows.empty()) return;
    const Vec2 size{screen.reels->cellSize().x - 16, 46};
    Node& plate = addPicture(*notes_, "PaywayWin", "well_square",
                             fixed(size, screen.reels->cellCentre(reel, rows.back()) + Vec2{0, -30}))
                      .node();
    addText(plate, "Payout", chipsText(win.pay), filling(10, 4, 10, 4),
            {.font = "number", .size = 34, .fits = true});
    punchScale(plate, {.2f, .2f}, .5, 2);
}

void GeishaGameLayer::showDoubling(const CellSet& cells) {
    const Window& window = spin().result.window;
    for (int reel = 1; reel < window.reels; ++reel) {
        for (const int row : cells.rowsOn(reel)) {
            if (window.at(reel, row) != wildSymbol(data().family())) continue;
            addText(*notes_, "Doubles", "x2",
                    fixed({70, 50}, screen.reels->cellCentre(reel, row) + Vec2{58, 30}),
                    {.font = "number", .size = 40});
        }
    }
}

// ---- Presents in place of free spins

FreeSpinSeries GeishaGameLayer::seriesAfter(const SpinTicket& ticket) const {
    FreeSpinSeries series = BaseGameLayer::seriesAfter(ticket);
    const bool isWon = !ticket.isOwed() && series.remaining > 0;
    if (isWon && visit.slotMachineIndex == machineOfPresents) series.reelSetName = FreeSpinSeries::undecided;
    return series;
}

void GeishaGameLayer::offerFreeSpins(FreeSpinsChoiceDialog& dialog) const {
    const Sprite scatter = visit.picture(ArtRole::symbol, scatterSymbol(data().family()));
    dialog.offer("CHOOSE YOUR BONUS",
                 {{{"startFreeSpin", kitSprite("panel"), scatter,
                    std::to_string(account.series().remaining) + " FREE SPINS", "One after the other"},
                   {"miniSelectorGame", kitSprite("panel"), kitSprite("gift"), "3 PRESENTS",
                    "Worth up to " + chipsText(bestPresents() * currentTotalBet())}}});
}

void GeishaGameLayer::takeCard(std::size_t card) {
    card == 0 ? account.chooseFreeSpins(ReelSet::Bonus, account.series().remaining) : openPresents();
}

void GeishaGameLayer::openPresents() {
    auto& game = *getBelow<CollectItemsBonusGame>(instantiate("Prefabs/Popups/SelectGiftBonusGame"));
    presents_ = game.node();
    game.CurrentBetAmount = currentTotalBet();
    worthOfPresents_ = game.drawPrizes();
    account.chooseChips(worthOfPresents_);
}

Routine GeishaGameLayer::chooseFreeSpins() {
    co_await BaseGameLayer::chooseFreeSpins();
    if (account.owesSpins()) co_return;
    co_await until([presents = presents_] { return !presents; });
    showWin(CountUp::on(*screen.win).shown() + worthOfPresents_);
    screen.topHud->showWallet(2);
}

void GeishaGameLayer::destroyed() {
    destroy(presents_);
    BaseGameLayer::destroyed();
}

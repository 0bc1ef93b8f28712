#include "machines/framework/wheel_layer.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/player_machines.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "machines/parts/mega_jackpot.h"

namespace {

constexpr double spinSignSeconds = 2, afterWheelSeconds = 2;

const std::vector<double>& awardsOf(const SpinTicket& ticket) {
    return std::get<WheelSheet>(ticket.sheet->game).awards;
}
double awardOf(const SpinTicket& ticket) {  // in total bets
    const int wedge = ticket.result.wheelStop;
    return wedge < 0 ? 0 : awardsOf(ticket)[static_cast<std::size_t>(wedge)];
}

// On the frame's lower edge.
Node& addBoard(const RegistryControls& screen, const char* name, float x, float width) {
    return addPicture(screen.frame->node(), name, "amount_plate", fixed({width, 66}, {x, 2}, {.5f, 0}))
        .node();
}

struct WheelScene {
    Node& root;
    PrizeWheel& wheel;
    Text &times, &won;  // how often the bet, and what that comes to
    Button& button;
};
WheelScene addWheelScene(Node& machine) {
    constexpr float x = 358;
    Node& root = Node::create("BonusWheel", &machine, filling());
    addShade(root, .82f);
    auto& wheel = add<PrizeWheel>(Node::create("PrizeWheel", &root, filling()));
    wheel.build({-228, -24});
    addText(root, "Title", "BONUS WHEEL", fixed({450, 80}, {x, 170}),
            {.font = "title", .size = 62, .fits = true});
    return {
        root, wheel,
        addText(root, "Times", "", fixed({450, 50}, {x, 60}), {.font = "text", .size = 36, .fits = true}),
        addText(root, "YouWon", "", fixed({450, 90}, {x, -20}), {.font = "number", .size = 72, .fits = true}),
        addButton(root, "SpinBonusWheel", "green", "SPIN", fixed({320, 92}, {x, -90}), 52)};
}

}  // namespace

// ---- The jackpot

double WheelGameLayer::currentProgressiveJackpotValue() const {
    const double start =
        PlayerMachines::instance().progressiveJackpotStartTimeForGen2Machine(visit.slotMachineIndex);
    return sheet().jackpot.valueAfter(std::max(0., utcNow() - start));
}

int WheelGameLayer::currentProgressiveJackpotMultiplier() const {
    return std::max(1, static_cast<int>(currentTotalBet() / data().totalBetForIndex(0)));
}

// The next start lies a little behind the shortest time, and before the longest.
void WheelGameLayer::resetProgressiveJackpot() {
    const TimedJackpot& jackpot = sheet().jackpot;
    const int seconds = randomSource().randomInt(1, 100), shortest = jackpot.shortestResetSeconds,
              span = jackpot.longestResetSeconds - shortest;
    PlayerMachines& player = PlayerMachines::instance();
    player.setProgressiveJackpotStartTime(utcNow(), visit.slotMachineIndex);
    player.setProgressiveJackpotResetTime(utcNow() + shortest + (span > 0 ? seconds % span : seconds),
                                          visit.slotMachineIndex);
}

Routine WheelGameLayer::refreshJackpot() {
    while (true) {
        const PlayerMachines& player = PlayerMachines::instance();
        const double start = player.progressiveJackpotStartTimeForGen2Machine(visit.slotMachineIndex),
                     due = player.progressiveJackpotResetTimeForGen2Machine(visit.slotMachineIndex);
        const bool clockRanAhead = utcNow() < start;
        if (utcNow() >= due || clockRanAhead) {
            resetProgressiveJackpot();
            PlayerState::instance().save();
        }
        updateProgressiveJackpotValue();
        co_await wait(1);
    }
}

// One that was won stands there until it has been paid.
void WheelGameLayer::updateProgressiveJackpotValue() {
    if (charge() && charge()->owesPrize) return;
    jackpotValue_->setText(Common::stringWithChips(currentProgressiveJackpotValue()));
    jackpotMultiplier_->setText("x" + std::to_string(currentProgressiveJackpotMultiplier()));
}

Routine WheelGameLayer::showJackpot() {
    const auto isSeen = std::make_shared<bool>(false);
    celebrateJackpot(spin().prize, [isSeen] { *isSeen = true; });
    co_await until([isSeen] { return *isSeen; });
}

// ---- The screen

void WheelGameLayer::setUp() {
    addJackpotBoard();
    addText(addBoard(screen, "SpinRule", 216, 380), "Rule", "SPIN turns the bonus wheel", fixed({310, 40}),
            {.font = "text", .size = 24, .fits = true});
    BaseGameLayer::setUp();
    start(*this, refreshJackpot());
}

void WheelGameLayer::addJackpotBoard() {
    Node& board = addBoard(screen, "Jackpot", -206, 420);
    addText(board, "Label", "JACKPOT", fixed({104, 30}, {-138, 0}),
            {.font = "text", .size = 22, .fits = true});
    jackpotValue_ =
        addText(board, "Value", "", fixed({190, 44}, {14, 0}), {.font = "number", .size = 34, .fits = true});
    jackpotMultiplier_ = addText(board, "Multiplier", "", fixed({70, 36}, {146, 0}),
                                 {.font = "number", .size = 28, .fits = true});
}

void WheelGameLayer::showBet(double totalBet) {
    BaseGameLayer::showBet(totalBet);
    updateProgressiveJackpotValue();
}

// ---- Its spins

// The wheel pays its award for each line, and a line of jackpot symbols the jackpot as it stands now.
void WheelGameLayer::drawPrize(SpinTicket& ticket) const {
    const SpinResult& result = ticket.result;
    const double award = awardOf(ticket);
    ticket.payout =
        (result.payout - award * ticket.sheet->lineCount()) * data().lineBetForIndex(ticket.betIndex);
    ticket.prize = award * ticket.totalBet;
    if (result.jackpot)
        ticket.prize += currentProgressiveJackpotValue() * currentProgressiveJackpotMultiplier();
    ticket.owesPrize = ticket.prize > 0;
}

void WheelGameLayer::book() {
    BaseGameLayer::book();
    if (spin().result.jackpot) resetProgressiveJackpot();
}

// Jackpot symbols side by side from the first reel on.
CellSet WheelGameLayer::signs() const {
    const Window& window = spin().result.window;
    const SymbolId jackpot = symbolFromName(data().family(), "JP");
    CellSet cells;
    for (int row = 0; row < window.rows && cells.empty(); ++row)
        for (int reel = 0; reel < window.reels && window.at(reel, row) == jackpot; ++reel)
            cells.add(reel, row);
    return cells;
}

Routine WheelGameLayer::showWins() {
    co_await wait(ReelSpin::bounceSeconds);
    if (spin().result.jackpot) co_await showJackpot();
    if (spin().result.wheelStop >= 0) {
        disableEnableHudButtons(true);
        co_await highlightSpinSymbol();
        co_await showBonusWheel();
    }
    if (!spin().result.jackpot && isLargeWin(spin().prize)) {
        account.creditPrize(spin());
        screen.topHud->holdChips();
        beginShow();
        co_await celebrateWin(spin().prize);
        endShow();
    }
    creditPrize();
    co_await BaseGameLayer::showWins();
}

// First what has won the jackpot.
std::vector<CellSet> WheelGameLayer::highlightSteps() const {
    std::vector<CellSet> steps = jackpotLines(std::get<WheelSheet>(spin().sheet->game), spin().result.window);
    std::ranges::copy(BaseGameLayer::highlightSteps(), std::back_inserter(steps));
    return withoutRepeats(steps);
}

// ---- The wheel

Routine WheelGameLayer::highlightSpinSymbol() {
    screen.reels->light(spin().result.scatters);
    playSoundEffect("Sounds/symbol_bonus");
    co_await wait(spinSignSeconds);
    clearWins();
}

Routine WheelGameLayer::showBonusWheel() {
    const WheelScene scene = addWheelScene(node());
    std::vector<std::string> prizes;
    for (const double award : awardsOf(spin()))
        prizes.push_back(Common::stringWithChips(award * spin().totalBet));
    scene.wheel.showPrizes(prizes);
    const auto isTapped = std::make_shared<bool>(false);
    scene.button.clicked.subscribe(*this, [isTapped] { *isTapped = true; });
    co_await until([isTapped] { return *isTapped; });
    setActive(scene.button.node(), false);
    co_await scene.wheel.turnTo(spin().result.wheelStop % PrizeWheel::wedges);
    scene.times.setText(fmt::format("{} x {}", awardOf(spin()), Common::stringWithChips(spin().totalBet)));
    scene.won.setText(Common::stringWithChips(awardOf(spin()) * spin().totalBet));
    playSoundEffect("Sounds/special_win");
    co_await wait(afterWheelSeconds);
    closeWindow(scene.root);
}

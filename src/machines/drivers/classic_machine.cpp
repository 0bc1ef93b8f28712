// The classic machine's screen between two spins: set-up, bets, buttons, leaving.
#include "machines/drivers/classic_machine.h"

#include <algorithm>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_economy.h"
#include "data/game_feeds.h"
#include "data/game_machines.h"
#include "data/game_settings.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "data/player_wallet.h"
#include "engine/engine.h"
#include "engine/templates.h"
#include "machines/drivers/classic_cheats.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/game_handler.h"
#include "machines/parts/win_overlays.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/collections_panel.h"
#include "scenes/inbox.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;

// Places in the machine's list of pictures: the bonus symbol has one for each reel, the treasure is last.
constexpr int bonusPicture = Symbols::BONUS, treasurePicture = bonusPicture + classicReels;

int pictureOf(SymbolId symbol, int reel) {
    if (symbol == Symbols::TREASURE) return treasurePicture;
    return symbol == Symbols::BONUS ? bonusPicture + reel : symbol;
}

}  // namespace

// ---- Set-up

void ClassicMachineScript::setUp() {
    const int index = visit.slotMachineIndex;
    const GameMachines& game = GameMachines::instance();
    progressiveJackpot_ = game.mechanicForSlotMachine(index) == "classicProgressiveJackpot";
    account.takesTokens = !progressiveJackpot_;  // its one bet is always paid
    payLines_ = readClassicLines(*game.payLinesForSlotMachine(index));
    screen.scenery->setSprite(visit.picture(ArtRole::background));
    screen.frame->setSprite(visit.picture(ArtRole::reelFrame));
    screen.machineName->setText(game.nameForSlotMachine(index));
    setUpReels();
    setUpButtons();
    chooseOpeningBet();
    showWin(0);
}

void ClassicMachineScript::setUpReels() {
    std::vector<Sprite> pictures = visit.pictures(ArtRole::symbol);
    pictures.resize(treasurePicture);
    pictures.push_back(kitSprite("GameScene-TreasureChestClosed"));
    screen.bonusPool->setUp(visit.slotMachineIndex, {pictures.begin() + bonusPicture, pictures.end() - 1});
    ReelShape shape{.cell = screen.cell, .rows = classicRows, .symbols = ReelSymbols::of(pictures)};
    const auto count = static_cast<int>(pictures.size());
    for (int i = 0; i < count; ++i) shape.passing.push_back(i * 5 % count);  // neighbours look alike
    screen.reels->build(classicReels, shape, screen.reelGap);
    for (int reel = 0; reel < classicReels; ++reel) {
        std::vector<int> column;
        for (int row = 0; row < classicRows; ++row)
            column.push_back(randomSource().randomInt(Symbols::MINOR1, Symbols::WILD));
        screen.reels->reel(reel).show(column);
    }
    screen.winningPaylines->setUp(*screen.reels, screen.cell);
}

std::vector<int> ClassicMachineScript::column(int reel) const {
    std::vector<int> pictures;
    for (int row = 0; row < classicRows; ++row)
        pictures.push_back(pictureOf(spin().result.window.at(reel, row), reel));
    return pictures;
}

void ClassicMachineScript::setUpButtons() {
    const auto onClick = [this](const Weak<Button>& button, void (ClassicMachineScript::*handler)()) {
        button->clicked.subscribe(*this, [this, handler] { (this->*handler)(); });
    };
    useButtons({screen.collections}, {screen.lines, screen.coins, screen.chooseBet});
    onClick(screen.lines, &ClassicMachineScript::onLinesClick);
    onClick(screen.coins, &ClassicMachineScript::onChipsClick);
    onClick(screen.chooseBet, &ClassicMachineScript::OpenChooseBetDialog);
    onClick(screen.maxBet, &ClassicMachineScript::onBetMaxClick);
    onClick(screen.collections, &ClassicMachineScript::OpenCollectionsDialog);
    UIInboxItem::updateChipsCountEverywhere().subscribe(
        *this, [this](double seconds) { screen.topHud->showWallet(seconds); });
}

// A pool that was never paid.
Routine ClassicMachineScript::settleVisit() {
    BonusPool::clearExpired(visit.slotMachineIndex);
    const BonusPool pool = BonusPool::of(visit.slotMachineIndex);
    if (pool.isFull()) co_return co_await payFullPool();
    if (pool.isOpen()) screen.bonusPool->showBonusPoolMeterUI(pool);
}

Routine ClassicMachineScript::payFullPool() {
    disableEnableHudButtons(true);
    BonusPoolStep step{.pool = BonusPool::of(visit.slotMachineIndex)};
    winBonusPool(step, visit.slotMachineIndex);
    creditAtOnce(step.won);
    screen.bonusPool->showBonusPoolWonDialog(step);
    co_await until([this] { return !screen.bonusPool->isDialogOpen(); });
    disableEnableHudButtons(false);
}

// ---- Bets

int ClassicMachineScript::availableBetCount() const {
    return std::max(1, GameEconomy::instance().betCountForPlayerLevel(PlayerProgress::instance().level()));
}

std::vector<double> ClassicMachineScript::totalBets() const {
    return GameEconomy::instance().totalBetsForPlayerLevel(PlayerProgress::instance().level(),
                                                           payLineCount());
}

double ClassicMachineScript::highestBet() const {
    return GameEconomy::instance().betForPlayerLevel(PlayerProgress::instance().level(),
                                                     availableBetCount() - 1);
}

// Spins that are owed are played at the bet they were won at.
void ClassicMachineScript::chooseOpeningBet() {
    const int index = visit.slotMachineIndex;
    const GameMachines& table = GameMachines::instance();
    const GameEconomy& economy = GameEconomy::instance();
    const PlayerWallet& player = PlayerWallet::instance();
    if (progressiveJackpot_) {
        bet_ = {std::clamp(table.progressiveJackpotLinesForSlotMachine(index), 1, payLineCount()), 0,
                table.progressiveJackpotLineBetForSlotMachine(index)};
        updateTotalBet();
    } else if (const FreeSpinSeries& series = account.series(); series.remaining > 0) {
        setBet(series.payLines > 0 ? series.payLines : payLineCount(), series.betIndex);
    } else if (account.holdsTokens()) {
        const bool isDaily = player.bonusKeyForFreeSpinTokens() == "Bonus_FS_Tokens";
        const double bet =
            isDaily ? economy.dailyFreeSpinTokensBetAmount() : economy.adFreeSpinTokensBetAmount();
        setBet(payLineCount(), GameEconomy::closestIndexInBetAmounts(totalBets(), bet));
    } else {
        setUsualBet();
    }
}

void ClassicMachineScript::setUsualBet() {
    setBet(payLineCount(), PlayerMachines::instance().defaultBetIndexForSlotMachine(visit.slotMachineIndex));
}

void ClassicMachineScript::setBet(int payLines, int index) {
    bet_.payLines = std::clamp(payLines, 1, payLineCount());
    bet_.index = std::clamp(index, 0, availableBetCount() - 1);
    bet_.perLine = GameEconomy::instance().betForPlayerLevel(PlayerProgress::instance().level(), bet_.index);
    updateTotalBet();
}

std::string ClassicMachineScript::amountText(double amount) {
    const FractionMode fraction =
        amount < 10000 ? FractionMode::ALWAYS_SHOW_FRACTION : FractionMode::NEVER_SHOW_FRACTION;
    return Common::stringWithDouble(amount, fraction, 2, "$", false);
}

void ClassicMachineScript::updateTotalBet() {
    screen.betLines->setText(std::to_string(bet_.payLines));
    screen.betCoins->setText(amountText(bet_.perLine));
    screen.totalBet->setText(amountText(bet_.total()));
    announceJackpotLevel();
}

void ClassicMachineScript::announceJackpotLevel() const {
    GameHandler::OnChangeIncreaseOrDecreaseBet().raise(megaProgressiveJackpotLevel());
}

int ClassicMachineScript::megaProgressiveJackpotLevel() const {
    const GameSettings& rules = GameSettings::instance();
    const GameFeeds& feeds = GameFeeds::instance();
    const PlayerWallet& player = PlayerWallet::instance();
    if (rules.restrictedMegaPJEligibility()) {
        const auto totals = totalBets();
        const auto suiting = static_cast<std::size_t>(player.defaultAdaptiveBetIndexForBetAmounts(totals));
        if (bet_.total() < totals.at(suiting)) return NO_JACKPOT;
    }
    return feeds.megaProgressiveJackpotLevelForBet(bet_.total());
}

void ClassicMachineScript::onLinesClick() {
    playSoundEffect("Sounds/generic_button");
    if (areButtonsOn() && mayChangeBet()) setBet(bet_.payLines % payLineCount() + 1, bet_.index);
}

void ClassicMachineScript::onChipsClick() {
    playSoundEffect("Sounds/generic_button");
    if (!areButtonsOn()) return;
    if (!mayChangeBet()) return SpinReels();
    setBet(bet_.payLines, (bet_.index + 1) % availableBetCount());
}

// The highest bet on all lines, or the highest that the wallet can pay, and spins at once.
void ClassicMachineScript::onBetMaxClick() {
    playSoundEffect("Sounds/Max_Button");
    if (!areButtonsOn()) return;
    if (!mayChangeBet()) return onSpinClick();
    const GameSettings& rules = GameSettings::instance();
    const GameEconomy& economy = GameEconomy::instance();
    const PlayerWallet& wallet = PlayerWallet::instance();
    const PlayerProgress& progress = PlayerProgress::instance();
    int lines = payLineCount(), index = availableBetCount() - 1;
    if (rules.chooseHighestBetForMaxBet()) {
        const double chips = wallet.chips();
        const auto perLine = [&] { return double{economy.betForPlayerLevel(progress.level(), index)}; };
        while (index > 0 && chips < perLine() * lines) --index;
        while (lines > 1 && chips < perLine() * lines) --lines;
    }
    setBet(lines, index);
    SpinReels();
}

void ClassicMachineScript::OpenChooseBetDialog() {
    playSoundEffect("Sounds/generic_button");
    if (!areButtonsOn() || !mayChangeBet()) return;
    const auto totals = totalBets();
    getBelow<ChooseBetDialogBox>(instantiate("ChooseBetDialog"))
        ->setBetsInit(totals, totals.at(static_cast<std::size_t>(bet_.index)), bet_.total());
}

// The chooser offers bets on all lines; only the bet itself says what was picked.
void ClassicMachineScript::changeBetValues(int, int, double totalBet) {
    if (charge() || !mayChangeBet()) return;
    setBet(payLineCount(), GameEconomy::closestIndexInBetAmounts(totalBets(), totalBet));
}

// ---- Buttons

void ClassicMachineScript::onDebugButtonClicked() {
    playSoundEffect("Sounds/generic_button");
    if (GameConfiguration::instance().debugFeaturesEnabled()) setActive(screen.debugMenu.get(), true);
}

void ClassicMachineScript::onDebugCheatClicked(std::string_view key) {
    if (!GameConfiguration::instance().debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    setActive(screen.debugMenu.get(), false);
    if (const auto window = cheatWindow(key, BonusPool::of(visit.slotMachineIndex).collected))
        startSpin(&*window);
}

void ClassicMachineScript::OpenCollectionsDialog() {
    playSoundEffect("Sounds/generic_button");
    auto* lobby = BaseLobbyScene::instance();
    if (!lobby || !areButtonsOn()) return;
    lobby->OpenCollectionsDialog();
    if (auto* panel = findFirst<CollectionsScript>()) panel->slotMachineIndex = visit.slotMachineIndex;
}

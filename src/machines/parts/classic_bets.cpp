// The bets of a classic machine: so much on each of so many lines.
#include <algorithm>

#include "core/common.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/game_economy.h"
#include "data/game_machines.h"
#include "data/game_settings.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "data/player_wallet.h"
#include "machines/parts/classic_game.h"

int ClassicGame::availableBetCount() const { return std::max(1, static_cast<int>(totalBets().size())); }

std::vector<double> ClassicGame::totalBets() const {
    return GameEconomy::instance().totalBetsForPlayerLevel(PlayerProgress::instance().level(),
                                                           payLineCount());
}

double ClassicGame::highestBetPerLine() const {
    return GameEconomy::instance().betForPlayerLevel(PlayerProgress::instance().level(),
                                                     availableBetCount() - 1);
}

std::string ClassicGame::highestBet() const {
    const double perLine = highestBetPerLine();
    return perLine > highestBeforeSpin_ ? Common::stringWithChips(perLine) + " per line" : "";
}

// Spins that are owed are played at the bet they were won at.
void ClassicGame::chooseOpeningBet() {
    const int index = visit.slotMachineIndex;
    const GameMachines& table = GameMachines::instance();
    const GameEconomy& economy = GameEconomy::instance();
    const PlayerWallet& player = PlayerWallet::instance();
    if (playsForPot()) {
        bet_ = {std::clamp(table.progressiveJackpotLinesForSlotMachine(index), 1, payLineCount()), 0,
                table.progressiveJackpotLineBetForSlotMachine(index)};
        useBet();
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

void ClassicGame::setUsualBet() {
    setBet(payLineCount(), PlayerMachines::instance().defaultBetIndexForSlotMachine(visit.slotMachineIndex));
}

void ClassicGame::setBet(int payLines, int index) {
    bet_.payLines = std::clamp(payLines, 1, payLineCount());
    bet_.index = std::clamp(index, 0, availableBetCount() - 1);
    bet_.perLine = GameEconomy::instance().betForPlayerLevel(PlayerProgress::instance().level(), bet_.index);
    useBet();
}

void ClassicGame::useBet() {
    showBet();
    GameHandler::OnChangeIncreaseOrDecreaseBet().raise(jackpotLevel());
}

void ClassicGame::onLinesClick() {
    playSoundEffect("Sounds/generic_button");
    if (areButtonsOn() && mayChangeBet() && !playsAllLines())
        setBet(bet_.payLines % payLineCount() + 1, bet_.index);
}

void ClassicGame::onChipsClick() {
    playSoundEffect("Sounds/generic_button");
    if (!areButtonsOn()) return;
    if (!mayChangeBet()) return SpinReels();
    setBet(bet_.payLines, (bet_.index + 1) % availableBetCount());
}

// The highest bet on all lines, or the highest that the wallet can pay, and spins at once.
void ClassicGame::onBetMaxClick() {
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
        while (!playsAllLines() && lines > 1 && chips < perLine() * lines) --lines;
    }
    setBet(lines, index);
    SpinReels();
}

void ClassicGame::OpenChooseBetDialog() {
    playSoundEffect("Sounds/generic_button");
    if (areButtonsOn() && mayChangeBet()) offerBets(totalBets().at(static_cast<std::size_t>(bet_.index)));
}

// The chooser offers bets on all lines; only the bet itself says what was picked.
void ClassicGame::changeBetValues(int, int, double totalBet) {
    if (charge() || !mayChangeBet()) return;
    setBet(payLineCount(), GameEconomy::closestIndexInBetAmounts(totalBets(), totalBet));
}

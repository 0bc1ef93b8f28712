// The machine's screen between two spins: set-up, bets, buttons, leaving.
#include "machines/drivers/high_roller_machine.h"

#include <algorithm>
#include <cmath>

#include "base/number_text.h"
#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/clock.h"
#include "engine/templates.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/game_handler.h"
#include "machines/parts/win_overlays.h"
#include "net/reporting.h"
#include "scenes/game_manager.h"

namespace {

constexpr std::string_view soundNames[] = {"spin_a",
                                           "spin_b",
                                           "spin_c",
                                           "spin_d",
                                           "spin_e",
                                           "free_spin_music",
                                           "symbol_bonus",
                                           "symbol_sticky_wild",
                                           "symbol_walking_wild"};

std::string totalBetText(double bet) {
    return Common::stringWithDouble(bet, FractionMode::SHOW_FRACTION_IF_PRESENT, 1, "$", true);
}

}  // namespace

// ---- Set-up

void HIghRollerMachineScript::started() {
    PlayerData::instance().setLastSlotMachinePlayed(slotMachineIndex());
    sounds.load({std::begin(soundNames), std::end(soundNames)}, [this](std::string_view name) {
        return SoundController::contentKey(data().pathToSoundFile(std::string(name) + ".mp3"));
    });
    // No theme of these machines has music of its own: they are played to the sound of their reels.
    if (auto* controller = SoundController::instance()) controller->stopBackgroundMusic();
    setUpScreen();
    setUpReels();
    prepareCelebrations();
    setUpButtons();
    chooseOpeningBet();
    updateChipsCount(0);
    disableEnableHudButtons(false);
    start(*this, performSync());
    resumeSeries();
    const bool maySuggestBet = GameData::instance().showChooseABetOnMachineEntry();
    if (maySuggestBet && mayChangeBet()) {
        after(*this, .5, [this] {
            if (!spin_ && mayChangeBet()) OpenChooseBetDialog();
        });
    }
}

void HIghRollerMachineScript::setUpScreen() {
    const auto dress = [this](const Weak<Image>& image, ArtRole role) {
        image->setSprite(visit.picture(role));
    };
    dress(screen.scenery, ArtRole::background);
    dress(screen.frame, ArtRole::reelFrame);
    dress(screen.overlay, ArtRole::reelOverlay);
    dress(screen.title, ArtRole::title);
    if (!screen.title->sprite()) showName();
    get<Image>(*screen.freeSpinsScenery)->setSprite(visit.picture(ArtRole::freeSpinsBackground));
    screen.payTables->updatePaytableSprites(visit.pictures(ArtRole::payTablePage));
    screen.payTables->updatePaytableBtnSprites(visit.pictures(ArtRole::payTableButton));
    showFreeSpinsMode(false);
}

// On a plate of the game's own where the machine has no title picture.
void HIghRollerMachineScript::showName() {
    Node& plate = addPicture(screen.title->node(), "MachinePlate", "well_square", fixed({430, 62})).node();
    addText(plate, "MachineName", GameData::instance().nameForSlotMachine(slotMachineIndex()),
            filling(20, 6, 20, 6), {.font = "title", .size = 40, .fits = true});
}

// At first the reels show one symbol after the other.
void HIghRollerMachineScript::setUpReels() {
    ReelShape shape{.cell = screen.cell,
                    .rows = data().rowCount(),
                    .symbols = ReelSymbols::of(visit.pictures(ArtRole::symbol)),
                    .highlight = visit.picture(ArtRole::highlightActive)};
    for (int symbol = 0; symbol < data().symbolDefCount(); ++symbol) {
        shape.passing.push_back(symbol * 5 % data().symbolDefCount());  // neighbours in the table look alike
    }
    screen.reels->build(data().reelCount(), shape, screen.reelGap);
    for (int reel = 0; reel < data().reelCount(); ++reel) {
        std::vector<int> column;
        for (int row = 0; row < data().rowCount(); ++row) {
            column.push_back((reel * data().rowCount() + row) % data().symbolDefCount());
        }
        screen.reels->reel(reel).show(column);
    }
}

void HIghRollerMachineScript::setUpButtons() {
    const auto onClick = [this](const Weak<Button>& button, void (HIghRollerMachineScript::*handler)()) {
        if (button) button->clicked.subscribe(*this, [this, handler] { (this->*handler)(); });
    };
    setUpFlow({screen.info}, {screen.bet.minus, screen.bet.plus, screen.bet.choose});
    onClick(screen.bet.minus, &HIghRollerMachineScript::onLowerBetButtonClicked);
    onClick(screen.bet.plus, &HIghRollerMachineScript::onRaiseBetButtonClicked);
    onClick(screen.bet.choose, &HIghRollerMachineScript::OpenChooseBetDialog);
    onClick(screen.maxBet, &HIghRollerMachineScript::onMaxBetButtonClicked);
    screen.info->clicked.subscribe(*this, [this] {
        playSoundEffect("Sounds/Paytable_Button");
        screen.payTables->open();
    });
    GameHandler::OnBetChoose().subscribe(
        *this, [this](int jackpot, int index, double bet) { changeBetValues(jackpot, index, bet); });
    bindBackKey([this] {
        if (!closePanel()) OnBackButtonPressed();
    });
}

bool HIghRollerMachineScript::closePanel() {
    for (Node* panel :
         {screen.debugMenu.get(), screen.lowChips.get(), screen.payTables->panelPaytables.get()}) {
        if (!panel || !panel->isActive()) continue;
        setActive(*panel, false);
        return true;
    }
    return false;
}

void HIghRollerMachineScript::destroyed() {
    if (PlayerData::exists()) SpinJournal::settleAll();
}

const Sprite& HIghRollerMachineScript::symbolPicture(int symbol) const {
    static const Sprite none;
    const auto& pictures = visit.pictures(ArtRole::symbol);
    const auto id = static_cast<std::size_t>(symbol);
    return symbol >= 0 && id < pictures.size() ? pictures[id] : none;
}

// ---- Bets

void HIghRollerMachineScript::chooseOpeningBet() {
    const PlayerData& player = PlayerData::instance();
    const GameData& game = GameData::instance();
    int index = data().defaultBetIndex;
    if (series_ = FreeSpinSeries::of(slotMachineIndex()); series_.remaining > 0) {
        index = series_.betIndex;
    } else if (player.freeSpinTokens() > 0) {
        const bool isDaily = player.bonusKeyForFreeSpinTokens() == "Bonus_FS_Tokens";
        index = isDaily ? game.dailyFreeSpinTokensBetIndex() : game.adFreeSpinTokensBetIndex();
    }
    series_.betIndex = std::clamp(series_.betIndex, 0, data().numberOfPossibleBets() - 1);
    setBetIndex(std::clamp(index, 0, data().numberOfPossibleBets() - 1));
}

void HIghRollerMachineScript::showBet(int index) {
    currentBetAmountIndex_ = data().defaultBetIndex = index;
    screen.bet.value->setText(totalBetText(currentTotalBet()));
}
void HIghRollerMachineScript::setBetIndex(int index) {
    showBet(index);
    GameHandler::OnChangeIncreaseOrDecreaseBet().raise(data().megaProgressiveJackpotLevelForBetIndex(index));
}

// Spins that are owed are played at the bet they were won at.
bool HIghRollerMachineScript::mayChangeBet() const {
    return series_.remaining == 0 && PlayerData::instance().freeSpinTokens() <= 0;
}

void HIghRollerMachineScript::onLowerBetButtonClicked() {
    playSoundEffect("Sounds/Bet_Minus");
    const int count = data().numberOfPossibleBets();
    if (mayChangeBet()) setBetIndex((currentBetAmountIndex_ + count - 1) % count);
}
void HIghRollerMachineScript::onRaiseBetButtonClicked() {
    playSoundEffect("Sounds/Bet_Plus");
    if (mayChangeBet()) setBetIndex((currentBetAmountIndex_ + 1) % data().numberOfPossibleBets());
}

// The highest bet, or the highest that the wallet can pay; a second tap there spins.
void HIghRollerMachineScript::onMaxBetButtonClicked() {
    playSoundEffect("Sounds/Max_Button");
    if (!mayChangeBet()) return;
    int index = data().numberOfPossibleBets() - 1;
    if (GameData::instance().chooseHighestBetForMaxBet()) {
        const double chips = PlayerData::instance().chips();
        while (index > 0 && chips < data().totalBetForIndex(index)) --index;
    }
    const bool wasThere = index == currentBetAmountIndex_;
    setBetIndex(index);
    if (wasThere) SpinReels();
}

void HIghRollerMachineScript::OpenChooseBetDialog() {
    playSoundEffect("Sounds/generic_button");
    if (!areButtonsOn()) return;
    getBelow<ChooseBetDialogBox>(instantiate("ChooseBetDialog"))
        ->setBetsInit(data().betAmounts(), currentTotalBet(), currentTotalBet());
}

// The chooser's rows are its own: only the bet itself says what was picked.
void HIghRollerMachineScript::changeBetValues(int, int, double bet) {
    if (spin_ || !mayChangeBet()) return;
    showBet(GameData::closestIndexInBetAmounts(data().betAmounts(), bet));
}

// ---- Buttons

bool HIghRollerMachineScript::canSpin() const {
    const PlayerData& player = PlayerData::instance();
    return series_.remaining > 0 || player.freeSpinTokens() > 0 || player.chips() >= currentTotalBet();
}

// ---- Leaving

void HIghRollerMachineScript::OnBackButtonPressed() {
    if (!areButtonsOn()) return;
    playSoundEffect("Sounds/generic_button");
    leaveMachine("slotmachineID");
}

// The classic machine's screen between two spins.
#include "machines/drivers/classic_machine.h"

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_configuration.h"
#include "data/game_settings.h"
#include "engine/engine.h"
#include "machines/drivers/classic_cheats.h"
#include "machines/parts/machine_controls.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/inbox.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;

// Places in the machine's list of pictures: the bonus symbol has one for each reel, the treasure is last.
constexpr int bonusPicture = Symbols::BONUS, treasurePicture = bonusPicture + classicReels,
              jackpotPicture = treasurePicture + 1;

int pictureOf(SymbolId symbol, int reel) {
    if (symbol == Symbols::TREASURE) return treasurePicture;
    if (symbol == Symbols::JACKPOT) return jackpotPicture;
    return symbol == Symbols::BONUS ? bonusPicture + reel : symbol;
}

}  // namespace

// ---- Set-up

void ClassicMachineScript::setUp() {
    screen.scenery->setSprite(visit.picture(ArtRole::background));
    screen.evening->setSprite(visit.picture(ArtRole::freeSpinsBackground));
    setActive(screen.evening->node(), false);
    screen.frame->setSprite(visit.picture(ArtRole::reelFrame));
    showTitle(*screen.title, visit);
    readTables();
    setUpReels();
    setUpButtons();
    chooseOpeningBet();
}

void ClassicMachineScript::setUpReels() {
    std::vector<Sprite> pictures = visit.pictures(ArtRole::symbol);
    pictures.resize(treasurePicture);
    pictures.push_back(kitSprite("GameScene-TreasureChestClosed"));
    pictures.push_back(kitSprite("jackpot_sign"));
    screen.bonusPool->setUp(visit.slotMachineIndex,
                            {pictures.begin() + bonusPicture, pictures.begin() + treasurePicture});
    const ReelShape shape{.cell = screen.cell,
                          .rows = classicRows,
                          .symbols = std::make_shared<ReelSymbols>(pictures, screen.moves),
                          .passing = passingPictures()};
    screen.reels->build(classicReels, shape, screen.reelGap);
    for (int reel = 0; reel < classicReels; ++reel) {
        std::vector<int> column;
        for (int row = 0; row < classicRows; ++row)
            column.push_back(effectsSource().randomInt(Symbols::MINOR1, Symbols::WILD));
        screen.reels->reel(reel).show(column);
    }
    screen.winningPaylines->setUp(*screen.reels);
}

// All that may land here.
std::vector<int> ClassicMachineScript::passingPictures() const {
    std::vector<int> all;
    for (SymbolId symbol = 0; symbol < Symbols::SYMBOLS; ++symbol) {
        if (!mayDraw(symbol) || (symbol == Symbols::JACKPOT && !playsForPot())) continue;
        for (int reel = 0; reel < (symbol == Symbols::BONUS ? classicReels : 1); ++reel)
            all.push_back(pictureOf(symbol, reel));
    }
    return all;
}

std::vector<int> ClassicMachineScript::column(const Window& window, int reel) {
    std::vector<int> pictures;
    for (int row = 0; row < classicRows; ++row) pictures.push_back(pictureOf(window.at(reel, row), reel));
    return pictures;
}

void ClassicMachineScript::setUpButtons() {
    const auto onClick = [this](const Weak<Button>& button, void (ClassicMachineScript::*handler)()) {
        if (button) button->clicked.subscribe(*this, [this, handler] { (this->*handler)(); });
    };
    std::vector<Weak<Button>> bets{screen.coins, screen.chooseBet};
    playsAllLines() ? screen.lines->setInteractable(false) : bets.push_back(screen.lines);
    useButtons({screen.collections, screen.upgrade}, std::move(bets));
    onClick(screen.lines, &ClassicMachineScript::onLinesClick);
    onClick(screen.coins, &ClassicMachineScript::onChipsClick);
    onClick(screen.chooseBet, &ClassicMachineScript::OpenChooseBetDialog);
    onClick(screen.maxBet, &ClassicMachineScript::onBetMaxClick);
    onClick(screen.collections, &ClassicMachineScript::OpenCollectionsDialog);
    onClick(screen.upgrade, &ClassicMachineScript::OpenCollectionsDialog);
    UIInboxItem::updateChipsCountEverywhere().subscribe(
        *this, [this](double seconds) { screen.topHud->showWallet(seconds); });
}

void ClassicMachineScript::showBet() {
    screen.betLines->setText(std::to_string(bet().payLines));
    screen.betCoins->setText(chipsText(bet().perLine));
    screen.totalBet->setText(chipsText(bet().total()));
}

// ---- Buttons

void ClassicMachineScript::onDebugButtonClicked() {
    playSoundEffect("Sounds/generic_button");
    if (GameConfiguration::debugFeaturesEnabled()) setActive(screen.debugMenu.get(), true);
}

void ClassicMachineScript::onDebugCheatClicked(std::string_view key) {
    if (!GameConfiguration::debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    setActive(screen.debugMenu.get(), false);
    if (const auto window = cheatWindow(key, BonusPool::of(visit.slotMachineIndex).collected))
        startSpin(&*window);
}

void ClassicMachineScript::OpenCollectionsDialog() {
    playSoundEffect("Sounds/generic_button");
    auto* lobby = BaseLobbyScene::instance();
    if (lobby && areButtonsOn()) lobby->OpenCollectionsDialog(visit.slotMachineIndex);
}

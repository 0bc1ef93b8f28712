// The machine's screen between two spins: set-up, buttons, what those who test the game ask for.
#include "machines/parts/registry_screen.h"

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/game_configuration.h"
#include "machines/parts/host_sounds.h"
#include "machines/parts/machine_controls.h"
#include "machines/parts/test_menu.h"

// ---- Set-up

void RegistryScreen::setUp() {
    useHostSounds(data());
    if (GameArt::instance().musicForSlotMachine(visit.slotMachineIndex).empty()) useHostMusic(data());
    placeFrame();
    setUpScreen();
    setUpReels();
    correctPlaces();
    setUpButtons();
    chooseOpeningBet();
}

void RegistryScreen::setUpScreen() {
    const auto dress = [this](const Weak<Image>& image, ArtRole role) {
        image->setSprite(visit.picture(role));
    };
    dress(screen.scenery, ArtRole::background);
    dress(screen.frame, ArtRole::reelFrame);
    dress(screen.overlay, ArtRole::reelOverlay);
    showTitle(*screen.title, visit);
    get<Image>(*screen.freeSpinsScenery)->setSprite(visit.picture(ArtRole::freeSpinsBackground));
    setActive(*screen.freeSpinsScenery, false);
    screen.payTables->updatePaytableSprites(visit.pictures(ArtRole::payTablePage));
    screen.payTables->updatePaytableBtnSprites(visit.pictures(ArtRole::payTableButton));
}

// At first the reels show one symbol after the other.
void RegistryScreen::setUpReels() {
    ReelShape shape{.cell = screen.cell,
                    .rows = data().rowCount(),
                    .symbols = std::make_shared<ReelSymbols>(visit.pictures(ArtRole::symbol), screen.moves),
                    .firstWhole = firstWholeSymbol(data().family())};
    for (int symbol = 0; symbol < data().symbolDefCount(); ++symbol) shape.passing.push_back(symbol);
    screen.reels->build(data().reelCount(), shape, screen.reelGap);
    for (int reel = 0; reel < data().reelCount(); ++reel) {
        std::vector<int> column;
        for (int row = 0; row < data().rowCount(); ++row) {
            column.push_back((reel * data().rowCount() + row) % data().symbolDefCount());
        }
        screen.reels->reel(reel).show(column);
    }
    screen.reels->reelLanded.subscribe(*this, [this](int reel) { onReelLanded(reel); });
    symbolShow_ =
        add<SymbolShow>(Node::create("SymbolShow", &screen.reels->node(), filling()), visit.slotMachineData);
}

void RegistryScreen::setUpButtons() {
    const auto onClick = [this](const Weak<Button>& button, void (RegistryScreen::*handler)()) {
        if (button) button->clicked.subscribe(*this, [this, handler] { (this->*handler)(); });
    };
    useButtons({screen.info}, {screen.bet.minus, screen.bet.plus, screen.bet.choose});
    onClick(screen.bet.minus, &RegistryScreen::onLowerBetButtonClicked);
    onClick(screen.bet.plus, &RegistryScreen::onRaiseBetButtonClicked);
    onClick(screen.bet.choose, &RegistryScreen::OpenChooseBetDialog);
    onClick(screen.maxBet, &RegistryScreen::onMaxBetButtonClicked);
    screen.info->clicked.subscribe(*this, [this] {
        playSoundEffect("Sounds/Paytable_Button");
        screen.payTables->open();
    });
}

std::vector<Weak<Node>> RegistryScreen::panels() {
    return {screen.debugMenu, screen.lowChips, screen.payTables->panelPaytables};
}

void RegistryScreen::showBet(double totalBet) { screen.bet.value->setText(chipsText(totalBet)); }

// ---- Named outcomes

void RegistryScreen::onDebugButtonClicked() {
    if (!GameConfiguration::debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    if (screen.debugMenu) destroy(*screen.debugMenu);
    screen.debugMenu = offerTests(data().testNames());
}

Node& RegistryScreen::offerTests(const std::vector<std::string>& names) {
    std::vector<NamedTest> tests;
    for (const std::string& name : names) tests.push_back({name, name});
    return addTestMenu(node(), tests,
                       [this](const std::string& name) { clickedDebugButtonWithTestName(name); });
}

void RegistryScreen::clickedDebugButtonWithTestName(const std::string& testName) {
    if (!GameConfiguration::debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    if (screen.debugMenu) setActive(*screen.debugMenu, false);
    queueTest(testName);
}

/*
 * Opens machine records from a made-up game document, machine data and manifest, and checks what
 * they offer: bets, reel strips, symbol size, art, sounds and effects. The fixture builds a stage
 * whose web transport answers from an in-memory host, then fills the game and player singletons
 * that a record draws on. Records come mostly from the scene's factory, which returns either a
 * record or an error text. Symbols and effects arrive later through the host, so files have to be
 * served before a machine is opened, and the stage has to run before they are read. The singletons
 * are shared by all cases and therefore reset after each one.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/content_host.h"
#include "engine/stage.h"
#include "fx/visual_effect_manager.h"
#include "machines/data/gen2_game_scene.h"
#include "machines/parts/symbol_show.h"
#include "spin/sample_sheets.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Answers each web call from the host's files. The stage owns it, while cases change the files
// through a pointer to its host.
class Transport : public WebTransport {
public:
    ContentHost host;

    WebRequest send(WebCall call) override {
        WebRequest request;
        host.reply(call, request);
        return request;
    }
};

// Writes a symbol definition for each symbol of the family, with the name doubling as the image: D
// gets 'D.png'. One case below searches for exactly this spelling, so a change of the format has
// to be made there too.
std::string symbolFile(SlotFamily family) {
    std::string text = "<symbols>";
    for (int id = 0; id < symbolCount(family); ++id) {
        const std::string name(symbolName(family, id));
        text += "<symbol name='" + name + "' defaultImage='" + name + ".png'/>";
    }
    return text + "</symbols>";
}

Json machineData(SlotFamily family) {
    // Ten bets, one of them written as text, because a record has to read "30" as the number 30.
    return {{"bets", {10, 20, "30", 40, 50, 60, 70, 80, 90, 100}},
            {"betBase", 10},
            {"gen2pars", parseObject(sample::textOf(family))}};
}

class MachineRecord : public testing::Test {
protected:
    MachineRecord() {
        engine::Setup setup;
        auto transport = std::make_unique<Transport>();
        // Taken before the transport is moved away. The move hands over ownership but leaves the
        // object where it is, so the pointer stays good as long as the stage lives.
        host = &transport->host;
        setup.web = std::move(transport);
        stage = std::make_unique<Stage>(std::move(setup));
        useWallet(0);
    }
    // The body runs before the members are destroyed, so the singletons are reset while the stage
    // still exists.
    ~MachineRecord() override {
        Gen2GameScene::Reset();
        PlayerData::Reset();
        GameData::Reset();
    }

    // The wallet suits the bet of that many chips.
    void useWallet(double bet, Json liveEvents = nullptr) {
        // Replaces the whole document, so a call without live events also removes earlier ones.
        // With a ratio of 1 the chips equal the bet they suit. Row 190 names a theme that nothing
        // plays, and machine 46 carries a symbol of its own, "K"; later cases rely on both.
        GameData::instance().useDocument(
            {{"walletToBetRatio", 1},
             {"liveOpsEvents", std::move(liveEvents)},
             {"gen2SlotMachines", {{"190", {{"data", "Bingo"}}}}},
             {"slotMachines",
              {{"m.SlotMachine41", {{"assetPrefix", "diamonds"}, {"bonusGameAssetPrefix", "diamonds"}}},
               {"m.SlotMachine46", {{"gen2InstanceProps", {{"ss", "K"}}}}}}}});
        PlayerData::instance().setChips(bet);
    }

    MachineOpening open(int index, const Json& data) {
        // Many callers pass a temporary as data and go on using the record, so the record must not
        // hold on to this pointer after the call.
        return Gen2GameScene::currentInstance().gen2SceneWithSlotMachineData(&data, index, manifest);
    }

    void serve(std::map<std::string, std::string> texts) {
        // Earlier files are dropped, so each call states everything that can be loaded. Keys
        // consist of the machine's index plus one and the file's name: machine 41 asks for
        // "42_symbolDefs".
        host->files.clear();
        for (auto& [key, text] : texts) host->files[key] = {std::move(text)};
        host->open(stage->player);
    }

    std::unique_ptr<Stage> stage;
    ContentHost* host = nullptr;
    Json manifest{{"slotBgAsset", "bg.png"}, {"symbolDefs", "symbolDefs.xml"}, {"animList", {"d_hit"}}};
};

TEST_F(MachineRecord, EveryPlayableMachineOpensWithItsFamilysSheet) {
    const MachineRows rows;
    int opened = 0;
    for (const auto& [index, row] : rows.all()) {
        if (!rows.isPlayable(index)) {
            EXPECT_FALSE(open(index, machineData(SlotFamily::Diamonds))) << index;
            continue;
        }
        const SlotFamily family = themeOf(row)->family;
        const auto opening = open(index, machineData(family));
        ASSERT_TRUE(opening) << opening.error;
        EXPECT_EQ(opening.record->family(), family);
        // The wallet is empty, so only the first five of the ten bets are offered.
        EXPECT_EQ(opening.record->betAmounts(), (std::vector<double>{10, 20, 30, 40, 50}));
        EXPECT_EQ(opening.record->reelCount(), windowSize(family).reels);
        using enum SlotFamily;
        // The comparison works both ways: these three families must have no line bet, and the
        // others must have one.
        EXPECT_EQ(opening.record->lineBetForIndex(1) == 0,
                  family == Geisha || family == Buffalo || family == Deal);
        ++opened;
    }
    // Keeps the loop from passing on a table that has lost most of its playable rows.
    EXPECT_GE(opened, 68);
}

TEST_F(MachineRecord, EveryThemeHasItsData) {
    const MachineRows rows;
    // Builds the record directly, without the scene. It reads the manifest at the time of the
    // call, so the sprite sheets set below reach each record made afterwards.
    const auto recordOf = [&](int index) {
        Json data = machineData(themeOf(*rows.row(index))->family);
        data["symbolWidth"] = "190";
        data["symbolHeight"] = 156;
        return BaseSlotMachineData(index, *rows.row(index), data, manifest);
    };
    manifest["spritesheets"] = {"reels", "wins"};
    for (const auto& [index, row] : rows.all())
        if (rows.isPlayable(index)) {
            const BaseSlotMachineData record = recordOf(index);
            EXPECT_EQ(record.reelStripDefForSet(0, 0), reelStripSet(*record.spinSheet(), 0)[0]);
        }

    const BaseSlotMachineData beer = recordOf(43);
    // The size is half of what the data gives: 190 x 156 becomes 95 x 78, and the width may be
    // written as text.
    EXPECT_EQ(beer.symbolSize().x, 95);
    EXPECT_EQ(beer.symbolSize().y, 78);
    EXPECT_EQ(beer.visualLayers(), VLSymbolHighlight | VLStickyWild);
    EXPECT_EQ(beer.slotMachineResourceNames().size(), 2u);
    EXPECT_EQ(beer.pathToBackgroundMusic(), "");
    EXPECT_THAT(recordOf(30).pathToBackgroundMusic(), HasSubstr("_Music_and_Ambiance"));

    const auto symbol = [](std::string_view name) { return symbolFromName(SlotFamily::Vedizavuz, name); };
    const Strip strip = recordOf(46).reelStripDefForSet(1, 0, symbol("P1"));
    EXPECT_THAT(strip, ElementsAre(symbol("P1"), symbol("A"), symbol("K"), symbol("BONUS")));
}

TEST_F(MachineRecord, TheBetWindowFollowsTheWallet) {
    // Five bets are the least offered. A wallet for 70, the seventh bet, brings two more beyond
    // it, which makes nine; for 100, the tenth, the list ends at ten.
    for (const auto& [bet, size] : {std::pair{1., 5}, {70., 9}, {100., 10}}) {
        useWallet(bet);
        EXPECT_EQ(open(41, machineData(SlotFamily::Diamonds)).record->numberOfPossibleBets(), size) << bet;
    }
    Json few = machineData(SlotFamily::Diamonds);
    few["bets"] = {1, 2, 3};
    // With fewer bets than the usual minimum of five, all of them are offered.
    EXPECT_EQ(open(41, few).record->numberOfPossibleBets(), 3);
}

TEST_F(MachineRecord, AnInterruptedSeriesKeepsItsBetWhenTheWalletShrank) {
    PlayerData& player = PlayerData::instance();
    // Both values are stored for machine 42 before it opens, because the record picks them up on
    // opening.
    player.setFreeSpins(4, 42);
    player.setFreeSpinsBetAmountIndex(8, 42);
    const auto record = open(42, machineData(SlotFamily::VodiDore)).record;
    EXPECT_EQ(record->freeSpinsRemaining, 4);
    // Index 8 is the ninth bet, 90. An empty wallet alone would offer only the first five, so the
    // window has to stretch for the unfinished series.
    EXPECT_EQ(record->totalBetForIndex(record->freeSpinsBetAmountIndex), 90);
}

TEST_F(MachineRecord, WhatCannotBePlayedIsRefusedWithAReason) {
    // Makes sound data for the family and lets the caller spoil one thing in it, so that each
    // refusal has a single cause.
    const auto broken = [](auto change, SlotFamily family = SlotFamily::Diamonds) {
        Json data = machineData(family);
        change(data);
        return data;
    };
    // Each row pairs an opening with a part of its error. A rowCount of 4 contradicts a sheet with
    // three reels and three rows, and the message names the size as "3 x 4".
    struct {
        int index;
        Json data;
        const char* reason;
    } const cases[] = {
        {32, machineData(SlotFamily::Diamonds), "not defined  for slot machine index = 32"},
        {190, machineData(SlotFamily::Diamonds), "no live machine plays the theme \"Bingo\""},
        {41, broken([](Json& data) { data.erase("bets"); }), "bets"},
        {41, broken([](Json& data) { data["bets"] = Json::array(); }), "bets"},
        {41, broken([](Json& data) { data.erase("gen2pars"); }), "gen2pars"},
        {41, broken([](Json& data) { data["rowCount"] = 4; }), "3 x 4"},
        {48, broken([](Json& data) { data["betBase"] = 0; }, SlotFamily::Geisha), "betBase"},
    };
    for (const auto& [index, data, reason] : cases) EXPECT_THAT(open(index, data).error, HasSubstr(reason));
    EXPECT_FALSE(Gen2GameScene::currentInstance().gen2SceneWithSlotMachineData(nullptr, 41, manifest));
}

TEST_F(MachineRecord, WhatASheetLeavesOutComesFromItsMachineOrTheme) {
    Json reef = machineData(SlotFamily::Vedizavuz);
    const auto mysteryOf = [this](const Json& data) {
        return std::get<VedizavuzSheet>(open(46, data).record->spinSheet()->game).mystery;
    };
    EXPECT_EQ(mysteryOf(reef), allReels(symbolFromName(SlotFamily::Vedizavuz, "P1")));
    // While the sheet has its own "ss" the symbol is P1. Without it the machine's instance
    // property from the document steps in, which is K.
    reef["gen2pars"].erase("ss");
    EXPECT_EQ(mysteryOf(reef), allReels(symbolFromName(SlotFamily::Vedizavuz, "K")));

    // The three machines open with the same data, so the differing numbers of free spins can only
    // come from what belongs to each machine.
    for (const auto& [index, freeSpins] : {std::pair{34, 15}, {67, 10}, {82, 10}}) {
        const auto record = open(index, machineData(SlotFamily::Doziviz)).record;
        EXPECT_EQ(chosenFreeSpins(std::get<DozivizSheet>(record->spinSheet()->game), ReelSet::Hades),
                  freeSpins)
            << index;
    }
}

TEST_F(MachineRecord, ALiveEventSwitchesTheSheetAndAMissingOneLeavesIt) {
    const double now = PlayerData::instance().currentTimeStamp();
    // An event for machine 41 that began nine seconds ago and ends in nine, so it is active
    // throughout the case.
    const auto event = [&](const char* sheet) {
        return Json::array({{{"name", "pars"},
                             {"start", now - 9},
                             {"end", now + 9},
                             {"machines", {41}},
                             {"pars_name", sheet}}});
    };
    Json data = machineData(SlotFamily::Diamonds);
    data["gen2parsAlt"]["holiday"] = data["gen2pars"];
    // The alternative is a copy of the machine's sheet cut down to one line, so the line count
    // tells which is in use: 3 for its own, 1 for the holiday.
    data["gen2parsAlt"]["holiday"]["lines"] = {{1, 1, 1}};
    const auto record = open(41, data).record;
    const auto ownSheet = record->spinSheet();
    EXPECT_EQ(record->lineCount(), 3);

    useWallet(0, event("holiday"));
    record->updatePARSIfChanged();
    EXPECT_EQ(record->lineCount(), 1);
    EXPECT_EQ(ownSheet->lineCount(), 3);  // a spin that still runs keeps its own
    // The event is active but names a sheet that the data lacks. The record returns to its own
    // three lines and does not stay on the holiday's one.
    useWallet(0, event("easter"));
    record->updatePARSIfChanged();
    EXPECT_EQ(record->lineCount(), 3);
}

TEST_F(MachineRecord, TheSymbolsAreReadyOrFailedBeforeAnyoneReadsThem) {
    // Three outcomes: machine 41 gets a full list, 49 an empty one, and 54 finds no file at all.
    // The last two both have to end as failed.
    serve({{"42_symbolDefs", symbolFile(SlotFamily::Diamonds)}, {"50_symbolDefs", "<symbols/>"}});
    const Json data = machineData(SlotFamily::Diamonds);
    const auto good = open(41, data).record, broken = open(49, data).record, missing = open(54, data).record;
    // Right after opening nothing has loaded yet, so readers have to wait for symbolsReady().
    EXPECT_TRUE(good->symbolDefsByID().empty());
    for (const auto& record : {good, broken, missing}) {
        stage->player.waitFor("the symbols", [&] { return record->symbolsReady().isDone(); });
        // Compares the pointers, so success is expected for the first record alone.
        EXPECT_EQ(record->symbolsReady().result(), record == good);
    }
    ASSERT_EQ(static_cast<int>(good->symbolDefsByID().size()), good->symbolDefCount());
    EXPECT_EQ(good->symbolDefsByID()[3].imageName, "BL.png");
    EXPECT_EQ(good->art().back().key, "B");
    // The prefix is the assetPrefix that the document gives this machine.
    EXPECT_EQ(good->pathToSoundFile("spin_a.mp3"), "diamonds_spin_a.mp3");
}

TEST_F(MachineRecord, ASymbolShowsTheEffectThatItsHostGivesItWhenItWins) {
    const std::string hit =
        "<animations><vfxElem animName='VFXAnimationHit' effectName='burn'/></animations>";
    std::string symbols = symbolFile(SlotFamily::Diamonds);
    // The text being replaced is 22 characters long. Dropping its "/>" opens the element, so that
    // the animation can be placed inside D and closed after it.
    symbols.replace(symbols.find("defaultImage='D.png'/>"), 22, "defaultImage='D.png'>" + hit + "</symbol>");
    serve({{"42_symbolDefs", symbols},
           {"42_d_hit", "<composition name='burn' width='80' height='80' duration='1' framerate='30'/>"}});
    const auto record = open(41, machineData(SlotFamily::Diamonds)).record;
    Node& reels = Node::create("Reels");
    SymbolShow& show = add<SymbolShow>(Node::create("Show", &reels), record);
    const ReelWindow& window = add<ReelWindow>(reels);
    // Symbols and effects load separately, so both have to be there before a win can be shown.
    stage->player.waitFor("the symbols and effects", [&] {
        return record->symbolsReady().isDone() &&
               VQ_VisualEffectManager::sharedInstance().doesEffectAlreadyExist("burn");
    });
    Window cells{.reels = 3, .rows = 3};  // all are "D"
    // Reel 1 gets a B in the top row, and the B has no effect in the file. The winning line covers
    // the top row of all three reels, so only the two Ds add a child.
    cells.cells[1][0] = symbolFromName(SlotFamily::Diamonds, "B");
    show.play(window, cells, lineCells({0, 0, 0}, 3));
    EXPECT_EQ(show.node().childCount(), 2);
    show.clear();
    // The effects leave with the next frame, not within clear().
    stage->player.frames(1);
    EXPECT_EQ(show.node().childCount(), 0);
    destroy(reels);
    stage->player.frames(1);
    // The record is still held here, so it is the end of the nodes that releases the effect.
    EXPECT_FALSE(VQ_VisualEffectManager::sharedInstance().doesEffectAlreadyExist("burn"));
}

TEST_F(MachineRecord, ARecordMayGoWhileItsSymbolsLoad) {
    serve({{"42_symbolDefs", symbolFile(SlotFamily::Diamonds)}});
    // The returned record is dropped at the end of this statement while its symbols are still
    // being fetched; the answer then arrives with no record left.
    open(41, machineData(SlotFamily::Diamonds));
    stage->player.frames(10);
    // The scene does not keep a record alive by itself, so it has none to offer once the caller
    // lets go.
    EXPECT_EQ(Gen2GameScene::currentInstance().slotMachineData(), nullptr);
}

}  // namespace

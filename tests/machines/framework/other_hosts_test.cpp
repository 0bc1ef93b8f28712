// Machines with the data of another host: our own content has none of these cases.
#include <gmock/gmock.h>

#include "base/files.h"
#include "core/content_cache.h"
#include "core/sound_controller.h"
#include "engine/content_host.h"
#include "engine/outside_fixture.h"
#include "engine/storage.h"
#include "machines/drivers/machine_fixture.h"

namespace {

class OtherHostsTest : public MachineTest {
protected:
    OtherHostsTest() : MachineTest({683, 384}) {
        server = [this](const engine::WebCall& call, const engine::WebRequest& answer) {
            host.reply(call, answer);
        };
    }
    // The game as it starts with that host, and with its sounds on.
    void meetHost() {
        kill();
        host.open(player());
        add<AddressibleAssetInitializer>(Node::create("Cache"));
        add<SoundController>(Node::create("Sound"));
    }
    std::string prefixOf(int index) const {
        return document["slotMachines"]["m.SlotMachine" + std::to_string(index)]["assetPrefix"]
                   .get<std::string>() +
               "_";
    }
    ContentHost host;

    // A machine that only its row in the game data describes.
    RegistryScreen& openTemplate(const std::string& name, const Json& machineData) {
        constexpr int index = 154;
        document["slotMachines"]["m.SlotMachine154"] = document["slotMachines"]["m.SlotMachine41"];
        document["gen2SlotMachines"]["154"] = {
            {"data", name}, {"codeDirName", "aces"}, {"machineData", machineData}};
        kill();
        return open(index);
    }
};

TEST_F(OtherHostsTest, aRowMovesTheReelsByItsDifferenceToTheTemplatesPlace) {
    const auto gap = [](const RegistryScreen& machine) {
        const ReelWindow& reels = *machine.screen.reels;
        return reels.cellCentre(1, 0).x - reels.cellCentre(0, 0).x - reels.cellSize().x;
    };
    const RegistryScreen& usual = openTemplate("StepperMechanic", Json::object());
    const float usualGap = gap(usual), width = usual.screen.frame->node().size().x;
    const Vec2 place = usual.screen.frame->node().anchoredPosition();

    // The template's gap is 30, its place (0, -344), all in halves of a screen unit.
    const RegistryScreen& moved =
        openTemplate("StepperMechanic", {{"reelGap", "50"}, {"scaledPointX", 40}, {"scaledPointY", -324}});
    EXPECT_FLOAT_EQ(gap(moved), usualGap + 10);
    EXPECT_FLOAT_EQ(moved.screen.frame->node().size().x, width + 20);
    EXPECT_EQ(moved.screen.frame->node().anchoredPosition(), place + Vec2(20, 10));
}

TEST_F(OtherHostsTest, theLayoutFileMovesTheTitleOfItsMachineOnly) {
    const auto titleOf = [this](int index) { return open(index).screen.title->node().anchoredPosition(); };
    const Vec2 place = titleOf(diamonds);
    packagedFiles = engine::dataFolder() + "packaged/";
    engine::makeFolder(packagedFiles);
    writeFile(packagedFiles + "MachineLayout.json",
              R"({"corrections": [{"machine": 41, "titleYPosition": -33}]})");
    kill();
    EXPECT_EQ(titleOf(diamonds), Vec2(place.x, -33));
    EXPECT_EQ(titleOf(darada), place);
}

constexpr const char* gemSheet =
    "<plist><dict><key>frames</key><dict><key>gem_glow.png</key><dict>"
    "<key>frame</key><string>{{0,0},{60,60}}</string><key>offset</key><string>{0,0}</string>"
    "<key>rotated</key><false/><key>sourceSize</key><string>{60,60}</string></dict></dict>"
    "<key>metadata</key><dict><key>format</key><integer>2</integer></dict></dict></plist>";
constexpr const char* gemEffect =
    "<composition name='gem_hit' width='120' height='120' duration='1' framerate='30'>"
    "<layer type='Footage' index='1' name='glow' enabled='true'>"
    "<source path='art/gem_glow.png' width='120' height='120'/><group name='Transform'>"
    "<property type='Anchor_Point'><frame index='0' value='60,60'/></property>"
    "<property type='Position'><frame index='0' value='60,60'/></property>"
    "<property type='Rotation'><frame index='0' value='0'/></property>"
    "<property type='Scale'><frame index='0' value='100,100'/></property></group></layer></composition>";

TEST_F(OtherHostsTest, aSymbolThatWinsPlaysItsOwnEffectAndSound) {
    std::string symbols;
    for (int id = 0; id < symbolCount(SlotFamily::Diamonds); ++id) {
        const std::string name(symbolName(SlotFamily::Diamonds, id));
        symbols += "<symbol name='" + name + "' defaultImage='" + name + ".png' soundEffect='" + name +
                   "_wins.mp3'><animations><vfxElem animName='VFXAnimationHit' effectName='gem_hit'/>"
                   "</animations></symbol>";
        host.files["diamonds_" + name + "_wins"] = {wavFile(), "audio"};
    }
    host.files["42_symbolDefs"] = {"<symbols>" + symbols + "</symbols>"};
    host.files["42_gems"] = {gemSheet};
    host.files["gems"] = {pictureFile(60, 60), "sprite"};
    host.files["42_gem_hit"] = {gemEffect};
    manifest["spritesheets"] = {"gems.plist"};
    manifest["animList"] = {"gem_hit.xml"};
    meetHost();
    open(diamonds);
    play(1);
    const ForcedSpin win = findSpin([](const SpinResult& result) { return result.winLines.size() == 1; });
    machine->spinWithTest(&win);
    const Window window = machine->runningSpin()->result.window;
    engine::takePlayedSounds();
    const Node& effect = player().waitForNode("VQ_VisualEffect");
    EXPECT_EQ(getBelow<Image>(effect)->sprite().name(), "gem_glow.png");
    EXPECT_EQ(effect.parent()->childCount(), 3) << "one on each cell of the line";
    const int row = machine->runningSpin()->result.winLines[0].cells.rowsOn(0).front();
    const std::string first(symbolName(SlotFamily::Diamonds, window.at(0, row)));
    std::vector<std::string> heard = engine::takePlayedSounds();
    std::erase_if(heard, [](const std::string& sound) { return !sound.ends_with("_wins"); });
    EXPECT_EQ(heard, std::vector{"diamonds_" + first + "_wins"}) << "of three different bars";
}

TEST_F(OtherHostsTest, theSoundsThatARowNamesAreHeardInTheirRoles) {
    using Wish = std::function<bool(const SpinResult&)>;
    const Wish any = [](const SpinResult&) { return true; },
               freeSpins = [](const SpinResult& result) { return result.freeSpins > 0; },
               megaWin = [this](const SpinResult& result) {
                   return result.payout > 25 * machine->visit.slotMachineData->lineCount();
               };
    const struct {
        int index;
        Json soundFiles;
        std::vector<Wish> spins;
        std::vector<std::string> heard;
    } cases[] = {{deal,
                  {{"spinsSound", "whirl_%d.mp3"}, {"payTablebtnClick", "page.mp3"}},
                  std::vector<Wish>(12, any),  // by turns, as it comes
                  {"whirl_1", "whirl_2", "whirl_3", "whirl_4", "page"}},
                 {thirdParty,
                  {{"reelSpinsSound", "roll_%d.mp3"},
                   {"click2", "clack.mp3"},
                   {"bonusHitsSound", "mask"},
                   {"bonusTrigger", "masks.mp3"},
                   {"bonusLoop", "ball.mp3"},
                   {"bigWin", "big.mp3"},
                   {"superWin", "super.mp3"},
                   {"megaWin", "mega.mp3"}},
                  {freeSpins, megaWin},
                  {"roll_1", "clack", "mask1", "mask2", "mask3", "masks", "ball", "big", "super", "mega"}}};
    for (const auto& [index, soundFiles, spins, heard] : cases) {
        document["gen2SlotMachines"][std::to_string(index)]["machineData"]["soundFiles"] = soundFiles;
        for (const std::string& name : heard) host.files[prefixOf(index) + name] = {wavFile(), "audio"};
    }
    for (const auto& [index, soundFiles, spins, heard] : cases) {
        meetHost();
        open(index);
        play(1);
        for (const Wish& wish : spins) {
            const ForcedSpin spin = findSpin(wish);
            machine->spinWithTest(&spin);
            waitForButtons(600);
        }
        player().tap("InfoButton");
        const std::vector<std::string> all = engine::takePlayedSounds();
        for (const std::string& name : heard) EXPECT_THAT(all, testing::Contains(prefixOf(index) + name));
    }
}

TEST_F(OtherHostsTest, onlyFreeSpinsThatBringMoreOfThemSoundSo) {
    document["gen2SlotMachines"][std::to_string(thirdParty)]["machineData"]["soundFiles"] = {
        {"extraSpin", "more.mp3"}};
    Json& sheet = document["slotMachines"]["m.SlotMachine155"]["gen2data"]["gen2pars"];
    for (Json& strip : sheet["reels_free"])
        for (std::size_t place = 0; place < strip.size(); place += 12) strip[place] = "B1";
    const std::string more = prefixOf(thirdParty) + "more";
    host.files[more] = {wavFile(), "audio"};
    meetHost();
    FreeSpinSeries{.remaining = 60}.store(thirdParty);
    open(thirdParty);
    player().waitFor("the first one", [this] { return machine->runningSpin() != nullptr; });
    int almost = 0, extra = 0;
    while (const auto spin = machine->runningSpin()) {
        const bool bringsMore = spin->freeSpinsAwarded() > 0;
        engine::takePlayedSounds();
        const auto isOver = [&] {
            if (spin->isCredited) machine->onReelsTapped();
            return machine->runningSpin() != spin;
        };
        player().waitFor("the next one", isOver, 120);
        EXPECT_EQ(std::ranges::count(engine::takePlayedSounds(), more), bringsMore);
        extra += bringsMore;
        almost += !bringsMore && spin->result.scatters.reelCount() == 2;
        if (almost > 0 && extra > 0) return;
    }
    FAIL() << "too few of them: " << almost << " " << extra;
}

TEST_F(OtherHostsTest, aMachineWithoutAPieceOfOursPlaysItsOwnMusic) {
    document["slotMachines"]["m.SlotMachine33"].erase("music");
    for (const char* key : {"qoe_music", "qoe_qoe_music"}) host.files[key] = {wavFile(), "audio"};
    meetHost();
    open(egypt);
    player().waitFor("its music", [] { return engine::music().isPlaying(); });
    player().frames(60);
    EXPECT_EQ(engine::takePlayedSounds(), std::vector<std::string>{"qoe_qoe_music"});
}

}  // namespace

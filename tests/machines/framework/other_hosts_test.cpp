// Machines with the data of another host: our own content has none of these cases.
#include "base/files.h"
#include "engine/storage.h"
#include "machines/drivers/machine_fixture.h"

namespace {

class OtherHostsTest : public MachineTest {
protected:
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

}  // namespace

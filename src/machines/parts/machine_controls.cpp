#include "machines/parts/machine_controls.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "machines/parts/game_handler.h"
#include "machines/parts/machine_air.h"
#include "ui/mega_pj_display.h"

namespace {

constexpr float topBarHeight = 78;
constexpr float overhang = 46;  // of signs over the frame's edges

class FitsStage : public Component {
public:
    explicit FitsStage(float beside) : beside_(beside) {}

protected:
    void created() override { fit(); }
    void lateUpdate(double) override { fit(); }

private:
    void fit() {
        const Vec2 room = node().parent()->size(), frame = node().size();
        const float scale = std::min({1.f, room.x / (frame.x + beside_), room.y / (frame.y + overhang)});
        node().setScale(scale);
        node().setAnchoredPosition({-beside_ * scale / 2, -10});
    }
    float beside_;  // taken by what stands at the frame's right side
};

// Hangs from the bar, where the reels' frame leaves room.
MegaPJDisplay& addJackpotBadge(Node& bar, SpinFlow& machine) {
    MegaPJDisplay& badge = MegaPJDisplay::showMegaPJDisplay(bar);
    badge.node().setPlace(fixed(badge.node().size(), {-10, 14}, {1, 0}, {1, 1}));
    badge.node().setScale(.85f);
    badge.updateProgressiveJackpotLevel(NO_JACKPOT);  // until the machine has chosen its bet
    GameHandler::OnChangeIncreaseOrDecreaseBet().subscribe(
        badge, [&badge](int tier) { badge.updateProgressiveJackpotLevel(static_cast<JackpotLevel>(tier)); });
    MegaPJDisplay::jackpotButtonClick().subscribe(machine, [&machine] { machine.OpenChooseBetDialog(); });
    return badge;
}

}  // namespace

Node& addReelStage(Node& root, MachineControls& screen, const Json& parameters) {
    screen.cell = {readFloat(parameters, "cellWidth"), readFloat(parameters, "cellHeight")};
    screen.reelGap = readFloat(parameters, "reelGap");
    const float margin = readFloat(parameters, "frameMargin");
    const Vec2 size{
        readFloat(parameters, "reels") * (screen.cell.x + screen.reelGap) - screen.reelGap + 2 * margin,
        readFloat(parameters, "rows") * screen.cell.y + 2 * margin};
    Node& air = Node::create("Air", &root, filling());
    Node& stage = Node::create("Stage", &root, filling(0, machineBarHeight, 0, topBarHeight));
    Node& frame = Node::create("ReelFrame", &stage, fixed(size, {0, -10}));
    add<FitsStage>(frame, readFloat(parameters, "besideFrame", 0));
    screen.frame = add<Image>(frame);
    addAir(air, readText(parameters, "air", ""), frame);
    screen.reels = add<ReelWindow>(Node::create("Reels", &frame, fixed(size)));
    return stage;
}

Node& addBars(Node& root, SpinFlow& machine, MachineControls& screen) {
    screen.topHud = buildTopBar(root, {.onMachine = true, .back = [driver = Weak(machine)] {
                                           if (driver) driver->OnBackButtonPressed();
                                       }});
    screen.back = get<Button>(*root.findBelow("BackButton"));
    if (machine.playsForJackpots()) screen.jackpot = addJackpotBadge(screen.topHud->node(), machine);
    Node& bar = addMachineBar(root);
    screen.maxBet = addMaxBetButton(bar);
    screen.spin = addSpinButton(bar);
    return bar;
}

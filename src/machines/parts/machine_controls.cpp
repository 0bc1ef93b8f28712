#include "machines/parts/machine_controls.h"

#include <algorithm>

#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/game_machines.h"
#include "machines/parts/machine_air.h"
#include "machines/parts/machine_figures.h"
#include "ui/mega_pj_display.h"

namespace {

constexpr float topBarHeight = 78;
constexpr float overhang = 46;  // of signs over the frame's edges

class FitsStage : public Component {
public:
    explicit FitsStage(float beside) : beside_(beside) {}
    Vec2 place{0, -10};

protected:
    void created() override { fit(); }
    void lateUpdate(double) override { fit(); }

private:
    void fit() {
        const Vec2 room = node().parent()->size(), frame = node().size();
        const float scale = std::min({1.f, room.x / (frame.x + beside_), room.y / (frame.y + overhang)});
        node().setScale(scale);
        node().setAnchoredPosition(place - Vec2{beside_ * scale / 2, 0});
    }
    float beside_;  // taken by what stands at the frame's right side
};

// Between two buttons of its bar; where they leave too little room it hangs from the bar.
class FitsBetween : public Component {
public:
    FitsBetween(Weak<Button> left, Weak<Button> right) : left_(left), right_(right) {}

protected:
    void started() override { fit(); }
    void lateUpdate(double) override { fit(); }

private:
    void fit() {
        constexpr float smallest = .66f, largest = .85f, margins = 22;
        const Node& bar = *node().parent();
        if (bar.size().x == fitsTo_) return;
        fitsTo_ = bar.size().x;
        const Vec2 size = node().size();
        const float from = middleOf(left_->node(), bar).x + left_->node().size().x / 2,
                    to = middleOf(right_->node(), bar).x - right_->node().size().x / 2;
        const float inBar = std::min(largest, (to - from - margins) / size.x);
        const bool hasRoom = inBar >= smallest;
        node().setPlace(hasRoom ? fixed(size, {(from + to) / 2, 6}) : fixed(size, {-10, 14}, {1, 0}, {1, 1}));
        node().setScale(hasRoom ? inBar : largest);
    }
    Weak<Button> left_, right_;
    float fitsTo_ = 0;  // width of the bar
};

MegaPJDisplay& addJackpotBadge(const MachineControls& screen, SpinFlow& machine) {
    MegaPJDisplay& badge = MegaPJDisplay::showMegaPJDisplay(screen.topHud->node());
    add<FitsBetween>(badge.node(), screen.topHud->buyButton, screen.back);
    badge.updateProgressiveJackpotLevel(NO_JACKPOT);  // until the machine has chosen its bet
    GameHandler::OnChangeIncreaseOrDecreaseBet().subscribe(
        badge, [&badge](int tier) { badge.updateProgressiveJackpotLevel(static_cast<JackpotLevel>(tier)); });
    MegaPJDisplay::jackpotButtonClick().subscribe(machine, [&machine] { machine.OpenChooseBetDialog(); });
    const auto follow = [&badge, &machine] { badge.tooltipType = machine.jackpotAnswer(); };
    GameHandler::OnRefresh().subscribe(badge, follow);  // the player's level may have risen
    follow();
    return badge;
}

}  // namespace

Node& addReelStage(Node& root, MachineControls& screen, const Json& parameters) {
    screen.cell = {readFloat(parameters, "cellWidth"), readFloat(parameters, "cellHeight")};
    screen.reelGap = readFloat(parameters, "reelGap");
    screen.moves = readSymbolMoves(parameters);
    const float margin = readFloat(parameters, "frameMargin");
    const Vec2 size{
        readFloat(parameters, "reels") * (screen.cell.x + screen.reelGap) - screen.reelGap + 2 * margin,
        readFloat(parameters, "rows") * screen.cell.y + 2 * margin};
    Node& air = Node::create("Air", &root, filling());
    Node& stage = Node::create("Stage", &root, filling(0, machineBarHeight, 0, topBarHeight));
    Node& frame = Node::create("ReelFrame", &stage, fixed(size));
    screen.besideFrame = readFloat(parameters, "besideFrame", 0);
    add<FitsStage>(frame, screen.besideFrame);
    screen.frame = add<Image>(frame);
    addAir(air, readText(parameters, "air", ""), frame);
    screen.reels = add<ReelWindow>(Node::create("Reels", &frame, fixed(size)));
    return stage;
}

Box placeOfReels(const MachineControls& screen) {
    const Node& frame = screen.frame->node();
    const Vec2 size = frame.size() * frame.scale().x;
    const Vec2 middle = frame.parent()->anchoredPosition() + frame.anchoredPosition();
    return {middle - size / 2, size + Vec2{screen.besideFrame * frame.scale().x, 0}};
}

void addFigures(Node& scenery, const MachineControls& screen) {
    add<MachineFigures>(scenery, [&scenery, &screen] {
        Box taken = placeOfReels(screen);
        if (const Node* arrow = screen.tokens.get()) {
            constexpr float bouncing = 1.2f;  // times as wide
            const float width = arrow->size().x * arrow->scale().x * bouncing;
            taken.size.x = std::max(taken.size.x, middleOf(*arrow, scenery).x + width / 2 - taken.corner.x);
        }
        return taken;
    });
}

Vec2& framePlace(const MachineControls& screen) { return get<FitsStage>(screen.frame->node())->place; }

Image& addTitle(Node& frame) {
    return add<Image>(Node::create("MachineTitle", &frame, fixed({540, 104}, {0, -2}, {.5f, 1})));
}

void showTitle(Image& title, const MachineVisit& visit) {
    title.setSprite(visit.picture(ArtRole::title));
    if (title.sprite()) return;
    Node& plate = addPicture(title.node(), "MachinePlate", "well_square", fixed({430, 62})).node();
    addText(plate, "MachineName", GameMachines::instance().nameForSlotMachine(visit.slotMachineIndex),
            filling(20, 6, 20, 6), {.font = "title", .size = 40, .fits = true});
}

Node& addBars(Node& root, SpinFlow& machine, MachineControls& screen) {
    screen.topHud = buildTopBar(root, {.onMachine = true, .back = [driver = Weak(machine)] {
                                           if (driver) driver->OnBackButtonPressed();
                                       }});
    screen.back = get<Button>(*root.findBelow("BackButton"));
    if (machine.hasJackpotBadge()) screen.jackpot = addJackpotBadge(screen, machine);
    Node& bar = addMachineBar(root);
    screen.maxBet = addMaxBetButton(bar);
    screen.spin = addSpinButton(bar);
    return bar;
}

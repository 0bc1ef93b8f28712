// What moves parts of a registry machine's screen: the row of a template's machine, and the packaged
// corrections.
#include <algorithm>

#include "machines/data/machine_data_config.h"
#include "machines/parts/machine_controls.h"
#include "machines/parts/registry_screen.h"

namespace {

enum class Axis { x, y };

// `adds`: to where the part stands, else in place of it.
void correct(Vec2& place, const char* id, Axis axis, int machine, bool adds = false) {
    const auto value = MachineDataConfig::pInstance().GetCorrectionData(machine, id);
    float& coordinate = axis == Axis::x ? place.x : place.y;
    if (value) coordinate = adds ? coordinate + *value : *value;
}

}  // namespace

// A wider gap widens the frame.
void RegistryScreen::placeFrame() {
    const int machine = visit.slotMachineIndex;
    const float gap = std::max(0.f, screen.reelGap + data().addedReelGap());
    Node& frame = screen.frame->node();
    frame.setSize(frame.size() +
                  Vec2{(gap - screen.reelGap) * static_cast<float>(data().reelCount() - 1), 0});
    screen.reelGap = gap;
    Vec2& place = framePlace(screen);
    place = place + data().reelsMovedBy();
    correct(place, "BaseSlotMachineX", Axis::x, machine);
    correct(place, "BaseSlotMachineY", Axis::y, machine);
}

void RegistryScreen::correctPlaces() {
    const auto& counter = *screen.freeSpinsRemaining;
    if (MachineDataConfig::pInstance().GetFreeSpinCorrectionData(visit.slotMachineIndex))
        counter.panelDigitsContainer->setAnchoredPosition({});
    const struct {
        Node& node;
        const char* id;
        Axis axis;
        bool adds = false;
    } rows[] = {{screen.title->node(), "titleYPosition", Axis::y},
                {screen.reels->node(), "ClippingContainerX", Axis::x},
                {screen.reels->node(), "ClippingContainerY", Axis::y},
                {screen.reels->node(), "BaseReelY", Axis::y, true},
                {screen.overlay->node(), "overlayImageX", Axis::x},
                {screen.overlay->node(), "overlayImageY", Axis::y},
                {counter.node(), "freeSpinCountBgY", Axis::y},
                {*counter.panelDigitsContainer, "freeSpinsCountXPosition", Axis::x},
                {*counter.panelDigitsContainer, "freeSpinsCountYPosition", Axis::y},
                {*screen.freeSpinsWonAmount->panelDigitsContainer, "wonTextY", Axis::y},
                {screen.payTables->btnLeftPaytables->node(), "PrevPageButtonOffset", Axis::x, true},
                {screen.payTables->btnRightPaytables->node(), "NextPageButtonOffset", Axis::x, true}};
    for (const auto& [node, id, axis, adds] : rows) {
        Vec2 place = node.anchoredPosition();
        correct(place, id, axis, visit.slotMachineIndex, adds);
        node.setAnchoredPosition(place);
    }
    freeSpinDigits_ = screen.freeSpins->panelDigitsContainer->anchoredPosition();
}

// One dialog tells of the first free spins and of further ones.
void RegistryScreen::placeFreeSpinDigits(bool areFirst) {
    Vec2 place = freeSpinDigits_;
    correct(place, areFirst ? "FreeSpinLargeLabelY" : "FreeSpinLargeLabelSecondY", Axis::y,
            visit.slotMachineIndex);
    screen.freeSpins->panelDigitsContainer->setAnchoredPosition(place);
}

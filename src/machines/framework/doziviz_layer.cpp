#include "machines/framework/doziviz_layer.h"

#include <set>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/tween.h"

namespace {

std::string timesText(int multiplier) { return "x" + std::to_string(multiplier); }

std::set<int> multipliersOf(const SpinSheet& sheet) {
    const std::vector<int>& drawn = std::get<DozivizSheet>(sheet.game).multipliers;
    return {drawn.begin(), drawn.end()};
}

}  // namespace

bool RevizarGameLayer::fillsReels() const {
    return account.series().reelSetName == reelSetName(ReelSet::Zeus);
}

// ---- The choice

void RevizarGameLayer::offerFreeSpins(FreeSpinsChoiceDialog& dialog) const {
    const auto sheet = data().spinSheet();
    const std::set<int> multipliers = multipliersOf(*sheet);
    const auto card = [&](const char* button, ReelSet kind, std::string feature) {
        const int spins = chosenFreeSpins(std::get<DozivizSheet>(sheet->game), kind);
        return FreeSpinsChoiceDialog::Card{
            .button = button,
            .picture = visit.picture(ArtRole::freeSpinsChoice, kind == ReelSet::Zeus),
            .promise = std::to_string(spins) + " FREE SPINS",
            .feature = std::move(feature)};
    };
    dialog.offer("CHOOSE YOUR FREE SPINS",
                 {card("multipliersButton", ReelSet::Hades,
                       "Every win counts " + timesText(*multipliers.begin()) + " to " +
                           timesText(*multipliers.rbegin())),
                  card("expandingWildsButton", ReelSet::Zeus, "A WILD fills its whole reel")});
}

void RevizarGameLayer::takeCard(std::size_t card) {
    const ReelSet kind = card == 0 ? ReelSet::Hades : ReelSet::Zeus;
    account.chooseFreeSpins(kind, chosenFreeSpins(std::get<DozivizSheet>(data().spinSheet()->game), kind));
}

// ---- How its free spins look

void RevizarGameLayer::showFreeSpinsScenery() {
    if (!fillsReels()) showFreeSpinsMultipliers();
    BaseGameLayer::showFreeSpinsScenery();
}

void RevizarGameLayer::hideFreeSpins() {
    destroy(multipliers_);
    BaseGameLayer::hideFreeSpins();
}

// On the frame's lower edge.
void RevizarGameLayer::showFreeSpinsMultipliers() {
    const std::set<int> multipliers = multipliersOf(*data().spinSheet());
    constexpr float step = 104;
    float x = -step * static_cast<float>(multipliers.size() - 1) / 2;
    destroy(multipliers_);
    badges_.clear();
    multipliers_ = Node::create("Multipliers", &screen.frame->node(), fixed({0, 0}, {0, 6}, {.5f, 0}));
    for (const int multiplier : multipliers) {
        Image& plate =
            addPicture(*multipliers_, timesText(multiplier), "well_square", fixed({96, 50}, {x, 0}));
        addText(plate.node(), "Times", timesText(multiplier), filling(8, 4, 8, 4),
                {.font = "number", .size = 36, .fits = true});
        badges_.push_back({multiplier, plate});
        x += step;
    }
}

// Which of them counts; none while the reels turn.
void RevizarGameLayer::lightBadge(int multiplier) {
    for (const Badge& badge : badges_) {
        if (!badge.plate) continue;
        const bool counts = badge.multiplier == multiplier;
        badge.plate->setSprite(kitSprite(counts ? "card" : "well_square"));
        if (counts) punchScale(badge.plate->node(), {.4f, .4f}, .6, 2);
    }
}

Routine RevizarGameLayer::updateFreeSpinsMultiplier(int multiplier) {
    lightBadge(multiplier);
    if (!(spin().payout > 0)) co_return;
    playSoundEffect("Sounds/symbol_bonus");
    Text& times = addText(*screen.effects, "Multiplier", timesText(multiplier), fixed({500, 260}, {0, -10}),
                          {.font = "number", .size = 210});
    times.node().setScale(.2f);
    tweenScale(times.node(), {1, 1}, {.seconds = .3, .ease = Ease::backOut});
    co_await wait(.75);
    destroy(times.node());
}

// ---- Its spins

Window RevizarGameLayer::landingWindow() const {
    const SpinResult& result = spin().result;
    Window window = result.window;
    if (result.reelSet == ReelSet::Zeus)
        cutWindow(std::get<DozivizSheet>(spin().sheet->game).zeus, result.stops, window.rows, window);
    return window;
}

Routine RevizarGameLayer::turnReels() {
    lightBadge(0);
    co_await BaseGameLayer::turnReels();
    co_await growWilds();
    if (spin().isFree() && spin().result.reelSet == ReelSet::Hades)
        co_await updateFreeSpinsMultiplier(spin().result.multiplier);
}

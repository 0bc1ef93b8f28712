#include "machines/parts/reel_window.h"

#include <algorithm>
#include <random>
#include <set>

#include "core/machine_sounds.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/routine.h"
#include "engine/tween.h"
#include "fx/visual_effect_manager.h"

namespace {

constexpr double startStep = .055;                     // from one reel to the next
constexpr double lightStep = .09;                      // a win's light, from one reel to the next
constexpr double hurrySeconds = .18, hurryStep = .04;  // a reel that is stopped early still rolls out

// In another order on each reel, tall pictures in one piece and from their foot up: so they come in.
std::vector<int> passingOn(int reel, const ReelShape& shape) {
    std::vector<int> order = shape.passing, passing;
    std::ranges::shuffle(order, std::minstd_rand(static_cast<unsigned>(reel) + 1));
    for (const int symbol : order)
        if (shape.cellsBelow(symbol) == 0)
            for (int part = 0; part <= shape.cellsAbove(symbol); ++part) passing.push_back(symbol - part);
    return passing;
}

}  // namespace

void ReelWindow::build(int reels, const ReelShape& shape, float gap) {
    cell_ = shape.cell;
    gap_ = gap;
    rows_ = shape.rows;
    const float width = static_cast<float>(reels) * (cell_.x + gap) - gap;
    node().setSize({width, cell_.y * static_cast<float>(rows_)});
    addBox(node(), "Touch", Colour{0, 0, 0, 0}, filling()).takesTaps = true;
    for (int i = 0; i < reels; ++i) reels_.push_back(buildReel(i, shape));
    overlay_ = Node::create("Held", &node(), filling());
    shape.symbols->loadParts(*this);
}

ReelWindow::Reel ReelWindow::buildReel(int index, ReelShape shape) {
    const float x = static_cast<float>(index) * (cell_.x + gap_);
    Node& place =
        Node::create("Reel " + std::to_string(index), &node(), fixed(cell_, {x, 0}, {0, .5f}, {0, .5f}));
    shape.passing = passingOn(index, shape);
    auto& column = add<ReelColumn>(place);
    column.build(std::move(shape));
    auto& spin = add<ReelSpin>(place);
    spin.landed.subscribe(*this, [this, index] { onLanded(index); });
    return {column, spin};
}

Vec2 ReelWindow::cellCentre(int reel, int row) const {
    const float across = static_cast<float>(reel) - static_cast<float>(reelCount() - 1) / 2;
    const float down = static_cast<float>(row) - static_cast<float>(rows_ - 1) / 2;
    return {across * (cell_.x + gap_), -down * cell_.y};
}

void ReelWindow::spin(const std::vector<std::vector<int>>& results, std::span<const double> landings) {
    for (std::size_t i = 0; i < reels_.size(); ++i)
        reels_[i].spin->run(results[i], landings[i], startStep * static_cast<double>(i));
    stop(rattle_, .1);
    lastStep_ = -1;
    destroy(landing_);
    spinningChanged.raise();
    auto* controller = SoundController::instance();
    if (!controller) return;
    rattle_ = controller->playSound("Sounds/reel_spin", true);
    controller->turnReels(true);
}
// Up the scale of the music, by other steps and with another touch in every spin; the last one is the
// strongest.
void ReelWindow::soundStop() {
    constexpr int steps = 8;
    const auto left = std::ranges::count_if(reels_, [](const Reel& reel) { return !reel.spin->hasLanded(); });
    const int skipped = std::max(0, steps - 2 - lastStep_ - static_cast<int>(left));
    lastStep_ += 1 + static_cast<int>(touch_() % static_cast<unsigned>(std::min(skipped, 2) + 1));
    const float strength = left > 0 ? .65f + .05f * static_cast<float>(touch_() % 6) : 1;
    playSoundEffect("Sounds/" + versionOf("reel_stop", std::min(lastStep_, steps - 1)), strength);
}
void ReelWindow::onLanded(int reel) {
    soundStop();
    reelLanded.raise(reel);
    if (isSpinning()) return;
    stop(std::exchange(rattle_, {}), .1);
    if (auto* controller = SoundController::instance()) controller->turnReels(false);
    spinningChanged.raise();
}
std::vector<Sprite> ReelWindow::picturesOf(const std::vector<std::vector<int>>& columns) const {
    const ReelSymbols& symbols = *reel(0).shape().symbols;
    std::vector<Sprite> pictures;
    for (const std::vector<int>& column : columns)
        for (const int symbol : column)
            for (const Sprite& picture : {symbols[symbol].sharp, symbols[symbol].parts.figure})
                pictures.push_back(picture);
    return pictures;
}
void ReelWindow::prepareLights(const std::vector<std::vector<int>>& columns) {
    std::set<int> landing;
    for (const std::vector<int>& column : columns) landing.insert(column.begin(), column.end());
    double delay = .1;  // while the reels turn
    for (const int symbol : landing)
        after(*this, delay += .03, [this, symbol] { reel(0).shape().symbols->frameOf(symbol); });
}
void ReelWindow::hurry() {
    for (std::size_t i = 0; i < reels_.size(); ++i)
        reels_[i].spin->hurry(hurrySeconds + hurryStep * static_cast<double>(i));
}
bool ReelWindow::isSpinning() const {
    return std::ranges::any_of(reels_, [](const Reel& reel) { return !reel.spin->hasLanded(); });
}
bool ReelWindow::isMoving() const {
    return std::ranges::any_of(reels_, [](const Reel& reel) { return reel.spin->isMoving(); });
}

// From the left to the right.
void ReelWindow::light(const CellSet& cells, bool flash) {
    for (std::size_t i = 0; i < reels_.size(); ++i)
        reels_[i].column->light(cells.reels[i], flash, lightStep * static_cast<double>(i));
    destroy(sparkle_);
    if (!flash) return;
    sparkle_ = Node::create("Sparkle", &node(), filling());
    runLight(cells);
    for (int reel = 0; reel < reelCount(); ++reel) {
        after(*this, lightStep * reel, [this, reel, cells, sparkle = sparkle_] {
            if (sparkle) playOn("symbol_win", *sparkle, reel, cells);
        });
    }
}
void ReelWindow::playOn(const std::string& effect, Node& parent, int reel, const CellSet& cells) {
    for (const int row : cells.rowsOn(reel))
        playEffect(effect, parent).holder().setAnchoredPosition(cellCentre(reel, row));
}
// A spark with its tail runs over a single line, and wakes its symbols.
void ReelWindow::runLight(const CellSet& cells) {
    std::vector<Vec2> way;
    for (int reel = 0; reel < reelCount() && cells.countOn(reel) == 1; ++reel)
        way.push_back(cellCentre(reel, cells.rowsOn(reel).front()));
    if (way.size() < 2 || std::ssize(way) != cells.count()) return;
    const auto last = static_cast<float>(way.size() - 1);
    for (int part = 0; part < 5; ++part) {
        const float size = 110 - 18 * static_cast<float>(part);
        Node& light = addPicture(*sparkle_, "Run", "glow", fixed({size, size}, way.front())).node();
        const auto follow = [&light, way](float at) {
            const auto from = std::min(static_cast<std::size_t>(at), way.size() - 2);
            light.setAnchoredPosition(way[from] +
                                      (way[from + 1] - way[from]) * (at - static_cast<float>(from)));
        };
        tweenValue(
            light, 0, last, follow,
            {.seconds = lightStep * last, .ease = Ease::linear, .delay = .022 * part, .done = [&light] {
                 destroy(light);
             }});
    }
}
void ReelWindow::jump(int reel, const CellSet& cells) {
    for (const int row : cells.rowsOn(reel))
        punchScale(this->reel(reel).symbolAt(row).node(), {.3f, .3f}, 1, 3);
    if (!landing_) landing_ = Node::create("Landing", &node(), filling());
    playOn("scatter_lands", *landing_, reel, cells);
}
void ReelWindow::mark(const CellSet& cells) {
    for (std::size_t i = 0; i < reels_.size(); ++i) reels_[i].column->mark(cells.reels[i]);
}
void ReelWindow::lightsOff() {
    destroy(sparkle_);
    for (const Reel& reel : reels_) reel.column->lightsOff();
}

void ReelWindow::hold(const CellSet& cells, const Sprite& picture) {
    for (int reel = 0; reel < reelCount(); ++reel) {
        for (const int row : cells.rowsOn(reel)) {
            if (heldCells_.has(reel, row)) continue;
            Node& place = Node::create("Held " + std::to_string(reel) + " " + std::to_string(row),
                                       overlay_.get(), fixed(cell_, cellCentre(reel, row)));
            add<Image>(place, picture).keepsAspect = true;
            punchScale(place, {.15f, .15f}, .5, 2);
            held_.push_back({reel, row, place});
            heldCells_.add(reel, row);
        }
    }
}

void ReelWindow::walkHeld(double seconds) {
    CellSet now;
    for (Held& wild : held_) {
        if (--wild.reel < 0) {
            destroy(wild.node);
            continue;
        }
        now.add(wild.reel, wild.row);
        tweenAnchored(*wild.node, cellCentre(wild.reel, wild.row),
                      {.seconds = seconds, .ease = Ease::quadInOut});
    }
    std::erase_if(held_, [](const Held& wild) { return wild.reel < 0; });
    heldCells_ = now;
}

void ReelWindow::release() {
    for (const Held& wild : held_) destroy(wild.node);
    held_.clear();
    heldCells_ = {};
}

#include "machines/parts/machine_figures.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "engine/content.h"
#include "engine/edge_light.h"
#include "machines/data/themes/machine_art.h"

namespace {

constexpr float shadowReach = 130, shadowDepth = 30;  // around a figure
constexpr float margin = 6;                           // to the frame and to the edge of the screen
constexpr float horizon = 178;                        // above the scenery's lower edge
constexpr float smallest = .5f;                       // of the size in which it was drawn

Box grown(const Box& box, Vec2 by) { return {box.corner - by, box.size + by * 2}; }

Box cut(const Box& box, const Box& to) {
    const Vec2 end = box.corner + box.size, last = to.corner + to.size;
    const Vec2 from{std::max(box.corner.x, to.corner.x), std::max(box.corner.y, to.corner.y)};
    return {from, Vec2{std::min(end.x, last.x), std::min(end.y, last.y)} - from};
}

}  // namespace

void MachineFigures::created() {
    scenery_ = *get<Image>(node());
    for (Figure& figure : figures_)
        figure.image = add<Image>(Node::create("Figure", &node(), fixed({}, {}, {0, 0}, {0, 0})), Sprite());
}

void MachineFigures::lateUpdate(double) {
    if (scenery_->sprite().name() != shownFor_) load();
    for (const Figure& figure : figures_) figure.image->colour.alpha = scenery_->colour.alpha;
    const Box reels = reels_();
    const Vec2 screen = node().parent()->size();
    if (reels == placedFor_ && screen == screen_) return;
    placedFor_ = reels;
    screen_ = screen;
    place(figures_[0], -screen.x / 2, reels.corner.x);
    place(figures_[1], reels.corner.x + reels.size.x, screen.x / 2);
}

void MachineFigures::load() {
    shownFor_ = scenery_->sprite().name();
    show({});
    const std::string key = figuresKey(shownFor_);
    if (!content().has(key)) return;
    content().load(key, AssetKind::sprite).then(*this, [this, key](const Asset& asset) {
        if (asset.sprite() && key == figuresKey(shownFor_)) show(*asset.sprite());
    });
}

void MachineFigures::show(const Sprite& picture) {
    const Vec2 all = picture.pixelSize();
    const float pixels = picture.look().density;
    const int width = static_cast<int>(all.x), middle = width / 2;
    for (Figure& figure : figures_) {
        const bool isLeft = &figure == &figures_.front();
        const Box solid =
            picture ? solidPartOf(picture, isLeft ? 0 : middle, isLeft ? middle : width) : Box();
        const Box shown = cut(grown(solid, Vec2{shadowReach, shadowDepth} * pixels), {{}, all});
        figure.solid = {solid.corner / pixels, solid.size / pixels};
        figure.shown = {shown.corner / pixels, shown.size / pixels};
        figure.image->setSprite(solid.size == Vec2{} ? Sprite() : picture.part(shown, picture.name()));
    }
    placedFor_ = {};
}

// Where it was drawn, or as near to that as there is room. What is too wide stands further away, and what
// would be tiny there stays out.
void MachineFigures::place(const Figure& figure, float from, float to) const {
    const Vec2 scenery = node().size();
    const float unit = scenery.x / screenReference.x, width = figure.solid.size.x * unit;
    const float first = from + margin, last = to - margin;
    const float scale = std::min(1.f, (last - first) / width);
    setActive(figure.image->node(), scale >= smallest);
    if (scale < smallest) return;

    const float drawnAt = figure.solid.corner.x * unit - scenery.x / 2;
    const float x = std::max(first, std::min(drawnAt, last - width * scale));
    // Above the bar, whatever the screen cuts off the scenery.
    const float foot = figure.solid.corner.y * scale + horizon * (1 - scale);
    const float y = std::max(foot * unit, foot + (scenery.y - screen_.y) / 2);
    const Vec2 shadow = (figure.solid.corner - figure.shown.corner) * (unit * scale);
    figure.image->node().setAnchoredPosition(Vec2{x + scenery.x / 2, y} - shadow);
    figure.image->node().setSize(figure.shown.size * (unit * scale));
}

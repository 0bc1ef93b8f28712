#include <cmath>
#include <random>

#include "engine/compositor.h"
#include "engine/screen.h"

namespace engine {
namespace {

TEST(Canvas, MatchAndCoverScaleTheReferenceToTheWindow) {
    Screen screen({800, 300});
    Node& match = Screen::addLayer({400, 300});
    Node& cover = Screen::addLayer({400, 300});
    get<Canvas>(cover)->fit = Canvas::Fit::cover;
    EXPECT_FLOAT_EQ(get<Canvas>(match)->scaleFactor(), std::sqrt(2.f));
    EXPECT_FLOAT_EQ(get<Canvas>(cover)->scaleFactor(), 2);
    EXPECT_FLOAT_EQ(match.size().x, 800 / std::sqrt(2.f));
    EXPECT_EQ(cover.size(), (Vec2{400, 150}));
    get<Canvas>(match)->largestStretch = 1.25f;
    EXPECT_EQ(match.size(), (Vec2{640, 240}));
}

TEST(Canvas, DrawsByOrderThenByAgeHoweverItIsMeasured) {
    struct Case {
        Canvas::Layer first, second;
        int firstOrder, secondOrder;
        const char* onTop;
    };
    constexpr auto camera = Canvas::Layer::camera, overlay = Canvas::Layer::overlay;
    const Case cases[] = {{camera, camera, 0, 0, "#0000ff"},
                          {camera, camera, 1, 0, "#ff0000"},
                          {overlay, camera, 0, 0, "#0000ff"},
                          {camera, overlay, 9, 0, "#ff0000"}};
    for (const Case& c : cases) {
        Screen screen;
        Node &first = Screen::addLayer({200, 100}, c.firstOrder),
             &second = Screen::addLayer({200, 100}, c.secondOrder);
        get<Canvas>(first)->layer = c.first;
        get<Canvas>(second)->layer = c.second;
        screen.colourBox("red", {0, 0}, {50, 50}, red, &first);
        screen.colourBox("blue", {0, 0}, {50, 50}, blue, &second);
        screen.frame();
        EXPECT_EQ(screen.at(10, 10), c.onTop);
        EXPECT_EQ(hitTest({10, 10}), nullptr) << "plain images take no taps";
    }
}

TEST(Canvas, ATopNodeWithoutOneLiesOverWhatWasThere) {
    Screen screen;
    Node& high = Screen::addLayer({200, 100}, 7);
    screen.colourBox("red", {0, 0}, {200, 100}, red, &high);
    Node& bare = Node::create("Bare");
    add<Image>(bare).colour = blue;
    screen.frame();
    EXPECT_EQ(screen.at(100, 50), "#0000ff");
}

class RandomPictures {
public:
    RandomPictures() {
        for (int i = 0; i < 4; ++i) addBitmap(i);
        for (int i = 0; i < 30; ++i) addQuad(i);
    }
    void moveOne() {
        Quad& moved = quads_[upTo(30)];
        moved.x += upTo(9) - 4;
        moved.tint.alpha = std::uint8_t(200 + upTo(56));
    }
    void drawOn(Compositor& compositor) const {
        compositor.begin(0x123456);
        for (Quad quad : quads_) {
            const int width = quad.bitmap ? quad.bitmap->width : 50,
                      height = quad.bitmap ? quad.bitmap->height : 50;
            quad.visible = {quad.x, quad.y, quad.x + width, quad.y + height};
            compositor.add(quad);
        }
        compositor.finish();
    }

private:
    int upTo(int n) { return int(chance_() % unsigned(n)); }
    void addBitmap(int i) {
        auto bitmap = std::make_shared<Bitmap>(20 + 37 * i, 90 - 11 * i);
        for (Pixel& pixel : bitmap->pixels)
            pixel = i % 2 ? 0xff102030u * unsigned(i) | 0xff000000 : upTo(3) * 0x40101010u;
        bitmap->classify();
        bitmaps_.push_back(bitmap);
    }
    void addQuad(int i) {
        Quad quad{.x = upTo(250) - 40, .y = upTo(180) - 40};
        if (i % 3 == 0) quad.tint = {10, 20, 30, std::uint8_t(i % 2 ? 255 : 40)};
        if (i % 5) {
            quad.bitmap = bitmaps_[upTo(4)];
            quad.kind = i % 4 ? Quad::Kind::copy : Quad::Kind::warp;
            quad.size = {float(quad.bitmap->width), float(quad.bitmap->height)};
            quad.toSource = {.7f, .3f, -.3f, .7f, float(-quad.x), float(-quad.y)};
        }
        quads_.push_back(quad);
    }

    std::mt19937 chance_{5};
    std::vector<std::shared_ptr<Bitmap>> bitmaps_;
    std::vector<Quad> quads_;
};

// Drawing only what changed must give what drawing everything gives.
TEST(Compositor, FramesLookTheSameWhateverCameBefore) {
    RandomPictures pictures;
    Compositor kept;
    kept.resize(230, 170);
    for (int frame = 0; frame < 40; ++frame) {
        pictures.moveOne();
        Compositor fresh;
        fresh.resize(230, 170);
        pictures.drawOn(kept);
        pictures.drawOn(fresh);
        ASSERT_TRUE(std::equal(kept.pixels(), kept.pixels() + 230 * 170, fresh.pixels()))
            << "frame " << frame;
    }
}

TEST(Compositor, AFrameThatStaysCostsNoDrawing) {
    Compositor compositor;
    compositor.resize(200, 200);
    const auto draw = [&](int x) {
        compositor.begin(0);
        compositor.add({.visible = {x, 10, x + 10, 20}});
        return compositor.finish().size();
    };
    EXPECT_EQ(draw(10), 14u);
    EXPECT_EQ(draw(10), 0u);
    EXPECT_EQ(draw(20), 1u);
}

}  // namespace
}  // namespace engine

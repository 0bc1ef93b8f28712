// How quickly a frame is made: a machine with turning reels and a lobby that scrolls, both next to the same
// pictures drawn with bare SDL calls. The last line is one JSON object; "frameRatio" is our frame's time over
// SDL's, the worse of the two screens; "idleMilliseconds" is what 5,000 objects and 5,000 routines cost a
// frame.
#include <SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <iostream>
#include <map>

#include "base/number_text.h"
#include "engine/display_parts.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/storage.h"
#include "engine/widgets.h"

namespace {

constexpr int warmUpFrames = 30, measuredFrames = 400;

double millisecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double share(std::vector<double> values, double part) {
    std::sort(values.begin(), values.end());
    return values[std::min(values.size() - 1, std::size_t(part * double(values.size())))];
}

// ---- The screens

Image& picture(Node& parent, const Sprite& sprite, const Place& place) {
    return add<Image>(Node::create("picture", &parent, place), sprite);
}
Image& packaged(Node& parent, const char* name, const Place& place) {
    return picture(parent, packagedSprite(std::string("Sprites/") + name), place);
}
Text& label(Node& parent, std::string text, const char* font, int size, const Place& place) {
    return add<Text>(Node::create("label", &parent, place), std::move(text), font, size);
}

Node& newScreen() {
    Node& root = Node::create("Screen");
    add<Canvas>(root).reference = {1366, 768};
    return root;
}

// A number that rises in every frame, as balances and jackpots do.
class Counter : public Component {
public:
    explicit Counter(double value) : value_(value) {}

protected:
    void update(double) override { get<Text>(node())->setText(grouped(value_ += 1234.5, 0)); }

private:
    double value_;
};

void addBars(Node& root) {
    packaged(root, "top_bar", fixed({1366, 76}, {}, {.5f, 1}, {.5f, 1}));
    packaged(root, "bottom_bar", fixed({1366, 112}, {}, {.5f, 0}, {.5f, 0}));
    for (int i = 0; i < 3; ++i) {
        const float x = -400 + 400 * float(i);
        packaged(root, "well", fixed({300, 46}, {x, -34}, {.5f, 1}));
        add<Counter>(label(root, "0", "number", 34, fixed({300, 46}, {x, -34}, {.5f, 1})).node(),
                     1e6 * (i + 1));
        Node& button = packaged(root, "button_green", fixed({220, 80}, {x, 52}, {.5f, 0})).node();
        add<Button>(button);
        label(button, "SPIN", "button", 40, filling());
    }
}

class Reel : public Component {
public:
    float speed = 1900;

protected:
    void update(double seconds) override {
        for (Node* symbol : node().children()) {
            Vec2 at = symbol->anchoredPosition() - Vec2{0, speed * float(seconds)};
            if (at.y < -480) at.y += 800;
            symbol->setAnchoredPosition(at);
        }
    }
};

Sprite readSprite(const std::filesystem::path& path) {
    return Sprite::decode(readFile(path), {.name = path.stem(), .density = 2});
}

void buildMachine(const std::filesystem::path& content) {
    Node& root = newScreen();
    std::vector<Sprite> symbols;
    for (const auto& file : std::filesystem::directory_iterator(content / "m0")) {
        const std::string name = file.path().filename();
        if (name.find("-bg-") != name.npos) picture(root, readSprite(file), filling());
        if (name.ends_with("-001.webp")) symbols.push_back(readSprite(file));
    }
    packaged(root, "panel", fixed({1056, 520}));
    for (int reel = 0; reel < 5; ++reel) {
        Node& window = Node::create("reel", &root, fixed({196, 474}, {-408 + 204 * float(reel), 0}));
        add<Image>(window).colour = Colour::hex(0xf4fbff);
        add<Clip>(window);
        for (int row = 0; row < 5; ++row) {
            const Sprite& symbol = symbols[std::size_t(reel * 5 + row) % symbols.size()];
            picture(window, symbol, fixed({190, 160}, {0, 320 - 160 * float(row)}, {.5f, .5f})).keepsAspect =
                true;
        }
        add<Reel>(window);
    }
    addBars(root);
}

class Drift : public Component {
protected:
    void update(double seconds) override {
        node().setAnchoredPosition(node().anchoredPosition() - Vec2{300 * float(seconds), 0});
    }
};

void buildLobby(const std::filesystem::path& content) {
    Node& root = newScreen();
    packaged(root, "lobby_background", filling());
    std::vector<std::filesystem::path> icons;
    for (const auto& file : std::filesystem::recursive_directory_iterator(content)) {
        if (file.path().string().find("_icon_1-") != std::string::npos) icons.push_back(file.path());
    }
    std::sort(icons.begin(), icons.end());
    Node& rows = Node::create("rows", &root, fixed({1366, 560}));
    for (std::size_t i = 0; i < std::min<std::size_t>(icons.size(), 24); ++i) {
        const Vec2 at{float(i / 2) * 250, i % 2 ? -140.f : 140.f};
        Image& tile = picture(rows, readSprite(icons[i]), fixed({236, 236}, at));
        tile.keepsAspect = true;
        add<Button>(tile.node());
        add<Counter>(label(tile.node(), "0", "number", 24, fixed({236, 30}, {0, -100})).node(),
                     1e5 * double(i));
    }
    add<Drift>(rows);
    addBars(root);
}

// ---- The same with bare SDL calls

class BareSdl {
public:
    BareSdl(int width, int height)
        : surface_(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_ARGB8888)),
          renderer_(SDL_CreateSoftwareRenderer(surface_)) {}
    ~BareSdl() {
        for (const auto& [id, texture] : textures_) SDL_DestroyTexture(texture);
        SDL_DestroyRenderer(renderer_);
        SDL_FreeSurface(surface_);
    }

    // Textures are made before the clock starts: it counts the drawing alone.
    double draw(const std::vector<Quad>& quads) {
        for (const Quad& quad : quads) textureOf(quad);
        return millisecondsOf([&] {
            SDL_SetRenderDrawColor(renderer_, 0, 0, 0, 255);
            SDL_RenderClear(renderer_);
            for (const Quad& quad : quads) drawQuad(quad);
            SDL_RenderFlush(renderer_);
        });
    }

private:
    SDL_Texture* textureOf(const Quad& quad) {
        if (!quad.bitmap) return nullptr;
        SDL_Texture*& texture = textures_[quad.bitmap->id];
        if (texture) return texture;
        const Bitmap& bitmap = *quad.bitmap;
        texture = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC,
                                    bitmap.width, bitmap.height);
        SDL_UpdateTexture(texture, nullptr, bitmap.pixels.data(), bitmap.width * 4);
        const bool solid = bitmap.isSolid(0, 0, bitmap.width, bitmap.height);
        SDL_SetTextureBlendMode(texture, solid ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
        return texture;
    }
    void drawQuad(const Quad& quad) {
        const PixelBox& box = quad.visible;
        const SDL_Rect target{box.left, box.top, box.width(), box.height()};
        if (!quad.bitmap) {
            SDL_SetRenderDrawBlendMode(renderer_,
                                       quad.tint.alpha == 255 ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
            SDL_SetRenderDrawColor(renderer_, quad.tint.red, quad.tint.green, quad.tint.blue,
                                   quad.tint.alpha);
            SDL_RenderFillRect(renderer_, &target);
        } else {
            const SDL_Rect part{box.left - quad.x, box.top - quad.y, box.width(), box.height()};
            SDL_RenderCopy(renderer_, textureOf(quad), quad.kind == Quad::Kind::copy ? &part : nullptr,
                           &target);
        }
    }

    SDL_Surface* surface_;
    SDL_Renderer* renderer_;
    std::map<std::uint64_t, SDL_Texture*> textures_;
};

struct Figures {
    double first, median, slow, bare;  // milliseconds
    double ratio() const { return median / bare; }
};

Figures measure(const std::string& assets, Vec2 window, const std::function<void()>& build) {
    Setup setup;
    setup.dataFolder = std::filesystem::temp_directory_path() / "bench-engine/";
    setup.assetFolder = assets;
    setup.window = window;
    setup.headless = setup.virtualClock = true;
    Engine engine(std::move(setup));
    build();
    const auto frame = [&] { return millisecondsOf([&] { engine.step(1. / 60); }); };
    Figures figures{.first = frame()};
    for (int i = 0; i < warmUpFrames; ++i) frame();
    std::vector<double> ours, bare;
    BareSdl sdl(int(window.x), int(window.y));
    for (int i = 0; i < measuredFrames; ++i) {
        ours.push_back(frame());
        if (i % 8 == 0) bare.push_back(sdl.draw(Display::current().parts().compositor.quads()));
    }
    if (const char* folder = std::getenv("BENCH_PICTURES")) {
        takeScreenshot().savePng(fmt::format("{}/{}-{}.png", folder, window.x, figures.first));
    }
    figures.median = share(ours, .5);
    figures.slow = share(ours, .95);
    figures.bare = share(bare, .5);
    return figures;
}

// ---- Objects and routines

class Bystander : public Component {};

Routine blink(double seconds) {
    for (;;) co_await wait(seconds);
}

// What they add to a frame in which little happens.
double idleMilliseconds(const std::string& assets) {
    constexpr int objects = 5000, frames = 3000;
    Setup setup;
    setup.dataFolder = std::filesystem::temp_directory_path() / "bench-engine/";
    setup.assetFolder = assets;
    setup.headless = setup.virtualClock = true;
    Engine engine(std::move(setup));
    Node& top = Node::create("top");
    for (int i = 0; i < objects; ++i) {
        Component& host = add<Bystander>(Node::create("object", &top));
        start(host, blink(0.5 + 0.01 * (i % 100)));
    }
    engine.step(1. / 60);
    const double all = millisecondsOf([&] {
        for (int i = 0; i < frames; ++i) engine.step(1. / 60);
    });
    return all / frames;
}

}  // namespace

int main(int, char** arguments) {
    const auto content = std::filesystem::absolute(arguments[0]).parent_path() / "content";
    double worst = 0;
    for (const Vec2 window : {Vec2{1024, 768}, Vec2{1366, 768}}) {
        for (const bool isMachine : {true, false}) {
            const auto build = [&] { (isMachine ? buildMachine : buildLobby)(content / "host/content"); };
            const Figures f = measure(content / "packaged/", window, build);
            const std::string name = fmt::format("{}{}", isMachine ? "machine" : "lobby", window.x);
            std::cout << fmt::format(
                "{}: first frame {:.1f} ms, then {:.2f} ms, 95 of 100 below {:.2f} ms; bare SDL {:.2f} ms\n",
                name, f.first, f.median, f.slow, f.bare);
            worst = std::max(worst, f.ratio());
        }
    }
    std::cout << fmt::format("{{\"frameRatio\":{:.3f},\"idleMilliseconds\":{:.3f}}}\n", worst,
                             idleMilliseconds(content / "packaged/"));
}

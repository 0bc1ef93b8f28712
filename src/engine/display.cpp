#include "engine/display.h"

#include <SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/display_parts.h"
#include "engine/draw_tree.h"
#include "engine/picture.h"

namespace engine {

namespace {

Display* theDisplay = nullptr;

void openWindow(Display::Parts& parts, const Setup& setup) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        throw std::runtime_error(fmt::format("no window: {}", SDL_GetError()));
    }
    // The frame is made by the processor: handing it to X itself is quicker than through a drawn texture.
    const char* name = SDL_GetCurrentVideoDriver();
    const std::string_view driver = name ? name : "";
    // SDL's last resort when the display doesn't answer: the game would run, and nobody see it.
    if (driver == "offscreen" && !SDL_getenv("SDL_VIDEODRIVER")) {
        throw std::runtime_error("no window: the display cannot be reached");
    }
    if (driver == "x11") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_Rect room{0, 0, int(setup.window.x), int(setup.window.y)};
    SDL_GetDisplayUsableBounds(0, &room);
    const int width = std::min(int(setup.window.x), room.w), height = std::min(int(setup.window.y), room.h);
    parts.window = SDL_CreateWindow(setup.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                    width, height, SDL_WINDOW_RESIZABLE);
    if (!parts.window) throw std::runtime_error(fmt::format("no window: {}", SDL_GetError()));
    SDL_SetWindowMinimumSize(parts.window, 512, 384);
    SDL_StopTextInput();
    parts.compositor.resize(width, height);
}

// Neighbours become one: each rectangle is a request of its own to the window system.
std::vector<SDL_Rect> joined(const std::vector<PixelBox>& boxes) {
    std::vector<SDL_Rect> rows, areas;
    for (const PixelBox& box : boxes) {
        if (!rows.empty() && rows.back().y == box.top && rows.back().x + rows.back().w == box.left) {
            rows.back().w += box.width();
        } else {
            rows.push_back({box.left, box.top, box.width(), box.height()});
        }
    }
    for (const SDL_Rect& row : rows) {
        const auto above = std::find_if(areas.begin(), areas.end(), [&](const SDL_Rect& area) {
            return area.x == row.x && area.w == row.w && area.y + area.h == row.y;
        });
        above == areas.end() ? areas.push_back(row) : void(above->h += row.h);
    }
    return areas;
}

void copyArea(const Compositor& compositor, SDL_Surface& surface, const SDL_Rect& area) {
    const int width = compositor.width(), size = surface.format->BytesPerPixel;
    const Pixel* from = compositor.pixels() + std::size_t(area.y) * width + area.x;
    char* to =
        static_cast<char*>(surface.pixels) + std::size_t(area.y) * surface.pitch + std::size_t(area.x) * size;
    const bool isAlike = size == 4 && surface.format->Rmask == 0xff0000 && surface.format->Bmask == 0xff;
    if (!isAlike) {
        SDL_ConvertPixels(area.w, area.h, SDL_PIXELFORMAT_ARGB8888, from, width * int(sizeof(Pixel)),
                          surface.format->format, to, surface.pitch);
        return;
    }
    for (int y = 0; y < area.h; ++y, from += width, to += surface.pitch) {
        std::memcpy(to, from, std::size_t(area.w) * sizeof(Pixel));
    }
}

// Only what changed goes to the window.
void show(Display::Parts& parts, SDL_Surface& surface, const std::vector<PixelBox>& changed) {
    const std::vector<SDL_Rect> areas = joined(changed);
    for (const SDL_Rect& area : areas) copyArea(parts.compositor, surface, area);
    if (!areas.empty()) SDL_UpdateWindowSurfaceRects(parts.window, areas.data(), int(areas.size()));
}

}  // namespace

Display::Display(const Setup& setup) : parts_(std::make_unique<Parts>()) {
    if (setup.headless) {
        parts_->compositor.resize(std::max(1, int(setup.window.x)), std::max(1, int(setup.window.y)));
    } else {
        openWindow(*parts_, setup);
    }
    theDisplay = this;
}

Display::~Display() {
    theDisplay = nullptr;
    if (!parts_->window) return;
    SDL_DestroyWindow(parts_->window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Display& Display::current() {
    if (!theDisplay) throw std::logic_error("there is no display: make an Engine first");
    return *theDisplay;
}

void Display::draw() {
    Compositor& compositor = parts_->compositor;
    SDL_Surface* surface = parts_->window ? SDL_GetWindowSurface(parts_->window) : nullptr;
    const bool isOtherSize =
        surface && (surface->w != compositor.width() || surface->h != compositor.height());
    if (isOtherSize) {
        compositor.resize(surface->w, surface->h);
        placesChanged();
    }
    Picture::countFrame();
    compositor.begin(0);
    drawTree(compositor);
    if (isOtherSize) Picture::forgetOtherSizes();
    const std::vector<PixelBox>& changed = compositor.finish();
    if (!surface) return;
    const bool all = std::exchange(parts_->isUncovered, false);
    show(*parts_, *surface, all ? std::vector{compositor.screen()} : changed);
}

Vec2 screenSize() {
    const Compositor& compositor = Display::current().parts().compositor;
    return {float(compositor.width()), float(compositor.height())};
}

}  // namespace engine

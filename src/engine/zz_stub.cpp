// Stands in until the display is there; goes with it. All weak, so that the real ones win.
#include <stdexcept>

#include "engine/display.h"
#include "engine/widgets.h"

#define ABSENT __attribute__((weak))

namespace engine {

ABSENT Display& Display::current() { throw std::logic_error("no display yet"); }
ABSENT void Display::press(Vec2) {}
ABSENT void Display::move(Vec2) {}
ABSENT void Display::release(Vec2) {}
ABSENT void Display::wheel(Vec2, float) {}
ABSENT void Display::pressBackKey() {}
ABSENT Node* hitTest(Vec2) { return nullptr; }
ABSENT Screenshot takeScreenshot() { return {}; }
ABSENT void Screenshot::savePng(const std::string&) const {}
void Text::draw(Painter&) {}

}  // namespace engine

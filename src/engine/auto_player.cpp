#include <fmt/format.h>

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/display_parts.h"
#include "engine/parts.h"
#include "engine/stage.h"
#include "engine/widgets.h"

namespace engine {

namespace {

bool isWithin(const Node& node, const Node& ancestor) {
    const Node* at = &node;
    while (at && at != &ancestor) at = at->parent();
    return at != nullptr;
}

const Node* handlerOf(const Node& node) {
    const Node* at = &node;
    while (at && !get<PointerHandler>(*at)) at = at->parent();
    return at;
}

// What a tap in the middle of the node would press is the node, something in it, or the widget around it.
bool isReachable(const Node& node) {
    const Node* hit = hitTest(screenCentre(node));
    if (!hit) return false;
    const Node* handler = handlerOf(node);
    return isWithin(*hit, node) || (handler && handler == handlerOf(*hit));
}

bool matches(const Node& node, std::string_view path) {
    const std::size_t slash = path.rfind('/');
    if (node.name() != path.substr(slash == path.npos ? 0 : slash + 1)) return false;
    if (slash == path.npos) return true;
    for (const Node* above = node.parent(); above; above = above->parent()) {
        if (matches(*above, path.substr(0, slash))) return true;
    }
    return false;
}

bool shows(const Node& node, std::string_view text) {
    const auto* label = get<Text>(node);
    return label && label->isEnabled() && label->text() == text;
}

// Of several the one that can be tapped, else the one drawn last.
struct Search {
    std::string_view wanted;
    bool byText = false;
    Node* found = nullptr;
    bool isTappable = false;

    void below(Node& node) {
        if (!node.isActive()) return;
        if (byText ? shows(node, wanted) : matches(node, wanted)) take(node);
        for (Node* child : node.children()) below(*child);
    }
    void take(Node& node) {
        const bool tappable = isReachable(node);
        if (found && isTappable && !tappable) return;
        found = &node;
        isTappable = tappable;
    }
};

void addButtons(Node& node, std::vector<Node*>& found) {
    if (!node.isActive()) return;
    const auto* button = get<Button>(node);
    if (button && button->isInteractable() && isReachable(node)) found.push_back(&node);
    for (Node* child : node.children()) addButtons(*child, found);
}

struct SmallTexts {
    float limit;
    std::vector<std::string> found;

    void below(const Node& node) {
        const auto* fader = get<GroupFader>(node);
        if (!node.isActive() || (fader && fader->alpha <= 0)) return;
        if (const auto* text = get<Text>(node); text && text->isEnabled() && text->renderAlpha > 0)
            take(*text);
        for (const Node* child : node.children()) below(*child);
    }
    void take(const Text& text) {
        const float pixels = text.drawnSize() * lengthsOf(toScreen(text.node())).y;
        const bool isInSight =
            !text.text().empty() && Box{{}, screenSize()}.contains(screenCentre(text.node()));
        if (isInSight && pixels > 0 && pixels < limit)
            found.push_back(fmt::format("\"{}\" ({:.1f})", text.text(), pixels));
    }
};

[[noreturn]] void fail(const std::string& text) { throw std::runtime_error(text); }

}  // namespace

Vec2 screenCentre(const Node& node) {
    const Vec2 middle = (Vec2{.5f, .5f} - node.place().pivot) * node.size();
    return toScreen(node)(middle);
}

// ---- Frames

void AutoPlayer::frames(int count) {
    Engine& engine = Engine::current();
    for (int i = 0; i < count; ++i) {
        if (!engine.parts().setup.virtualClock) {
            std::this_thread::sleep_for(std::chrono::duration<double>(frameSeconds));
        }
        engine.step(frameSeconds);
        engine.parts().outside->beforeReplies(0);
        if (eachFrame) eachFrame();
    }
}

void AutoPlayer::play(double seconds) {
    for (double left = seconds; left > frameSeconds / 2; left -= frameSeconds) frames();
}

void AutoPlayer::waitFor(const std::string& what, const std::function<bool()>& condition,
                         double timeoutSeconds) {
    for (double passed = 0; !condition(); passed += frameSeconds) {
        if (passed > timeoutSeconds) fail("waited in vain for " + what);
        frames();
    }
}

// ---- Finding

Node* AutoPlayer::find(const std::string& nameOrText) const {
    for (const bool byText : {false, true}) {
        Search search{nameOrText, byText};
        for (const auto& top : topNodes()) search.below(*top);
        if (search.found) return search.found;
    }
    return nullptr;
}

Node& AutoPlayer::waitForNode(const std::string& nameOrText, double timeoutSeconds) {
    waitFor("\"" + nameOrText + "\"", [&] { return find(nameOrText) != nullptr; }, timeoutSeconds);
    return *find(nameOrText);
}

bool AutoPlayer::canTap(const std::string& nameOrText) const {
    const Node* node = find(nameOrText);
    const Widget* widget = node ? get<Widget>(*node) : nullptr;
    return node && (!widget || widget->isInteractable()) && isReachable(*node);
}

std::vector<Node*> AutoPlayer::buttons() const {
    std::vector<Node*> found;
    for (const auto& top : topNodes()) addButtons(*top, found);
    return found;
}

std::vector<std::string> AutoPlayer::textsBelow(float pixels) const {
    SmallTexts small{pixels, {}};
    for (const auto& top : topNodes()) small.below(*top);
    return small.found;
}

// ---- Taps

void AutoPlayer::tap(const std::string& nameOrText) {
    Node* node = find(nameOrText);
    if (!node) fail("nothing to tap is called \"" + nameOrText + "\"");
    tap(*node);
}

void AutoPlayer::tap(Node& node) {
    if (!isReachable(node)) {
        const Node* hit = hitTest(screenCentre(node));
        fail("\"" + node.name() + "\" cannot be tapped: " +
             (hit ? "\"" + hit->name() + "\" covers it" : "nothing there takes taps"));
    }
    tapAt(screenCentre(node));
}

void AutoPlayer::tapAt(Vec2 screen) {
    press(screen);
    release(screen);
}

void AutoPlayer::hold(Node& node, double seconds) {
    const Vec2 screen = screenCentre(node);
    press(screen);
    play(seconds);
    release(screen);
}

void AutoPlayer::drag(Vec2 fromScreen, Vec2 toScreen, double seconds) {
    press(fromScreen);
    const int steps = std::max(1, static_cast<int>(seconds / frameSeconds));
    for (int step = 1; step <= steps; ++step) {
        Display::current().move(fromScreen + (toScreen - fromScreen) * (static_cast<float>(step) / steps));
        frames();
    }
    release(toScreen);
}

void AutoPlayer::press(Vec2 screen) {
    Display::current().press(screen);
    frames();
}
void AutoPlayer::release(Vec2 screen) {
    Display::current().release(screen);
    frames();
}
void AutoPlayer::wheel(Vec2 screen, float steps) {
    Display::current().wheel(screen, steps);
    frames();
}
void AutoPlayer::backKey() {
    Display::current().pressBackKey();
    frames();
}

void AutoPlayer::pauseApp() { Engine::current().parts().pause(); }
void AutoPlayer::resumeApp() { Engine::current().parts().resume(); }

void AutoPlayer::resizeWindow(Vec2 pixels) {
    Display::current().parts().compositor.resize(int(pixels.x), int(pixels.y));
    placesChanged();
}

void AutoPlayer::savePicture(const std::string& path) { takeScreenshot().savePng(path); }

}  // namespace engine

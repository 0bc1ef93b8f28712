#pragma once
// The pieces that all screens are built from: pictures, texts and buttons of the game's own kit. Each makes
// one child of `parent` and answers its component.
#include <functional>
#include <string>
#include <string_view>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

Sprite kitSprite(std::string_view name);  // "panel" = "Sprites/panel"

// A packaged picture ("panel" = "Sprites/panel"); without a size in `place` of its own give `nativePlace`.
Image& addPicture(Node& parent, std::string name, std::string_view sprite, const Place& place);
// A picture at its native size.
Image& addPictureAt(Node& parent, std::string name, std::string_view sprite, Vec2 position,
                    Vec2 anchor = {.5f, .5f}, Vec2 pivot = {.5f, .5f});
Image& addBox(Node& parent, std::string name, Colour colour, const Place& place);

struct Lettering {
    std::string_view font = "text";  // title, button, number, text, plain, dark
    int size = 24;
    Align align = Align::centre;
    Colour colour{};
    bool fits = false;  // shrinks to fit its place: to half its size, but to no illegible one
    bool wraps = false;
};
Text& addText(Node& parent, std::string name, std::string text, const Place& place,
              const Lettering& lettering = {});

// A button of the kit in one colour: "green", "red", "blue", "violet"; its caption is a child called
// "Caption".
Button& addButton(Node& parent, std::string name, std::string_view colour, std::string caption,
                  const Place& place, int captionSize = 0);
// A button that is one picture ("close", "round_red" with an icon on it ...).
Button& addPictureButton(Node& parent, std::string name, std::string_view sprite, const Place& place,
                         std::string_view icon = {});
Button& addCloseButton(Node& panel);              // on its upper right corner
Node& addRibbon(Node& panel, std::string title);  // on its upper edge, between the corners
Text* captionOf(Button& button);
Button& makeButton(Image& picture, Button::Looks looks);

// A number in its dark well with a gold edge.
Text& addWell(Node& parent, std::string name, std::string text, const Place& place, int size = 28);

Node& addSpinner(Node& parent, Vec2 position = {});   // turns while the player waits
void runLightOver(Node& picture, const Place& part);  // once, from left to right

// A list that the player scrolls up and down. Answers its rows, as high as what is put into them.
Node& addColumn(Node& parent, std::string name, const Place& place, const LayoutOptions& options);

// A canvas layer over everything below it, with a shade that swallows taps.
Node& addShade(Node& parent, float alpha = .65f);

// A window: shade, panel, ribbon with the title, close button (when given); it pops in. Answers the panel.
struct WindowOptions {
    std::string title;
    Vec2 size{900, 560};
    std::function<void()> close;
};
Node& addWindow(Node& root, const WindowOptions& options);
void popIn(Node& panel);
// Windows go as they came. They are gone at once, or hidden: what is seen leaving is only their picture.
void closeWindow(Node* window);  // none: nothing happens
inline void closeWindow(Node& window) { closeWindow(&window); }
inline void closeWindow(const Weak<Node>& window) { closeWindow(window.get()); }
void hideWindow(Node& window);

// The middle of a node on any canvas, in the coordinates of another one.
Vec2 middleOf(const Node& node, const Node& seenFrom);

// What lies over what, from the bottom up: every canvas takes its order from here.
struct CanvasOrder {
    enum : int {
        background,
        screen,  // login, lobby
        pagedLobby,
        machine,
        bonusGame,  // over a machine's reels
        pane,
        startUp,
        machineLoading,
        wheel,
        betChooser,
        giftGame,
        popup,
        window,  // inbox, collections
        dialog,  // those of the queue
        store,
        settings,
        question,
        flyingCoins,
        error,
        services
    };
};

// Makes the node a canvas of the wide reference size, as all our layers are.
Canvas& makeCanvas(Node& node, int order, Canvas::Layer layer = Canvas::Layer::overlay);
constexpr Vec2 screenReference{1366, 768};

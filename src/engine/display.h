#pragma once
// Private to the engine: the window, what it shows, and what the player does to it. The frame loop owns one
// Display and calls it in steps 1, 5 and 6; node.cpp asks the functions below for places that a canvas or a
// layout rules.
#include <memory>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/node.h"

namespace engine {

struct InputEvent;

class Display {
public:
    explicit Display(const Setup& setup);  // opens the window, unless headless; error when it cannot
    ~Display();                            // after all nodes

    // Step 1, before the replies: the window's events and the scripted ones, in order of arrival. Runs the
    // pointer hooks, each in its own boundary.
    struct News {
        bool paused = false, resumed = false, quit = false;
    };
    News readInput();
    void answerBackKey();  // step 5, after the `lateUpdate` hooks
    void draw();           // step 6
    // The app leaves the foreground: a press under way is cancelled.
    void cancelPress();

    // Scripted input, for AutoPlayer; read in the next `readInput`. Places as in Pointer.
    void press(Vec2 screen);
    void move(Vec2 screen);
    void release(Vec2 screen);
    void wheel(Vec2 screen, float steps);
    void pressBackKey();
    void type(const std::string& text);
    void pressEnter();

    static Display& current();  // only while one exists
    struct Parts;
    Parts& parts() { return *parts_; }

private:
    void act(const InputEvent& event, News& news);
    std::unique_ptr<Parts> parts_;
};

// What the display asks of the world: the nodes without a parent, in drawing order (the order in which they
// were made). World defines it.
const std::vector<std::unique_ptr<Node>>& topNodes();

// Reads what Node and Component keep to themselves, for drawing, hit test and layouts.
struct NodeAccess;

// Layouts. Node::place() and Node::size() call `settle` before they answer; it costs next to nothing where no
// layout rules. Everything that may move a layout calls `placesChanged`: setters of Node, tree changes,
// activity, new texts.
void settle(const Node& node);
void placesChanged();

// The canvas that a node is drawn on: its own or that of the nearest node upwards; a default one for top
// nodes without. The node with the Canvas is as large as the canvas whatever its anchors are (size() answers
// that); top nodes without one have this size as their parent's.
struct CanvasFrame {
    const Node* node = nullptr;  // none: the default canvas
    Vec2 size;                   // canvas units
    float scale = 1;             // screen pixels per canvas unit
    bool overlay = false;
};
CanvasFrame canvasOf(const Node& node);

// x' = a x + c y + x0, y' = b x + d y + y0
struct Transform {
    float a = 1, b = 0, c = 0, d = 1, x0 = 0, y0 = 0;
    Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + x0, b * p.x + d * p.y + y0}; }
    Transform operator*(const Transform& inner) const;  // inner first
    Transform inverse() const;                          // a flat one answers zeros
};
// From the node's own coordinates (origin = its pivot point) to the canvas's (origin = the canvas's centre).
Transform toCanvas(const Node& node);
// From the node's own coordinates to screen pixels from the lower left corner.
Transform toScreen(const Node& node);
// Pixels to a canvas unit along the node's own directions.
Vec2 lengthsOf(const Transform& toScreen);

}  // namespace engine

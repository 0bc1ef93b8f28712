#pragma once
// Makes the pieces of code-built screens. Unless told otherwise a piece is anchored and pivoted at its
// parent's upper left corner, takes no taps and is not masked; `Common::setPositionParent` and its sisters
// then place it.
//
// Pictures are named by key, as `SpriteFrameCache` finds them. Of a button's key there are "-normal" (or the
// key alone), "-touched" and "-disabled".
#include <functional>
#include <string>

#include "core/long_press.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

struct UIUtils {
    static constexpr Vec2 defaultVector{0, 1};

    // Of 1366 x 768 units if wide, else 1024 x 768: a background covers the window with them, all others show
    // whole. `sortOrder` is one of `CanvasOrder`; below 1: that of a background or a screen.
    static Canvas& createCanvas(bool isBGCanvas, int sortOrder, bool isNewWideCanvas = false);

    // A missing picture leaves the image without one, at its default size. One that is made without a key or
    // a sprite is a box of its colour.
    static Sprite getKeySprite(const std::string& spriteKey);
    static Image& createImageWithFile(Node* parent, const std::string& spriteKey, Vec2 pivot = defaultVector,
                                      Vec2 anchorMax = defaultVector, Vec2 anchorMin = defaultVector);
    static Image& addImageWithFile(Node& node, const std::string& spriteKey, Vec2 pivot = defaultVector,
                                   Vec2 anchorMax = defaultVector, Vec2 anchorMin = defaultVector);
    static Image& createImage(Node* parent, const Sprite& sprite, Vec2 pivot = defaultVector,
                              Vec2 anchorMax = defaultVector, Vec2 anchorMin = defaultVector);
    static Image& addImage(Node& node, const Sprite& sprite, Vec2 pivot = defaultVector,
                           Vec2 anchorMax = defaultVector, Vec2 anchorMin = defaultVector);
    static Image& createImageFromPath(Node* parent, const std::string& path, Vec2 pivot = defaultVector,
                                      Vec2 anchorMax = defaultVector, Vec2 anchorMin = defaultVector);
    static Vec2 getTransformSize(const Node& node) { return node.size(); }

    static Button& createButton(Node* parent, const std::string& btnKey);
    static Button& createButton(Node* parent, const std::string& normalKey, const std::string& touchKey,
                                const std::string& disableKey);
    static Button& createButton(Node* parent, const Sprite& btnSprite);  // darkens under the finger
    static void changeButtonImage(Button& button, const std::string& btnKey);
    static LongPressEventTrigger& createLongPressButton(Node& node);

    static Node& createPanel(Node* parent);  // as large as its parent, draws nothing
    static Text& createText(Node* parent, const std::string& fontName = "", Vec2 pivot = defaultVector,
                            Vec2 anchorMax = defaultVector, Vec2 anchorMin = defaultVector);

    // A picture file of this device. Bytes that are no picture change nothing.
    static void loadImage(Image& image, const std::string& path, bool isSetSize);
    static void loadImage(Image& image, const Sprite& picture, bool isSetSize);
    // A sheet of this device, into the frame cache. One of the two callbacks runs, after the end of the
    // frame.
    static void loadPlistAndImage(const std::string& plistPath, const std::string& imagePath,
                                  std::function<void()> callback, std::function<void()> failed = {});
    // Its picture lies beside it, under the same name with ".png".
    static void loadPListFromPath(const std::string& plistPath, std::function<void()> callback,
                                  std::function<void()> failed = {});
    static std::string getFileName(const std::string& filePath);  // without folder and extension
};

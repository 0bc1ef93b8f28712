/*
 * Builds images, buttons, texts and canvases for screens that are made in code. The create
 * functions make a new node and the add functions work on a given one, but both pass through
 * holdAt for the same scale, pivot and anchors. Keys become sprites through the frame cache, and
 * show puts a sprite on an image and sizes it. Files of the device are read under guarded, so a
 * bad one does not throw into the screen; sheets are read in a routine that reports back by
 * callback.
 */
#include "core/ui_utils.h"

#include "core/game_controller.h"
#include "core/screen_parts.h"
#include "core/sprite_frame_cache.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace {

Node& piece(const char* name, Node* parent) { return Node::create(name, parent); }

// The upper anchor comes before the lower one here and in the public functions, but setAnchors
// takes the lower first. Both are Vec2, so the compiler does not notice a swap.
void holdAt(Node& node, Vec2 pivot, Vec2 anchorMax, Vec2 anchorMin) {
    node.setScale(1);
    node.setPivot(pivot);
    node.setAnchors(anchorMin, anchorMax);
    node.setAnchoredPosition({});
}

void show(Image& image, const Sprite& sprite, bool atNativeSize) {
    // The sprite goes first because the native size is taken from it.
    image.setSprite(sprite);
    if (atNativeSize) image.setNativeSize();
}

void dress(Button& button, const Sprite& normal, const Sprite& touched, const Sprite& disabled) {
    button.setLooks({.normal = normal, .highlighted = touched, .pressed = touched, .disabled = disabled});
    if (button.image) show(*button.image, normal, true);
}

// The paths and callbacks are taken by value because the routine outlives the call that started
// it.
Routine readSheet(std::string plistPath, std::string imagePath, std::function<void()> callback,
                  std::function<void()> failed) {
    // Waiting first means that no callback runs inside the caller's own call, even when the sheet
    // is already loaded.
    co_await frameEnd();
    const bool isRead = guarded("sprite sheet", [&] {
        // A sheet that is already held counts as read, so the callback still runs. The full path
        // is the sheet's name in the cache, and removing it takes the same string.
        if (SpriteFrameCache::instance().holds(plistPath)) return;
        const Sprite sheet =
            Sprite::decode(readFile(imagePath), {UIUtils::getFileName(imagePath)}, Sprite::Use::sheet);
        if (!sheet) throw DocumentError(imagePath + " is no picture");
        SpriteFrameCache::instance().addSpriteFramesWithFile(readFile(plistPath), sheet, plistPath);
    });
    // The callback runs outside guarded, so an error of its own is not taken for a broken sheet.
    const auto& next = isRead ? callback : failed;
    if (next) next();
}

}  // namespace

Canvas& UIUtils::createCanvas(bool isBGCanvas, int sortOrder, bool isNewWideCanvas) {
    const int usual = isBGCanvas ? CanvasOrder::background : CanvasOrder::screen;
    // An order given by the caller beats the usual one but does not change the fit: a background
    // with order 5 still covers the window.
    Canvas& canvas = makeCanvas(piece("LoadingCanvas", nullptr), sortOrder >= 1 ? sortOrder : usual,
                                Canvas::Layer::camera);
    canvas.fit = isBGCanvas ? Canvas::Fit::cover : Canvas::Fit::match;
    canvas.reference = isNewWideCanvas ? screenReference : Vec2{1024, 768};
    canvas.largestStretch = 1;
    return canvas;
}

Sprite UIUtils::getKeySprite(const std::string& spriteKey) {
    const SpriteFrame* frame = SpriteFrameCache::instance().getKeySprite(spriteKey);
    return frame ? frame->sprite : Sprite();
}

Image& UIUtils::createImageWithFile(Node* parent, const std::string& spriteKey, Vec2 pivot, Vec2 anchorMax,
                                    Vec2 anchorMin) {
    return addImageWithFile(piece("Image", parent), spriteKey, pivot, anchorMax, anchorMin);
}

Image& UIUtils::addImageWithFile(Node& node, const std::string& spriteKey, Vec2 pivot, Vec2 anchorMax,
                                 Vec2 anchorMin) {
    Image& image = addImage(node, {}, pivot, anchorMax, anchorMin);
    // An empty key is a wish for a plain box and gives no warning; an unknown key does.
    if (spriteKey.empty()) return image;
    const Sprite sprite = getKeySprite(spriteKey);
    if (!sprite) log(LogLevel::warning, "There is no picture \"" + spriteKey + "\"");
    show(image, sprite, true);
    return image;
}

Image& UIUtils::createImage(Node* parent, const Sprite& sprite, Vec2 pivot, Vec2 anchorMax, Vec2 anchorMin) {
    return addImage(piece("Image", parent), sprite, pivot, anchorMax, anchorMin);
}

Image& UIUtils::addImage(Node& node, const Sprite& sprite, Vec2 pivot, Vec2 anchorMax, Vec2 anchorMin) {
    Image& image = add<Image>(node);
    image.maskable = false;
    // This resets the scale, pivot, anchors and position of a node that was already there, so
    // place the node afterwards.
    holdAt(node, pivot, anchorMax, anchorMin);
    if (sprite) show(image, sprite, true);
    return image;
}

Image& UIUtils::createImageFromPath(Node* parent, const std::string& path, Vec2 pivot, Vec2 anchorMax,
                                    Vec2 anchorMin) {
    Image& image = createImage(parent, {}, pivot, anchorMax, anchorMin);
    image.setSprite({});
    loadImage(image, path, true);
    return image;
}

Button& UIUtils::createButton(Node* parent, const std::string& btnKey) {
    Button& button = makeButton(createImage(parent, {}), {});
    changeButtonImage(button, btnKey);
    return button;
}

Button& UIUtils::createButton(Node* parent, const std::string& normalKey, const std::string& touchKey,
                              const std::string& disableKey) {
    Button& button = makeButton(createImage(parent, {}), {});
    dress(button, getKeySprite(normalKey), getKeySprite(touchKey), getKeySprite(disableKey));
    return button;
}

Button& UIUtils::createButton(Node* parent, const Sprite& btnSprite) {
    Image& image = createImage(parent, {});
    // Set here and not through createImage, which would also size the image to the picture. The
    // size is left to the caller.
    image.setSprite(btnSprite);
    return makeButton(image, {.normal = btnSprite});
}

void UIUtils::changeButtonImage(Button& button, const std::string& btnKey) {
    // For "play" the normal look is "play-normal" or else "play". The touched and disabled looks
    // have no such second choice and stay empty when missing.
    const Sprite normal = getKeySprite(btnKey + "-normal");
    dress(button, normal ? normal : getKeySprite(btnKey), getKeySprite(btnKey + "-touched"),
          getKeySprite(btnKey + "-disabled"));
}

LongPressEventTrigger& UIUtils::createLongPressButton(Node& node) { return add<LongPressEventTrigger>(node); }

Node& UIUtils::createPanel(Node* parent) {
    Image& image = createImage(parent, {});
    setEnabled(image, false);
    image.node().setName("Panel");
    // Has to follow createImage, which pins the node to the parent's corner.
    image.node().setPlace(filling());
    return image.node();
}

Text& UIUtils::createText(Node* parent, const std::string& fontName, Vec2 pivot, Vec2 anchorMax,
                          Vec2 anchorMin) {
    Node& node = piece("Text", parent);
    Text& text = add<Text>(node);
    text.setFont(fontName);
    text.maskable = false;
    text.align = Align::upperLeft;
    holdAt(node, pivot, anchorMax, anchorMin);
    return text;
}

void UIUtils::loadImage(Image& image, const std::string& path, bool isSetSize) {
    // A file that cannot be read is caught here, and the image keeps what it had.
    guarded("picture file",
            [&] { loadImage(image, Sprite::decode(readFile(path), {getFileName(path)}), isSetSize); });
}

void UIUtils::loadImage(Image& image, const Sprite& picture, bool isSetSize) {
    if (picture) show(image, picture, isSetSize);
}

void UIUtils::loadPlistAndImage(const std::string& plistPath, const std::string& imagePath,
                                std::function<void()> callback, std::function<void()> failed) {
    GameController::startOtherCoroutines(
        readSheet(plistPath, imagePath, std::move(callback), std::move(failed)));
}

void UIUtils::loadPListFromPath(const std::string& plistPath, std::function<void()> callback,
                                std::function<void()> failed) {
    // Without a slash rfind gives npos, and adding 1 wraps to 0, so the folder is empty.
    // "a/b.plist" leads to "a/b.png".
    const std::string folder = plistPath.substr(0, plistPath.rfind('/') + 1);
    loadPlistAndImage(plistPath, folder + getFileName(plistPath) + ".png", std::move(callback),
                      std::move(failed));
}

std::string UIUtils::getFileName(const std::string& filePath) {
    // The folder is cut off first, so a dot in it does no harm: "v1.2/hero" gives "hero". Only the
    // last extension goes: "b.tar.gz" gives "b.tar".
    const std::string name = filePath.substr(filePath.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

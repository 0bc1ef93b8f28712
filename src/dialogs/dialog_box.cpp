#include "dialogs/dialog_box.h"

#include "core/screen_parts.h"
#include "dialogs/dialog_box_queue.h"
#include "engine/errors.h"
#include "engine/routine.h"

namespace {

// Hosts the opening delay, so that it ends with the dialog's screen.
struct DialogHost : Component {};

constexpr Vec2 upperLeft{0, 1};
constexpr float dimmed = 191 / 255.f;
constexpr float beyond = 2000;  // the frame, in any window

}  // namespace

DialogBox::~DialogBox() { destroy(holder_); }

void DialogBox::initWithBgImage(std::string bgImage, int openDelaySeconds, OnClose onClose) {
    bgImageFilePath_ = std::move(bgImage);
    openDelaySeconds_ = openDelaySeconds;
    onClose_ = std::move(onClose);
}

void DialogBox::openIn(Node& layer) {
    const Vec2 corner{-frameSize.x / 2, frameSize.y / 2};
    Node& node = Node::create(name_, &layer, fixed(frameSize, corner, {.5f, .5f}, upperLeft));
    holder_ = node;
    after(add<DialogHost>(node), openDelaySeconds_, [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->build();
    });
}

void DialogBox::build() {
    if (isClosed_) return;
    onBackKey(*get<DialogHost>(*holder_), [weak = weak_from_this()] {
        const auto self = weak.lock();
        if (self && self->closeButton && self->closeButton->isInteractable()) self->onCloseClick();
        return true;
    });
    if (!guarded("dialog", [this] { createDialogBox(); })) closeDialogBox();
}

void DialogBox::createDialogBox() {
    Image& layer =
        addBox(*holder_, "BgLayer", Colour{0, 0, 0, dimmed}, filling(-beyond, -beyond, -beyond, -beyond));
    layer.takesTaps = true;
    bgLayer = layer.node();
    Image& picture = addPictureAt(*holder_, "BGImage", bgImageFilePath_, {});
    picture.takesTaps = true;
    bgImage = picture.node();
    const Vec2 size = bgImage->size();
    const Vec2 corner{(frameSize.x - size.x) / 2, (size.y - frameSize.y) / 2};
    addDialogElement(*bgImage, corner.x, corner.y);
    constexpr Vec2 closeSize{62, 62};
    Button& close = addPictureButton(*holder_, "CloseButton", "close", fixed(closeSize));
    close.clicked.subscribe(close, [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->onCloseClick();
    });
    closeButton = close;
    addDialogElement(close.node(), corner.x + size.x - .64f * closeSize.x, corner.y - .45f * closeSize.y);
}

Node& DialogBox::addDialogElement(Node& element, float x, float y) {
    if (element.parent() != holder_.get()) setParent(element, holder_.get());
    element.setScale(1);
    element.setPlace(fixed(element.size(), {x, y}, upperLeft, upperLeft));
    return element;
}

void DialogBox::closeDialogBox() {
    if (isClosed_) return;
    isClosed_ = true;
    const auto alive = shared_from_this();  // until the queue has gone on
    if (onClose_) guarded("end of a dialog", onClose_);
    DialogBoxQueue::instance().dismiss(*this);
}

#pragma once
// A modal dialog that is built in code: a dimmed layer, a picture, a close button, and what a subclass adds.
// Made, prepared by one `initWith...`, handed to the DialogBoxQueue, which owns it, and shown once. Nothing
// is built before the queue opens it; a dialog whose screen goes away first is never built.
//
// Elements lie in a frame of 1024 x 768 in the middle of the screen: a position is the offset of an element's
// upper left corner from the frame's, y upwards, so what lies below it has a negative y.
#include <functional>
#include <memory>
#include <string>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/widgets.h"

class DialogBox : public std::enable_shared_from_this<DialogBox> {
public:
    static constexpr Vec2 frameSize{1024, 768};
    using OnClose = std::function<void()>;  // runs while the dialog still is the visible one

    explicit DialogBox(std::string name = "DialogBox") : name_(std::move(name)) {}
    virtual ~DialogBox();
    DialogBox(const DialogBox&) = delete;
    DialogBox& operator=(const DialogBox&) = delete;

    // `bgImage` is a packaged picture's name without "Sprites/".
    void initWithBgImage(std::string bgImage, int openDelaySeconds = 0, OnClose onClose = {});

    virtual void closeDialogBox();  // a second time nothing happens
    bool isClosed() const { return isClosed_; }
    Node* holder() const { return holder_.get(); }  // none before the queue shows it

protected:
    // The common elements; a subclass calls it first and then adds its own. An error closes the dialog.
    virtual void createDialogBox();
    virtual void onCloseClick() { closeDialogBox(); }
    Node& addDialogElement(Node& element, float x, float y);

    Weak<Node> bgLayer, bgImage;
    Weak<Button> closeButton;

private:
    friend class DialogBoxQueue;
    void openIn(Node& layer);
    void build();

    std::string name_, bgImageFilePath_;
    int openDelaySeconds_ = 0;
    OnClose onClose_;
    Weak<Node> holder_;
    bool isClosed_ = false;
};

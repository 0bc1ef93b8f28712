#include "dialogs/dialog_box_queue.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "core/ui_utils.h"
#include "engine/errors.h"

// Lives on a screen and takes the dialogs' canvas with it.
class DialogLayer : public Component {
public:
    const Weak<Node> canvas{UIUtils::createCanvas(false, CanvasOrder::dialog).node()};

protected:
    void destroyed() override { destroy(canvas); }
};

DialogBoxQueue& DialogBoxQueue::instance() {
    static DialogBoxQueue queue;
    return queue;
}

void DialogBoxQueue::setParentLayer(Node& lobby) {
    dropAll();
    lobby_ = add<DialogLayer>(lobby);
    machine_ = {};
}

void DialogBoxQueue::setParentLMLayer(Node& machine) {
    dropAll();
    machine_ = add<DialogLayer>(machine);
}

Node* DialogBoxQueue::layer() const {
    const DialogLayer* screen = machine_ ? machine_.get() : lobby_.get();
    return screen ? screen->canvas.get() : nullptr;
}

// One whose screen has gone is no longer there for anybody.
DialogBox* DialogBoxQueue::visible() const {
    const Node* holder = shown_.empty() ? nullptr : shown_.back()->holder();
    return holder && holder->parent() == layer() ? shown_.back().get() : nullptr;
}

void DialogBoxQueue::showOrQueueDialogBox(std::shared_ptr<DialogBox> dialogBox) {
    if (visible()) return queue_.push_back(std::move(dialogBox));
    show(dialogBox);
}

void DialogBoxQueue::pushDialogBox(const std::shared_ptr<DialogBox>& dialogBox) { show(dialogBox); }

void DialogBoxQueue::show(const std::shared_ptr<DialogBox>& dialogBox) {
    if (!visible()) shown_.clear();
    Node* over = layer();
    if (!over) return log(LogLevel::error, "A dialog has no screen to be shown on");
    shown_.push_back(dialogBox);
    dialogBox->openIn(*over);
}

void DialogBoxQueue::dismiss(DialogBox& dialogBox) {
    const auto isIt = [&dialogBox](const auto& entry) { return entry.get() == &dialogBox; };
    const bool wasOnTop = visible() == &dialogBox;
    std::erase_if(queue_, isIt);
    std::erase_if(shown_, isIt);
    closeWindow(dialogBox.holder());
    if (wasOnTop) showNextDialogBox();
}

// Those that were covered are still there; the line moves on only when none is left.
void DialogBoxQueue::showNextDialogBox() {
    if (visible() || queue_.empty()) return;
    const auto next = queue_.front();
    queue_.pop_front();
    show(next);
}

void DialogBoxQueue::dropAll() {
    for (const auto& dialogBox : shown_) destroy(dialogBox->holder());
    shown_.clear();
    queue_.clear();
}

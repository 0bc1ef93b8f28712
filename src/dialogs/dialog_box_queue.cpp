#include "dialogs/dialog_box_queue.h"

#include <algorithm>

#include "engine/errors.h"

DialogBoxQueue& DialogBoxQueue::instance() {
    static DialogBoxQueue queue;
    return queue;
}

void DialogBoxQueue::setParentLayer(Node& layer) {
    dropAll();
    lobbyLayer_ = layer;
    machineLayer_ = {};
}

void DialogBoxQueue::setParentLMLayer(Node& layer) {
    dropAll();
    machineLayer_ = layer;
}

// One whose screen has gone is no longer there for anybody.
DialogBox* DialogBoxQueue::visible() const {
    return shown_.empty() || !shown_.back()->holder() ? nullptr : shown_.back().get();
}

void DialogBoxQueue::showOrQueueDialogBox(std::shared_ptr<DialogBox> dialogBox) {
    if (visible()) return queue_.push_back(std::move(dialogBox));
    show(dialogBox);
}

void DialogBoxQueue::pushDialogBox(const std::shared_ptr<DialogBox>& dialogBox) { show(dialogBox); }

void DialogBoxQueue::show(const std::shared_ptr<DialogBox>& dialogBox) {
    if (!visible()) shown_.clear();
    Node* layer = machineLayer_ ? machineLayer_.get() : lobbyLayer_.get();
    if (!layer) return log(LogLevel::error, "A dialog has no screen to be shown on");
    shown_.push_back(dialogBox);
    dialogBox->openIn(*layer);
}

void DialogBoxQueue::dismiss(DialogBox& dialogBox) {
    const auto isIt = [&dialogBox](const auto& entry) { return entry.get() == &dialogBox; };
    const bool wasOnTop = visible() == &dialogBox;
    std::erase_if(queue_, isIt);
    std::erase_if(shown_, isIt);
    destroy(dialogBox.holder());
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

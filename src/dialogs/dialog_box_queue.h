#pragma once
// Shows the code-built dialogs one at a time over the current screen, for the whole process. A dialog can be
// pushed over the visible one, which stays and comes back; the others wait in line until no pushed one is
// left. Each screen that takes the dialogs over names itself, which drops what was shown or waiting before
// without a word to anyone. They lie on a canvas of their own, over all that the screen and its panes show,
// and go with the screen.
#include <deque>
#include <memory>
#include <vector>

#include "dialogs/dialog_box.h"

class DialogLayer;

class DialogBoxQueue {
public:
    static DialogBoxQueue& instance();

    void setParentLayer(Node& lobby);
    void setParentLMLayer(Node& machine);  // the lobby serves again when the machine is gone

    void showOrQueueDialogBox(std::shared_ptr<DialogBox> dialogBox);
    void pushDialogBox(const std::shared_ptr<DialogBox>& dialogBox);
    void dismiss(DialogBox& dialogBox);  // by the dialog itself, when it closes; wherever it stands

    bool dialogBoxVisible() const { return visible() != nullptr; }
    bool empty() const { return !dialogBoxVisible() && queue_.empty(); }
    DialogBox* visible() const;

private:
    DialogBoxQueue() = default;
    void show(const std::shared_ptr<DialogBox>& dialogBox);
    void showNextDialogBox();
    void dropAll();
    Node* layer() const;

    std::deque<std::shared_ptr<DialogBox>> queue_;
    std::vector<std::shared_ptr<DialogBox>> shown_;  // the last one is on top
    Weak<DialogLayer> lobby_, machine_;
};

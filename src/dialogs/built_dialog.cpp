#include "dialogs/built_dialog.h"

#include "core/screen_parts.h"
#include "ui/placing.h"

std::shared_ptr<BuiltDialog> BuiltDialog::make(DialogForm form, Builder fill, OnClose onClose,
                                               int openDelaySeconds) {
    const std::string background = form.background;
    std::shared_ptr<BuiltDialog> dialog(new BuiltDialog(std::move(form), std::move(fill)));
    dialog->initWithBgImage(background, openDelaySeconds, std::move(onClose));
    return dialog;
}

void BuiltDialog::createDialogBox() {
    DialogBox::createDialogBox();
    dressPanel();
    fill_(*this);
    popIn(panel());
}

// As all windows of the game: a ribbon with the title, the close button in the corner.
void BuiltDialog::dressPanel() {
    panel().setPlace(fixed(form_.size, {0, -14}));
    Image& background = *get<Image>(panel());
    if (!background.sprite()) background.setSprite(kitSprite("panel"));
    if (!form_.title.empty()) addRibbon(panel(), form_.title);
    Node& close = closeButton->node();
    setParent(close, &panel());
    close.setPlace(fixed(close.size(), {-14, -14}, {1, 1}));
    if (!form_.hasCloseButton) destroy(close);
}

Button& BuiltDialog::addAnswer(const std::string& name, const std::string& frame, std::function<void()> act) {
    Button& button = addFrameButton(panel(), name, frame, [weak = weak_from_this(), act = std::move(act)] {
        const auto self = weak.lock();
        if (!self || self->isClosed()) return;
        if (act) act();
        self->closeDialogBox();
    });
    putAbove(button.node(), 26);
    return button;
}

void BuiltDialog::closeDialogBox() {
    if (const auto last = std::exchange(last_, {})) last();
    DialogBox::closeDialogBox();
}

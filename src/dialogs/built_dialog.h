#pragma once
// A code-built dialog whose frame is a row of data, and whose content is one function that fills its panel.
#include <functional>
#include <memory>
#include <string>

#include "dialogs/dialog_box.h"

struct DialogForm {
    std::string name, background;  // of its node; a packaged picture, stretched to the size
    Vec2 size{640, 420};
    std::string title;           // on the ribbon
    bool hasCloseButton = true;  // else only an answer, or its owner, closes it
};

class BuiltDialog : public DialogBox {
public:
    using Builder = std::function<void(BuiltDialog&)>;
    static std::shared_ptr<BuiltDialog> make(DialogForm form, Builder fill, OnClose onClose = {},
                                             int openDelaySeconds = 0);

    Node& panel() const { return *bgImage; }
    // A button at the panel's lower edge, of that frame: it acts and closes the dialog.
    Button& addAnswer(const std::string& name, const std::string& frame, std::function<void()> act = {});
    void whenClosed(std::function<void()> last) { last_ = std::move(last); }  // before the others hear of it
    void closeDialogBox() override;

protected:
    void createDialogBox() override;

private:
    explicit BuiltDialog(DialogForm form, Builder fill)
        : DialogBox(form.name), form_(std::move(form)), fill_(std::move(fill)) {}
    void dressPanel();
    DialogForm form_;
    Builder fill_;
    std::function<void()> last_;
};

#pragma once
// What all canvas popups share: the back key and the close button close them, with the button's sound.
#include "engine/component.h"
#include "engine/names.h"
#include "engine/widgets.h"

class BasePopup : public Component {
public:
    Weak<Button> closeButton;
    virtual void OnClosePopup();

protected:
    void started() override;  // joins the back-key stack and binds the close button
};

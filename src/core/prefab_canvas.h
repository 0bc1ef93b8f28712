#pragma once
// The canvas that popups and win effects are opened on, and the standard error dialog.
#include <functional>
#include <string>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

class UIPrefabCanvas : public Component {
public:
    Weak<Node> popups, vfx;
    Node& GetPopup(const std::string& popupName);       // "Prefabs/Popups/" + name
    Node& InstatntiateVFX(const std::string& vfxName);  // "Prefabs/VFX/" + name
    // A popup of the remote content; it opens when it has arrived.
    void LoadPrefabUsingAddressables(const std::string& popupName);
};

// The texts are set right after it was made; it shows them when it starts.
class ErrorScript : public Component {
public:
    Weak<Text> TF_Title, TF_Msg, TF_ErrorAction;
    Weak<Node> Btn_Action, Btn_Close, Icon_Error;
    std::string ErrorTitle, ErrorMsg, ActionBtnText;
    bool ShowActionBtn = true, ShowCloseBtn = true;
    std::function<void()> OnActionButtonnClicked, OnCloseButtonClicked;

    void OnActionBtnClicked();
    void OnCloseBtnClicked();

protected:
    void started() override;
};

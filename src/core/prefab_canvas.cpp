#include "core/prefab_canvas.h"

#include "core/screen_parts.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "engine/templates.h"

Node& UIPrefabCanvas::GetPopup(const std::string& popupName) {
    return instantiate("Prefabs/Popups/" + popupName, popups.get());
}
Node& UIPrefabCanvas::InstatntiateVFX(const std::string& vfxName) {
    return instantiate("Prefabs/VFX/" + vfxName, vfx.get());
}

void UIPrefabCanvas::LoadPrefabUsingAddressables(const std::string& popupName) {
    const std::string address = "Assets/LoadPrefabFromAddressables/Prefabs/" + popupName;
    content().load(address, AssetKind::template_).then(*this, [this, address](const Asset& asset) {
        if (asset.template_()) {
            instantiate(*asset.template_(), popups.get());
        } else {
            log(LogLevel::error, "Prefab not found : " + address);
        }
    });
}

void ErrorScript::started() {
    TF_Title->setText(ErrorTitle);
    TF_Msg->setText(ErrorMsg);
    TF_ErrorAction->setText(ActionBtnText);
    setActive(Btn_Action.get(), ShowActionBtn);
    setActive(Btn_Close.get(), ShowCloseBtn);
    onBackKey(*this, [this] {  // it lies over everything: the key never reaches what is below
        if (ShowCloseBtn) OnCloseBtnClicked();
        return true;
    });
}

void ErrorScript::OnActionBtnClicked() {
    if (OnActionButtonnClicked) return OnActionButtonnClicked();
    log(LogLevel::warning, "No action assigned to the button click listener.");
}

void ErrorScript::OnCloseBtnClicked() {
    if (OnCloseButtonClicked) return OnCloseButtonClicked();
    log(LogLevel::warning, "No action assigned to the Close click listener.");
}

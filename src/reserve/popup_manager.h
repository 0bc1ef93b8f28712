#pragma once
// Popups by address: opens the template "Popups/" + address once, keeps a blocker under the open ones, and
// remembers hidden ones, the last one first.
#include <map>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/widgets.h"
#include "reserve/arg_bundle.h"

class UIPopupManager;

// A popup gets its arguments in `init`, once, when it starts; then it zooms in.
class UIBasePopup : public Component {
public:
    static constexpr const char* ONDISMISS_LISTNER_KEY = "on_dissmiss_listner";
    Weak<Button> closeButton;
    bool isDismissible = true;

    virtual void init(const ArgBundle& bundle) = 0;
    virtual void onAnimCompleted() {}
    // Tells who waits for it; a subclass also destroys it, through the manager.
    virtual void closePopup(bool showTopHiddenPopup);

protected:
    void started() override;
    Weak<UIPopupManager> popupManager_;
    ArgBundle argBundle_;
    std::string address_;

private:
    friend class UIPopupManager;
};

class UIPopupManager : public Component {
public:
    Weak<Node> blocker;

    void loadAndAddPopup(const std::string& address, ArgBundle bundle = {});
    void onPopupInstantiated(UIBasePopup& popup, const std::string& address);
    void destroyPopup(const std::string& address);
    // Nothing on screen changes: the popup is only remembered, to be opened again.
    void hideTopMostPopup(const ArgBundle& bundle, const std::string& title);
    void showTopHiddenPopup();

private:
    struct Hidden {
        std::string title, address;
        ArgBundle bundle;
    };
    std::map<std::string, ArgBundle> popupData_;
    std::map<std::string, Weak<UIBasePopup>> currentPopups_;
    std::vector<Hidden> hiddenPopups_;
};

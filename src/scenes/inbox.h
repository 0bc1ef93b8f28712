#pragma once
// The inbox: gifts from friends and from the game, each accepted with one tap. An award is credited whoever
// still looks at it. While one is being accepted, nothing else in the dialog can be tapped; the back key
// closes it even then.
#include <string>
#include <vector>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/event.h"
#include "engine/graphics.h"
#include "scenes/inbox_gifts.h"

class UIInboxItem : public Component {
public:
    static Event<bool>& enableDisableAllButtonsInInboxDialog();
    static Event<double>& updateChipsCountEverywhere();  // chip displays count up over these seconds

    InboxRow row;
    void LoadInboxItemData(const Json& inboxItem);

protected:
    void started() override;

private:
    void onActionButtonClick();
    void disableInActiveInbox(const std::string& activeInboxItemId, bool shouldDisable);
    Json item_;
    std::string Gift_ID_, FB_ExtID_;
};

class InboxScript : public BasePopup {
public:
    InboxWindow window;
    void displayInboxItems();

protected:
    void started() override;

private:
    void signedInToFacebook();
    void showEmpty();
    void enableDisableAllButtons(bool shouldDisable);
};

void registerInbox();

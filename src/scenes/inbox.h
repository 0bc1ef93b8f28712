#pragma once
// The inbox: gifts from friends and from the game, each accepted with one tap. An award is credited whoever
// still looks at it. While one is being accepted, nothing else in the dialog can be tapped; the back key
// closes it even then.
#include <string>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/event.h"
#include "engine/graphics.h"
#include "scenes/inbox_window.h"

class UIInboxItem : public Component {
public:
    static Event<bool>& enableDisableAllButtonsInInboxDialog();
    static Event<double>& updateChipsCountEverywhere();  // chip displays count up over these seconds

    InboxRow row;

protected:
    void started() override;

private:
    void onActionButtonClick();
    void disableInActiveInbox(const std::string& activeInboxItemId, bool shouldDisable);
    void askForPicture();
    std::string giftId() const { return readText(row.item, "id", ""); }
};

class InboxScript : public BasePopup {
public:
    InboxWindow window;
    void displayInboxItems();

protected:
    void started() override;

private:
    void enableDisableAllButtons(bool shouldDisable);
};

void registerInbox();

#pragma once
// The inbox: gifts from friends and from the game, each accepted with one tap. An award is credited whoever
// still looks at it.
#include <string>
#include <vector>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/event.h"
#include "engine/graphics.h"

class UIInboxItem : public Component {
public:
    static Event<bool>& enableDisableAllButtonsInInboxDialog();
    static Event<double>& updateChipsCountEverywhere();  // chip displays count up over these seconds

    Weak<Image> Friend_Img, Item_Img;
    Weak<Button> Action_Btn;
    Weak<Text> ActionBtn_Txt, InboxItem_Txt, ActionMsg_Txt;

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
    Weak<Node> PanelInboxItems, PanelEmptyInbox, Loader_Icon, rows;
    Weak<Text> TF_InboxCount, TF_Chips, TF_EmptyInbox;
    Weak<Button> BtnBuyChips;

    void displayInboxItems();

protected:
    void started() override;
    void update(double seconds) override;

private:
    void signedInToFacebook();
    void showItems(const Json& items);
    void showEmpty();
    void enableDisableAllButtons(bool shouldDisable);
};

void registerInbox();

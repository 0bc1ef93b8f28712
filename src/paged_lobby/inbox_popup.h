#pragma once
// The inbox as a popup over whatever screen is there, for hosts that open it from outside the lobby. A
// refused gift keeps its row, and each sender's picture is asked for once.
#include <set>
#include <string>

#include "dialogs/base_popup.h"
#include "scenes/inbox_window.h"

class InboxPopup : public BasePopup {
public:
    InboxWindow window;
    void displayInboxItems();

protected:
    void started() override;

private:
    void onActionClick(const InboxRow& row);
    void setTakingTaps(bool on);
    std::set<std::string> asked_{""};  // senders whose picture comes
};

void registerInboxPopup();  // "pfInboxPopup"; "InboxScene" fills the screen

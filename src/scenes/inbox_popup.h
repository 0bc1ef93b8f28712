#pragma once
// The inbox as a popup over whatever screen is there, for hosts that open it from outside the lobby. A
// refused gift keeps its row, and each sender's picture is asked for once.
#include <string>
#include <vector>

#include "dialogs/base_popup.h"
#include "scenes/inbox_gifts.h"

class InboxPopup : public BasePopup {
public:
    InboxWindow window;
    void displayInboxItems();

protected:
    void started() override;

private:
    struct Row {
        InboxRow parts;
        Json item;
    };
    void askForPictures();
    void onActionClick(std::size_t row);
    void setTakingTaps(bool on);
    std::vector<Row> rows_;
};

void registerInboxPopup();  // "pfInboxPopup"; "InboxScene" fills the screen

#pragma once
// How the two inboxes look: the window, and its rows.
#include <functional>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

struct InboxRow {
    Json item;
    Weak<Node> node;
    Weak<Image> friendPicture, itemPicture;
    Weak<Text> waiting;  // stands in for the button while the server is asked
    Weak<Button> action;

    void showWaiting(bool on) const;
    void showFriendPicture(const std::string& path) const;  // when the file is there and holds one
    std::string sender() const;                             // "fb:..."
};

// The rows of the player's inbox. They come as they are scrolled to: thousands at once would stop the game.
class InboxRows : public Component {
public:
    std::function<void(const InboxRow&)> made;  // what an inbox does with a row in a way of its own

    void show();  // after a change; a row whose entry keeps its place stays as it is
    const std::vector<InboxRow>& all() const { return rows_; }

protected:
    void update(double) override { addNext(); }

private:
    void addNext();
    std::vector<InboxRow> rows_;  // of the first entries
};

struct InboxWindow {
    Weak<Node> items, empty, loader;
    Weak<InboxRows> rows;
    Weak<Text> count, chips, emptyText, notice;
    Weak<Button> close, buy;
    std::string noMessages = "No messages";

    bool showInbox() const;                      // false: there is nothing yet, and the server is being asked
    void followWallet(Component& dialog) const;  // the balance; the button beside it opens the store

private:
    void tellWhetherAsked(bool hasItems) const;
};
InboxWindow buildInboxWindow(Node& root);

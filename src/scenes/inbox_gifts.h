#pragma once
// What the two inboxes share: taking a gift, and how a row and its window look.
#include <functional>
#include <string>

#include "base/json.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

// Asks the server for what an entry brings, credits it and takes the entry out of the inbox, whoever still
// looks. `done` comes last, with whether the server agreed.
void acceptInboxItem(const Json& item, Button& button, std::function<void(bool accepted)> done);

// The sender's picture, when the file is there and holds one.
void showFriendPicture(Image& image, const std::string& ident, const std::string& path);
// The picture of what the entry brings; until it comes, and if none does, the row keeps its own.
void loadItemPicture(Image& image, const Json& item);
std::string senderOf(const Json& item);  // "fb:..."

struct InboxRow {
    Weak<Node> node;
    Weak<Image> friendPicture, itemPicture;
    Weak<Text> message, buttonText, waiting;  // `waiting` stands in for the button while the server is asked
    Weak<Button> action;

    void showWaiting(bool on) const;
};
InboxRow buildInboxRow(Node& parent, const Json& item);

struct InboxWindow {
    Weak<Node> items, rows, empty, loader;
    Weak<Text> count, chips, emptyText;
    Weak<Button> close, buy;

    void showCount(std::size_t messages) const;
    void followWallet(Component& dialog) const;  // the balance; the button beside it opens the store
};
InboxWindow buildInboxWindow(Node& root);

#pragma once
// Gifts from friends. Part of PlayerData.
#include <string>

#include "data/player_state.h"
#include "engine/event.h"
#include "engine/scope.h"

class PlayerInbox : public virtual PlayerState {
public:
    static PlayerInbox& instance();

    static inline engine::Event<> gotInboxItems;

    void loadInboxItems();
    const Json& inboxItems() const { return inboxItems_; }  // a list, or null
    bool couldBeAsked() const { return couldBeAsked_; }     // the last time; else they are those known before
    bool isInboxRequestLoading() const { return isInboxRequestLoading_; }
    void removeInboxItemWithRequestID(const std::string& requestID);

private:
    void gotInboxItemsFromServer(Json* items);  // none: it could not be asked

    engine::Scope scope_;
    Json inboxItems_;
    bool isInboxRequestLoading_ = false, couldBeAsked_ = true;
};

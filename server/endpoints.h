#pragma once
// The requests of the game and what they are answered with. One table row for each; the caller brings HTTP.
#include <functional>
#include <mutex>
#include <stdexcept>
#include <string>

#include "server/form.h"
#include "server/game_document.h"
#include "server/game_server.h"
#include "server/jackpots.h"
#include "server/live_calendar.h"
#include "server/players.h"

// A request that gets an HTTP error; its text goes to the log and names no player.
struct Refusal : std::runtime_error {
    int status;
    Refusal(int status, const std::string& reason) : std::runtime_error(reason), status(status) {}
};

class Endpoints {
public:
    static constexpr double giftShare = 0.05;  // of the first chips: what the inbox brings every day

    Endpoints(const GameServerOptions& options, Database& database, const GameDocument& document);

    void setAddress(std::string address) { address_ = std::move(address); }

    // `path` as it was posted to, base included; `number` as in the request's header. Throws Refusal.
    // Requests are handled one after the other, each wholly or not at all.
    std::string answer(const std::string& path, const Form& form, const std::string& number);

    Json playerRecord(const std::string& player);
    void sendToInbox(const std::string& player, const Json& award, const Json& item);

private:
    struct Call {
        const Form& form;
        Json body;
        std::string number;  // of what must count once; the same when it is repeated for want of a reply
        std::int64_t attempt = 0;
        std::string player;  // empty for a guest
    };
    struct Row;
    static const Row rows[];
    static const Row& rowFor(const std::string& path);
    std::string playerOf(const Row& row, const std::string& path, const Form& form);

    Json nothing(const Call&) { return Json::object(); }
    Json gameData(const Call&);
    Json liveEvents(const Call&);
    Json machineTable(const Call&);
    Json jackpotData(const Call&);
    Json playerAndGameData(const Call&);
    Json synchronise(const Call&);
    Json inbox(const Call&);
    Json acceptInboxItem(const Call&);
    Json acceptRequest(const Call&);
    Json claimDailyBonus(const Call&);
    Json claimWeeklyBonus(const Call&);
    Json claimPromoCode(const Call&);
    Json claimFriendBarGift(const Call&);
    Json winToken(const Call&);
    Json resources(const Call&);
    Json superSpins(const Call&);
    Json playTierJackpot(const Call&);
    Json collectMachineJackpot(const Call&);
    Json feedMachineJackpot(const Call&);

    const GameDocument& game() const;
    double now() const;
    Json takeChanges(const Call& call, Json record);
    double connectBonus(const Call& call);
    bool grant(const Call& call, const std::string& kind, double seconds);
    Json award(const std::string& player, const Players::InboxItem& item);
    Json claimPeriodic(const Call& call, const char* kind, double seconds, double chips);
    void addDailyGift(const std::string& player);
    void credit(const std::string& player, double chips);
    double playOnce(const Call& call, const std::function<double()>& play);
    JackpotPlayer jackpotPlayer(const Call& call) const;
    std::string pictureAddress(const std::string& resourceId) const;

    const GameServerOptions& options_;
    Database& database_;
    const GameDocument& document_;
    Random random_;
    Players players_;
    LiveCalendar calendar_;
    Jackpots jackpots_;
    std::string address_;
    std::mutex mutex_;
};

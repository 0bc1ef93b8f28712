#include "server/endpoints.h"

#include <fmt/format.h>

#include <chrono>
#include <cmath>
#include <limits>
#include <sstream>

#include "base/cipher.h"
#include "base/number_text.h"
#include "server/player_record.h"

namespace {

constexpr double daySeconds = 86400, weekSeconds = 7 * daySeconds;
constexpr double onceInALife = std::numeric_limits<double>::infinity();

Json chips(double count) { return {{"Resource.CasinoChips", plainNumber(count)}}; }

}  // namespace

// `guests` may call through the device base, `players` through the one that asks for a token.
struct Endpoints::Row {
    enum class Callers { Guests, Players, Both, NewPlayers, PlayersAndDevices } callers;
    const char* path;
    Json (Endpoints::*handler)(const Call&);
};

const Endpoints::Row Endpoints::rows[] = {
    {Row::Callers::Guests, "/ios_versioned_content", &Endpoints::gameData},
    {Row::Callers::Guests, "/ios_update_mobile_data", &Endpoints::nothing},
    {Row::Callers::Guests, "/ios_live_ops_and_news_feed_data", &Endpoints::liveEvents},
    {Row::Callers::Guests, "/ios_gen2_slot_machines_data", &Endpoints::machineTable},
    {Row::Callers::Guests, "/ios_get_current_progressive_jackpot_data", &Endpoints::jackpotData},
    {Row::Callers::Both, "/ios_update_mega_progressive_jackpot", &Endpoints::playTierJackpot},
    {Row::Callers::Both, "/ios_collect_progressive_jackpot", &Endpoints::collectMachineJackpot},
    {Row::Callers::Both, "/ios_update_progressive_jackpot", &Endpoints::feedMachineJackpot},
    {Row::Callers::NewPlayers, "/ios_content", &Endpoints::playerAndGameData},
    {Row::Callers::Players, "/ios_sync", &Endpoints::synchronise},
    {Row::Callers::Players, "/ios_inbox", &Endpoints::inbox},
    {Row::Callers::Players, "/ios_accept_inbox_item", &Endpoints::acceptInboxItem},
    {Row::Callers::Players, "/acceptRequest", &Endpoints::acceptRequest},
    {Row::Callers::PlayersAndDevices, "/claimDailyBonus", &Endpoints::claimDailyBonus},
    {Row::Callers::PlayersAndDevices, "/claimWeeklyBonus", &Endpoints::claimWeeklyBonus},
    {Row::Callers::PlayersAndDevices, "/claimPromoCodeBonus", &Endpoints::claimPromoCode},
    {Row::Callers::Players, "/claimFriendBarGift", &Endpoints::claimFriendBarGift},
    {Row::Callers::Players, "/ios_get_win_token", &Endpoints::winToken},
    {Row::Callers::Players, "/resources", &Endpoints::resources},
    {Row::Callers::Players, "/getBonusWheelSuperSpins", &Endpoints::superSpins},
    // No sale runs here, and the device turns the wheel itself.
    {Row::Callers::Players, "/sale", &Endpoints::nothing},
    {Row::Callers::Players, "/spinBonusWheel", &Endpoints::nothing},
    {Row::Callers::Players, "/spinBonusWheelSuper", &Endpoints::nothing},
};

Endpoints::Endpoints(const GameServerOptions& options, Database& database, const GameDocument& document)
    : options_(options),
      database_(database),
      document_(document),
      random_(options.seed ? Random(*options.seed) : Random()),
      players_(database),
      jackpots_(database, document, random_) {
    if (!options.calendarFile.empty()) calendar_ = LiveCalendar(options.calendarFile);
}

const Endpoints::Row& Endpoints::rowFor(const std::string& path) {
    const bool isPlayerBase = path.starts_with("/corvel/rest/"),
               isGuestBase = path.starts_with("/corvel/ia/");
    const std::string name = path.substr(std::min(path.size(), path.rfind('/')));
    for (const Row& row : rows) {
        const bool forGuests = row.callers == Row::Callers::Guests || row.callers == Row::Callers::Both;
        const bool forPlayers = row.callers != Row::Callers::Guests;
        if (name == row.path && ((isGuestBase && forGuests) || (isPlayerBase && forPlayers))) return row;
    }
    throw Refusal(404, "no such request");
}

std::string Endpoints::playerOf(const Row& row, const std::string& path, const Form& form) {
    if (path.starts_with("/corvel/ia/")) return {};
    std::string player = form.text("token");
    if (row.callers == Row::Callers::PlayersAndDevices && Players::isDevice(player)) return player;
    if (!Players::isName(player)) throw Refusal(401, "no player's token");
    if (row.callers != Row::Callers::NewPlayers && !players_.record(player)) {
        throw Refusal(401, "a token that nobody has");
    }
    return player;
}

std::string Endpoints::answer(const std::string& path, const Form& form, const std::string& number) {
    const Row& row = rowFor(path);
    const std::string* data = form.find("data");
    const std::lock_guard lock(mutex_);
    try {
        Call call{form, data ? parseObject(Encryption().decipherRequest(*data)) : Json::object()};
        std::istringstream(number) >> call.number >> call.attempt;
        Database::Transaction transaction(database_);
        call.player = playerOf(row, path, form);
        const std::string reply = compactJson((this->*row.handler)(call));
        transaction.commit();
        return reply;
    } catch (const DocumentError& error) {
        throw Refusal(400, error.what());
    } catch (const CipherError& error) {
        throw Refusal(400, error.what());
    }
}

Json Endpoints::playerRecord(const std::string& player) {
    const std::lock_guard lock(mutex_);
    return players_.record(player).value_or(Json());
}

void Endpoints::sendToInbox(const std::string& player, const Json& award, const Json& item) {
    const std::lock_guard lock(mutex_);
    players_.addToInbox(player, item, award);
}

const GameDocument& Endpoints::game() const {
    if (!document_.isLoaded()) throw Refusal(503, "there is no game data");
    return document_;
}

double Endpoints::now() const {
    if (options_.secondsSinceEpoch) return options_.secondsSinceEpoch();
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

Json Endpoints::gameData(const Call&) { return {{"game_data", game().packed()}}; }
Json Endpoints::liveEvents(const Call&) { return {{"live_ops_events", calendar_.events(now())}}; }
Json Endpoints::machineTable(const Call&) { return {{"gen2_slot_machines", document_.machineRows()}}; }
Json Endpoints::jackpotData(const Call&) { return {{"pj_data", jackpots_.snapshot(now())}}; }

Json Endpoints::takeChanges(const Call& call, Json record) {
    alignMachines(record, game().machineKeys());
    Json changes = readObject(call.body, "playerDeltas", Json::object());
    changes["exchange"] = {{"attempt", call.attempt}};
    const Json taken = call.number.empty() ? Json() : players_.taken(call.player, call.number);
    if (const auto added = newChanges(changes, taken)) {
        foldChanges(record, *added);
        adoptDeviceState(record, readObject(call.body, "playerData", Json::object()));
        if (!call.number.empty()) players_.setTaken(call.player, call.number, changes);
    }
    players_.save(call.player, record);
    return record;
}

// Whether the player gets what is given once in that time. A device that repeats the number of a granted
// claim has not received it.
bool Endpoints::grant(const Call& call, const std::string& kind, double seconds) {
    const std::string numbered = kind + " " + call.number;
    if (!call.number.empty() && players_.lastClaim(call.player, numbered, now())) return true;
    const std::optional<double> last = players_.lastClaim(call.player, kind, now());
    if (last && std::floor(now()) - *last < seconds) return false;
    players_.setClaim(call.player, kind, std::floor(now()));
    if (!call.number.empty()) players_.setClaim(call.player, numbered, now());
    return true;
}

// The device adds it to the wallet and reports it as a change.
double Endpoints::connectBonus(const Call& call) {
    const double bonus = game().connectBonusChips();
    if (bonus <= 0 || !readBool(call.body, "requestFBConnectBonus", false)) return 0;
    return grant(call, "connect", onceInALife) ? bonus : 0;
}

Json Endpoints::playerAndGameData(const Call& call) {
    Json record = players_.record(call.player).value_or(newPlayerRecord(game().initialChips()));
    record = takeChanges(call, std::move(record));
    return {{"token", call.player},
            {"FBConnectBonusChipsAward", connectBonus(call)},
            {"player_data", compactJson(record)},
            {"game_data", game().packed()},
            {"mobileID", ""}};
}

Json Endpoints::synchronise(const Call& call) {
    return {{"player_data", takeChanges(call, *players_.record(call.player))}};
}

std::string Endpoints::pictureAddress(const std::string& resourceId) const {
    const std::string file = readText(document_.itemPictures(), resourceId, "chips.png");
    return "https://" + address_ + "/s/corvel/i/collection_items/" + file;
}

void Endpoints::addDailyGift(const std::string& player) {
    const std::optional<double> last = players_.lastClaim(player, "gift", now());
    if (last && now() - *last < daySeconds) return;
    players_.setClaim(player, "gift", now());
    const double count = std::floor(game().initialChips() * giftShare);
    const std::optional<std::string> sender = players_.friendOf(player);
    const std::string message =
        fmt::format("{} ${}!", sender ? "A friend sent you" : "The house sent you", grouped(count));
    players_.addToInbox(player, {{"message", message}, {"from", sender.value_or("fb:house")}}, chips(count));
}

Json Endpoints::inbox(const Call& call) {
    addDailyGift(call.player);
    Json list = Json::array();
    for (const Players::InboxItem& entry : players_.inbox(call.player)) {
        const std::string resource = entry.award.empty() ? "" : entry.award.begin().key();
        list.push_back({{"id", entry.id},
                        {"action", readText(entry.item, "action", "gift")},
                        {"cta", readText(entry.item, "cta", "ACCEPT")},
                        {"message", readText(entry.item, "message", "A gift for you!")},
                        {"item", {{"imageURL", readText(entry.item, "imageURL", pictureAddress(resource))}}},
                        {"from", {{"extID", readText(entry.item, "from", "fb:house")}}},
                        {"payload", entry.payload},
                        {"payloadToken", entry.payloadToken}});
    }
    return {{"inbox_items", list}};
}

// The award enters the server's record here, so the device adds it to its copy and reports nothing.
Json Endpoints::award(const std::string& player, const Players::InboxItem& item) {
    const std::optional<Json> award = players_.takeFromInbox(player, item);
    if (!award || award->empty()) return Json::object();
    Json record = *players_.record(player);
    awardResources(record, *award);
    players_.save(player, record);
    return {{"resourcesChanged", *award}};
}

Json Endpoints::acceptInboxItem(const Call& call) {
    return award(call.player, {readText(call.body, "rid"),
                               readText(call.body, "payload"),
                               readText(call.body, "payloadToken"),
                               {},
                               {}});
}

Json Endpoints::acceptRequest(const Call& call) {
    return award(call.player,
                 {call.form.text("rid"), call.form.text("payload"), call.form.text("payloadToken"), {}, {}});
}

Json Endpoints::claimPeriodic(const Call& call, const char* kind, double seconds, double bonus) {
    if (grant(call, kind, seconds)) return {{"bonus", bonus}};
    return {{"message", "already collected"},
            {"collected", players_.lastClaim(call.player, kind, now()).value()},
            {"currentServerTime", std::floor(now())}};
}

Json Endpoints::claimDailyBonus(const Call& call) {
    return claimPeriodic(call, "daily", daySeconds, game().periodicBonusChips("Daily_Bonus_Chips"));
}

Json Endpoints::claimWeeklyBonus(const Call& call) {
    return claimPeriodic(call, "weekly", weekSeconds, game().periodicBonusChips("Weekly_Bonus_Chips"));
}

Json Endpoints::claimPromoCode(const Call& call) {
    const std::string code = call.form.text("promocode");
    const auto found = options_.promoCodes.find(code);
    if (found == options_.promoCodes.end() || !grant(call, "promo " + code, onceInALife)) {
        return {{"message", "invalid code"}};
    }
    return {{"bonus", found->second}};
}

Json Endpoints::claimFriendBarGift(const Call& call) {
    const std::string sender = call.form.text("posterID");
    if (sender == call.player || !Players::isName(sender) || !players_.record(sender)) {
        return {{"message", "This gift is no longer there."}};
    }
    return {{"message", "Your friend will be glad that you dropped by!"}};
}

Json Endpoints::winToken(const Call&) { return {{"winToken", newGuid()}}; }
Json Endpoints::resources(const Call& call) {
    return {{"resources", players_.record(call.player)->at("resources")}};
}
Json Endpoints::superSpins(const Call& call) {
    return {{"bonusWheelSuperSpins", players_.record(call.player)->at("bonusWheelSuperSpins")}};
}

JackpotPlayer Endpoints::jackpotPlayer(const Call& call) const {
    return {call.player.empty() ? "Guest" : call.player.substr(3), readText(call.body, "slotMachineID")};
}

// A won jackpot of a signed-in player is credited here, a guest's on the device.
void Endpoints::credit(const std::string& player, double won) {
    if (player.empty() || won <= 0) return;
    Json record = *players_.record(player);
    awardResources(record, chips(won));
    players_.save(player, record);
}

// A device that repeats the number of a bet or a won pot has not received the answer: it gets the same one.
double Endpoints::playOnce(const Call& call, const std::function<double()>& play) {
    const std::string owner = call.player.empty() ? readText(call.body, "IDFA", "") : call.player;
    const bool isNumbered = !call.number.empty() && (!call.player.empty() || Players::isDevice(owner));
    const std::string exchange = "jackpot " + call.number;
    const Json known = isNumbered ? players_.taken(owner, exchange) : Json();
    if (!known.is_null()) return readDouble(known, "won", 0);
    const double won = play();
    credit(call.player, won);
    if (isNumbered) players_.setTaken(owner, exchange, {{"won", won}});
    return won;
}

Json Endpoints::playTierJackpot(const Call& call) {
    const double won = playOnce(
        call, [&] { return jackpots_.playTier(readDouble(call.body, "bet"), jackpotPlayer(call), now()); });
    return {{"pj_data", jackpots_.snapshot(now())}, {"mega_pj_payout", won}};
}

Json Endpoints::collectMachineJackpot(const Call& call) {
    const double won = playOnce(call, [&] { return jackpots_.collectMachine(jackpotPlayer(call), now()); });
    return {{"pj_data", jackpots_.snapshot(now())}, {"pj_payout", won}};
}

Json Endpoints::feedMachineJackpot(const Call& call) {
    jackpots_.feedMachine(jackpotPlayer(call).machineKey, readDouble(call.body, "deltaSpins"), now());
    return {{"pj_data", jackpots_.snapshot(now())}};
}

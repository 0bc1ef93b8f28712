// Random lives of players against a server that misbehaves on purpose, with a simple book of what each player
// owns beside them. Nothing may be lost, doubled or invented, whatever fails in whatever order: requests and
// replies get lost or come late, and the app dies between any two writes, those of the settings included.
#include <cstdlib>
#include <iostream>
#include <set>

#include "data/data_fixture.h"
#include "data/player_records.h"
#include "server/player_record.h"

namespace {

// What a player owns.
struct Wallet {
    double chips = 100000, pool = 0;
    std::int64_t items = 0, spins = 0, superSpins = 0;
    int collectionLevel = 0, freeSpins = 0;
    bool gotBonus = false;
    bool operator==(const Wallet&) const = default;
};
std::ostream& operator<<(std::ostream& out, const Wallet& wallet) {
    return out << "chips " << wallet.chips << ", pool " << wallet.pool << ", items " << wallet.items
               << ", spins " << wallet.spins << ", super spins " << wallet.superSpins << ", level "
               << wallet.collectionLevel << ", free spins " << wallet.freeSpins << ", bonus "
               << wallet.gotBonus;
}

constexpr int machine = 12;
constexpr const char* item = "Resource.A";
constexpr double signInAward = 7000;  // once in a life

Wallet shownWallet() {
    const PlayerData& player = PlayerData::instance();
    const Json items = player.resources();
    return {player.chips(),
            player.bonusPoolChipsForSlotMachine(machine),
            static_cast<std::int64_t>(numberOf(items, item)),
            static_cast<std::int64_t>(player.totalSpins()),
            player.bonusWheelSuperSpins(),
            player.levelForSlotMachine(machine),
            player.freeSpins(machine),
            player.awardedBonusForSlotMachine(machine)};
}

class PlayerPropertyTest : public DataTest, public ::testing::WithParamInterface<std::uint64_t> {
protected:
    ~PlayerPropertyTest() override { dropGame(); }  // while its disk still exists
    void live(std::uint64_t seed, int steps);
    std::vector<std::string> story;

private:
    Random chance{1};
    std::map<std::string, Json> records;    // the server's
    std::map<std::string, Wallet> wallets;  // the book; "" is the guest
    std::string who;
    bool isPlaying = false;
    int tokens = 0;  // the device's, whoever plays
    std::map<std::string, std::string> files;
    std::string settingsThen;  // when the last of these was written
    std::shared_ptr<int> writesLeft;
    static constexpr int plenty = 1 << 30;
    int room = plenty;                   // for so many files; then writing fails
    std::map<std::string, Json> taken;   // by the server, by the number of the exchange
    std::map<std::string, Json> awards;  // the exchange under which the server has granted it
    std::set<std::string> awarded;       // who has it
    std::vector<Asked> late;             // given up by the app, and still on their way

    int draw(int below) { return chance.randomInt(0, below); }
    Wallet& mine() { return wallets[who]; }
    PlayerData& player() { return PlayerData::instance(); }
    void tell(std::string what) { story.push_back(std::move(what)); }

    void useMemoryAsDisk();
    void fillDisk();
    void playOneThing();
    void answerOne();
    void loseSight(const Asked& request);
    void arriveLate();
    Json& serverRecord(const std::string& ident);
    std::string serve(const Asked& request);
    void leave();
    bool answerStart();
    void enter();
    void expectAward();
    void kill();
    void reviveSettings(const std::string& text);
    Wallet storedWallet();
    void settle();
    void check(const char* when);
};

// A disk that can die between any two writes of the running process.
void PlayerPropertyTest::useMemoryAsDisk() {
    writesLeft = std::make_shared<int>(plenty);
    const auto mayWrite = [this, left = writesLeft] {
        if (*left == 0) return false;
        if (--*left < plenty / 2) settingsThen = readFile(folder + "settings.json");
        return true;
    };
    Disk disk;
    disk.exists = [this](const std::string& path) { return files.contains(path); };
    disk.read = [this](const std::string& path) { return files.at(path); };
    disk.write = [this, mayWrite](const std::string& path, const std::string& text) {
        if (room == 0) throw std::runtime_error("no space left");
        if (room < plenty) --room;
        if (mayWrite()) files[path] = text;
    };
    disk.remove = [this, mayWrite](const std::string& path) {
        if (mayWrite()) files.erase(path);
    };
    disk.move = [this, mayWrite](const std::string& from, const std::string& to) {
        if (mayWrite()) files[to] = files.extract(from).mapped();
    };
    PlayerFiles::currentDisk() = disk;
}

void PlayerPropertyTest::playOneThing() {
    Wallet& wallet = mine();
    const int amount = 1 + draw(500);
    switch (draw(12)) {
        case 0:
        case 1: {
            const int win = draw(3) == 0 ? amount * 7 : 0;
            player().deductBet(amount, machine);
            player().addPayout(win, false, machine);
            player().incrementSpins();
            player().incrementLifetimeSpinsForSlotMachine(machine);
            wallet.chips += win - amount, ++wallet.spins;
            tell("spins for " + std::to_string(amount));
            break;
        }
        case 2:
            if (player().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(draw(5)), machine) &&
                player().bonusPoolSymbolsForSlotMachine(machine)->size() == 1) {
                wallet.pool += GameData::instance().startingBonusPoolChipsForSlotMachine(
                    machine, wallet.collectionLevel);
            }
            player().addBonusPoolChips(amount, machine);
            wallet.pool += amount;
            tell("fills the pool");
            break;
        case 3:
            player().addFreeChips(player().bonusPoolChipsForSlotMachine(machine), false);
            player().clearBonusPoolForSlotMachine(machine);
            wallet.chips += std::exchange(wallet.pool, 0);
            tell("is paid the pool");
            break;
        case 4:
            player().addResourceIDs({item, item});
            wallet.items += 2;
            tell("finds items");
            break;
        case 5: {
            const Json before = player().resources();
            if (wallet.collectionLevel >= 5) break;
            player().consumeResources({{item, 3}});
            const double spent = numberOf(before, item) - numberOf(player().resources(), item);
            player().setLevel(wallet.collectionLevel + 1, machine);
            wallet.items -= static_cast<std::int64_t>(spent), ++wallet.collectionLevel;
            EXPECT_LE(spent, 3);
            tell("buys a level for " + std::to_string(spent) + " items");
            break;
        }
        case 6:
            if (!player().awardedBonusForSlotMachine(machine)) {
                player().setAwardedBonusForSlotMachine(machine);
                player().addFreeChips(3000, false);
                wallet.chips += 3000, wallet.gotBonus = true;
                tell("gets the machine's bonus");
            }
            break;
        case 7:
            player().addFreeChips(50000, false);
            player().addPurchase(5);
            wallet.chips += 50000;
            tell("buys chips");
            break;
        case 8:
            player().addFreeSpins(3, machine);
            wallet.freeSpins += 3;
            tell("wins free spins");
            break;
        case 9:
            player().grantFreeSpinTokens(2, "Bonus_FS_Tokens");
            tokens += 2;
            tell("gets tokens");
            break;
        case 10:
            if (tokens == 0) break;
            player().deductFreeSpinToken();
            player().addPayout(amount, false, machine);
            --tokens, wallet.chips += amount;
            tell("plays a token");
            break;
        default:
            player().awardBonusWheelSuperSpin();
            ++wallet.superSpins;
            tell("buys a super spin");
    }
    player().save();
}

Json& PlayerPropertyTest::serverRecord(const std::string& ident) {
    Json& record = records.try_emplace(ident, newPlayerRecord(100000)).first->second;
    alignMachines(record, GameData::instance().slotMachineKeys());
    return record;
}

// What the real server does with a request that reaches it.
std::string PlayerPropertyTest::serve(const Asked& request) {
    if (request.what == "gameData") return R"({"game_data":""})";
    if (request.what != "sync" && request.what != "load") return "{}";
    Json& record = serverRecord(request.ident);
    Json& before = taken[request.playerDeltas["exchange"]["id"]];
    if (const auto changes = newChanges(request.playerDeltas, before)) {
        foldChanges(record, *changes);
        adoptDeviceState(record, request.playerData);
        before = request.playerDeltas;
    }
    if (request.what == "sync") return syncReply(record);
    const Json& number = request.playerDeltas["exchange"]["id"];
    const bool isGranted = awards.try_emplace(request.ident, number).first->second == number;
    return compactJson({{"token", request.ident},
                        {"FBConnectBonusChipsAward", isGranted ? signInAward : 0},
                        {"player_data", compactJson(record)},
                        {"game_data", ""}});
}

void PlayerPropertyTest::answerOne() {
    if (asked.empty()) return;
    const auto which = asked.begin() + draw(static_cast<int>(asked.size()));  // in any order
    const Asked request = std::move(*which);
    asked.erase(which);
    if (draw(3) > 0) {
        std::string reply = serve(request);
        if (request.what == "sync" && draw(4) == 0) {
            reply =
                std::vector<std::string>{"{}", R"({"player_data":null})", R"({"player_data":{"chips":1}})",
                                         R"({"player_data":"<html>"})"}[static_cast<std::size_t>(draw(4))];
        }
        tell(request.what + " of " + request.ident + " is answered");
        request.reply(reply);
        if (draw(4) == 0) request.reply(draw(2) ? reply : "FAILED_MSG");  // and once more
        return;
    }
    const std::vector<std::string> failures = {"FAILED_MSG", "FAILURE", "<html>busy</html>", "[1,2"};
    tell(request.what + " of " + request.ident + " fails");
    loseSight(request);
    request.reply(failures[static_cast<std::size_t>(draw(4))]);
}

// Nobody knows what becomes of a request without a reply.
void PlayerPropertyTest::loseSight(const Asked& request) {
    const int fate = draw(3);
    if (fate == 0) serve(request), tell("  yet it was handled");
    if (fate == 1) late.push_back(request), tell("  and is late");
}
void PlayerPropertyTest::arriveLate() {
    if (late.empty()) return;
    const auto which = late.begin() + draw(static_cast<int>(late.size()));
    serve(*which);
    tell("a late " + which->what + " of " + which->ident + " arrives");
    late.erase(which);
}

void PlayerPropertyTest::leave() {
    tell("leaves");
    if (draw(2)) Player::instance().signOutOfFacebook();
    resetGame();
    isPlaying = false;
}

// Mostly; false when nothing was answered.
bool PlayerPropertyTest::answerStart() {
    const auto own = std::find_if(asked.begin(), asked.end(), [&](const Asked& one) {
        return one.ident == who && one.what == (who.empty() ? "gameData" : "load");
    });
    if (own == asked.end() || draw(3) == 0) return false;
    const Asked start = std::move(*own);
    asked.erase(own);
    const bool works = draw(4) > 0;
    tell(works ? "the start works" : "the start fails");
    if (!works) loseSight(start);
    start.reply(works ? serve(start) : "FAILED_MSG");
    return true;
}

void PlayerPropertyTest::enter() {
    who = std::vector<std::string>{"", "fb:1", "fb:2"}[static_cast<std::size_t>(draw(3))];
    tell("enters as " + (who.empty() ? "guest" : who));
    if (room == plenty && draw(8) == 0) {  // the store delivers what was bought before
        player().addFreeChips(50000, false);
        player().save();
        mine().chips += 50000;
        tell("has bought chips");
    }
    const int returns = returnsToLogin;
    who.empty() ? startAsGuest() : startAs(who);
    while (!answerStart()) {  // older requests may be answered first, and some have to be
        answerOne();
        if (returns != returnsToLogin ||
            (who.empty() ? player().haveRemoteGameData() : player().haveRemotePlayerData()))
            break;
    }
    isPlaying = returns == returnsToLogin && (who.empty() || player().haveRemotePlayerData());
    if (!isPlaying && returns == returnsToLogin) resetGame();
    if (isPlaying) expectAward();
}

void PlayerPropertyTest::expectAward() {
    if (!who.empty() && awarded.insert(who).second) mine().chips += signInAward;
}

// What happens meanwhile is stored once there is room again.
void PlayerPropertyTest::fillDisk() {
    room = draw(6);
    tell("the disk has room for " + std::to_string(room));
    if (draw(2)) {
        leave();
        enter();
    }
    for (int i = 0; i < 4 && isPlaying; ++i) {
        const int what = draw(3);
        what == 0 ? playOneThing() : what == 1 ? player().sync() : answerOne();
        check("on a full disk");
    }
    room = plenty;
    tell("there is room again");
    EXPECT_TRUE(player().save());
    if (!isPlaying) resetGame();  // else the last player would get what is bought before the next start
}

// The app dies, perhaps between two writes: replies that are due never come, and requests under way reach the
// server or do not.
void PlayerPropertyTest::kill() {
    const Wallet before = mine();
    const int tokensBefore = tokens;
    const std::size_t requests = asked.size();
    bool diedAtWork = false, isFlushed = true;
    if (draw(2)) {
        settings().flush();
        settingsThen = readFile(folder + "settings.json");
        *writesLeft = draw(9);
        playOneThing();
        if (draw(2)) player().sync();
        if (draw(3) == 0) PlayerData::Reset();
        diedAtWork = *writesLeft == 0;
        isFlushed = !diedAtWork && draw(2);
    }
    tell(diedAtWork ? "the app dies at work" : "the app dies");
    *writesLeft = 0;
    std::vector<Asked> underWay = std::exchange(asked, {});
    for (Asked& request : underWay) request.reply = nullptr;
    PlayerData::Reset();
    reviveSettings(isFlushed ? readFile(folder + "settings.json") : settingsThen);
    GameData::Reset();
    GameData::instance().useDocument(smallDocument());
    useMemoryAsDisk();
    isPlaying = false;

    const Wallet after = mine();
    const int tokensAfter = tokens;
    mine() = storedWallet();
    tokens = player().freeSpinTokens();
    EXPECT_TRUE((mine() == before && tokens == tokensBefore) || (mine() == after && tokens == tokensAfter))
        << mine() << ", tokens " << tokens << "\n is neither\n"
        << before << ", tokens " << tokensBefore << "\n nor\n"
        << after << ", tokens " << tokensAfter;
    for (std::size_t i = 0; i < underWay.size(); ++i) {
        const bool wasAsked = !diedAtWork || i < requests;
        if (wasAsked) loseSight(underWay[i]);
    }
}

// What was not written died with the app.
void PlayerPropertyTest::reviveSettings(const std::string& text) {
    settings().clear();
    const Json stored = parseObject(text);
    for (const auto& [key, value] : stored.items())
        value.is_string() ? settings().setText(key, value.get<std::string>())
                          : settings().setInt(key, value.get<std::int64_t>());
    settings().flush();
}

// What the files say the player owns, before the server is asked.
Wallet PlayerPropertyTest::storedWallet() {
    who.empty() ? startAsGuest() : startAs(who);
    const Wallet wallet = shownWallet();
    take(who.empty() ? "gameData" : "load").reply("FAILED_MSG");
    asked.clear();
    return wallet;
}

void PlayerPropertyTest::check(const char* when) {
    if (!isPlaying) return;
    ASSERT_EQ(shownWallet(), mine()) << when << " of " << who;
    ASSERT_EQ(player().freeSpinTokens(), tokens) << when << " of " << who;
}

// Everybody comes back once while the server behaves; then all books must agree.
void PlayerPropertyTest::settle() {
    if (isPlaying) resetGame();
    for (const std::string& ident : {"fb:1", "fb:2", ""}) {
        while (!asked.empty()) {
            const Asked request = std::move(asked.front());
            asked.erase(asked.begin());
            loseSight(request);
            request.reply(request.what == "sync" || request.what == "load" ? "FAILED_MSG" : "{}");
        }
        if (PlayerData::exists()) resetGame();
        who = ident;
        who.empty() ? startAsGuest() : startAs(who);
        for (int i = 0; i < 20 && !asked.empty(); ++i) {
            const Asked request = std::move(asked.front());
            asked.erase(asked.begin());
            request.reply(serve(request));
            arriveLate();
            if (i < 10) player().sync();
        }
        expectAward();
        ASSERT_EQ(shownWallet(), mine()) << "in the end, " << (who.empty() ? "guest" : who);
        if (!who.empty()) {
            EXPECT_EQ(numberOf(records[who], "chips"), mine().chips) << "the server's, " << who;
            EXPECT_EQ(numberOf(records[who]["resources"], item), mine().items) << "the server's, " << who;
        }
    }
}

void PlayerPropertyTest::live(std::uint64_t seed, int steps) {
    chance = Random(seed);
    useMemoryAsDisk();
    room = plenty;
    resetGame();
    settings().clear();
    settings().flush();
    tokens = 0;
    files.clear(), records.clear(), taken.clear(), late.clear();
    awards.clear(), awarded.clear();
    wallets.clear(), asked.clear(), story.clear();
    isPlaying = false;
    for (int step = 0; step < steps && !HasFatalFailure(); ++step) {
        if (!isPlaying) {
            enter();
        } else {
            const int what = draw(21);
            if (what < 9)
                playOneThing();
            else if (what < 13)
                player().sync(), tell("synchronises");
            else if (what < 17)
                answerOne();
            else if (what < 18)
                arriveLate();
            else if (what < 19)
                leave();
            else if (what < 20)
                kill();
            else
                fillDisk();
        }
        if (isPlaying && !PlayerData::exists()) isPlaying = false;
        check("after a step");
    }
    if (!HasFatalFailure()) settle();
}

constexpr std::uint64_t livesAtOnce = 250;  // of 2000, so that they can be shared out

}  // namespace

TEST_P(PlayerPropertyTest, NobodyLosesOrGainsByFailures) {
    const auto number = [](const char* name, std::uint64_t fallback) {
        const char* text = std::getenv(name);
        return text ? std::strtoull(text, nullptr, 10) : fallback;
    };
    const std::uint64_t first = number("PLAYER_SEED", GetParam());
    const std::uint64_t count = number("PLAYER_SEQUENCES", std::getenv("PLAYER_SEED") ? 1 : livesAtOnce);
    for (std::uint64_t seed = first; seed < first + count; ++seed) {
        live(seed, 60);
        if (!HasFailure()) continue;
        std::cout << "PLAYER_SEED=" << seed << std::endl;
        for (const std::string& line : story) std::cout << "  " << line << std::endl;
        return;
    }
    RecordProperty("sequences", static_cast<int>(count));
}

INSTANTIATE_TEST_SUITE_P(Lives, PlayerPropertyTest, ::testing::Range<std::uint64_t>(1, 2001, livesAtOnce));

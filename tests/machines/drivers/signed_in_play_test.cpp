// A signed-in player in the same hands, with the real server behind a network that loses and delays requests
// and answers or puts an error of its own in their place, and a second device that plays, too. The bets play
// for the shared jackpot. In the end the game and the server agree on what all of it has come to.
#include <set>

#include "base/files.h"
#include "base/random.h"
#include "data/data_links.h"
#include "data/player.h"
#include "data/player_data.h"
#include "machines/drivers/booked_play.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/mega_jackpot.h"
#include "net/url_request.h"
#include "server/endpoints.h"

namespace {

const std::string jackpotRequest = "/ios_update_mega_progressive_jackpot", signInRequest = "/ios_content",
                  ident = "fb:1";
constexpr double wonElsewhere = 250;

// Requests are handled when they are due, and may outlive the process that sent them.
struct Underway {
    engine::WebCall call;
    engine::WebRequest answer;
    int dueFrame;
    bool isLost, isAnswerLost, isErrorSent;
};

class SignedInPlay : public BookedPlay, public ::testing::WithParamInterface<int> {
protected:
    SignedInPlay() {
        chance = Random(static_cast<std::uint64_t>(GetParam()));
        document["megaPJDefs"] = {{{"min_bet", 1}, {"key", "bronze"}}};
        document["syncInterval"] = 3;
        useDocument();
        writeFile(stage->folder() + "game.json", compactJson(document));
        game = GameDocument(stage->folder() + "game.json");
        options.secondsSinceEpoch = [this] { return 1e9 + frame; };
        server = [this](const engine::WebCall& call, const engine::WebRequest& answer) {
            const int delay = isNetworkGood ? 0 : chance.randomInt(0, 120),
                      fate = isNetworkGood ? 10 : chance.randomInt(0, 10);
            underway.push_back({call, answer, frame + delay, fate < 1 || fate == 4, fate < 3, fate < 5});
        };
    }

    void checkBooks() override {
        bookNewSpin();
        ++frame;
        for (std::size_t i = 0; i < underway.size(); ++i) {
            if (underway[i].dueFrame > frame) continue;
            const Underway request = underway[i];
            underway.erase(underway.begin() + static_cast<std::ptrdiff_t>(i--));
            const std::string reply = request.isLost ? "" : handle(request.call);
            const bool arrives = request.isErrorSent || !reply.empty();
            const std::string body = request.isErrorSent ? R"({"error":"busy"})" : reply;
            request.answer.finish(arrives && !request.isAnswerLost
                                      ? engine::WebReply{.ok = true, .status = 200, .body = body}
                                      : engine::WebReply{.status = 200});
        }
    }

    std::string handle(const engine::WebCall& call) {
        std::string form, number;
        for (const auto& [name, value] : call.fields)
            form += "&" + engine::urlEscape(name) + "=" + engine::urlEscape(value);
        for (const auto& [name, value] : call.headers)
            if (name == "X-Request-Number") number = value;
        const auto path = call.url.find("/corvel");
        if (path == std::string::npos) return "";  // reports of how the game is played
        const bool isBet = call.url.ends_with(jackpotRequest);
        if (isBet) database.run("UPDATE jackpots SET value=3");  // so that many win
        const std::string reply =
            endpoints.answer(call.url.substr(path), Form::parse(form.substr(1)), number);
        if (number.empty() && call.url.ends_with("/ios_sync")) expected += wonElsewhere;
        if (isBet) jackpots[number] = readDouble(parseObject(reply), "mega_pj_payout");
        return reply;
    }

    void signIn() {
        for (Underway& request : underway) request.answer = {};  // of a process that is dead
        DataLinks& links = dataLinks();
        links.requests = DataLinks().requests;
        links.backToLogin = [] {};
        links.signedInUser = [user = std::make_shared<FacebookUserData>()] { return user; };
        links.signedInUser()->extID = ident;
        while (!PlayerData::instance().haveRemotePlayerData()) {
            Player::instance().onFacebookSignedInWithIdent(ident, "", "", "", "", "", "");
            player().waitFor("an answer", [] { return !PlayerData::instance().isSyncing(); });
        }
        useDocument();
    }

    void reopen() override {
        if (!PlayerState::instance().haveRemotePlayerData()) signIn();
        if (!machine) open(GetParam(), "ThemedMachine");
    }

    void bookNewSpin() override {
        const auto spin = machine ? machine->runningSpin() : nullptr;
        if (!spin || !seen.insert(spin).second) return;
        ++spins;
        if (spin->paidBy == SpinPaidBy::Bet) expected -= spin->totalBet;
        expected += spin->payout + spin->prize + (spin->levelledUp ? levelUpReward() : 0);
    }

    void answerWhatIsAsked() override {
        for (const char* name : {"CollectReward", "JackpotStage"}) tapNamed(name);
        if (machine) tap(machine->screen.lowChips->findBelow("CloseButton"));
    }
    void stopAutoSpin() override { machine->enableOrDisableAutoSpin(false); }
    bool isAtRest() override { return isReady(); }

    void act() override {
        const std::vector<std::function<void()>> others{
            [this] { player().hold(machine->screen.spin.button->node(), .7); },
            [this] { player().backKey(); },
            [this] { killAndReturn(); },
            [this] { answerWhatIsAsked(); },
            [this] { playElsewhere(); },
        };
        const auto choice = static_cast<std::size_t>(chance.randomInt(0, 12));
        choice < others.size() ? others[choice]() : tap(&machine->screen.spin.button->node());
    }

    void playElsewhere() {
        URLRequest::syncDataForPlayerWithToken(ident, Json::object(), {{"deltaChips", wonElsewhere}});
    }

    // What got no answer comes with later bets, or is asked for by the lobby.
    void settle() {
        isNetworkGood = true;
        killAndReturn();
        collectTierJackpots();
        play(1);
        for (int bets = 0; bets < 50 && !(isReady() && wallet().openClaims("").empty()); ++bets) {
            machine->SpinReels();
            player().waitFor("the end of the spin", [this] { return answerWhatIsAsked(), isReady(); }, 900);
        }
        play(10);  // the other device may still be heard
        PlayerState::instance().sync();
        play(1);
    }

    GameServerOptions options;
    GameDocument game;
    Database database{stage->folder() + "players.db"};
    Endpoints endpoints{options, database, game};
    std::vector<Underway> underway;
    std::map<std::string, double> jackpots;  // what each numbered bet has won
    std::set<std::shared_ptr<const SpinTicket>> seen;
    int frame = 0;
    bool isNetworkGood = false, isHeld = false;
};

TEST_P(SignedInPlay, theGameAndTheServerAgreeInTheEnd) {
    playAtRandom(spinsToPlay());
    settle();
    for (const auto& [number, chips] : jackpots) expected += chips;
    EXPECT_GT(killsInSpin, 0);
    EXPECT_TRUE(wallet().openClaims("").empty()) << "a bet never heard what it has won";
    EXPECT_EQ(wallet().chips(), expected);
    EXPECT_EQ(readDouble(endpoints.playerRecord(ident), "chips"), expected);
}

// The answer to a won bet and the record of the next sign-in are both on their way, and either may come
// first.
TEST_P(SignedInPlay, aJackpotIsPaidOnceToAWinnerWhoSignsInAgain) {
    isNetworkGood = true;
    std::map<std::string, std::pair<engine::WebRequest, std::string>> onTheWay;
    server = [&, straight = server](const engine::WebCall& call, const engine::WebRequest& answer) {
        for (const std::string& path : {jackpotRequest, signInRequest})
            if (isHeld && call.url.ends_with(path)) return void(onTheWay[path] = {answer, handle(call)});
        straight(call, answer);
    };
    const auto arrive = [&](const std::string& path) {
        const auto& [request, body] = onTheWay.at(path);
        request.finish({.ok = true, .status = 200, .body = body});
        play(.1);
    };
    for (const auto& [first, second] :
         {std::pair(jackpotRequest, signInRequest), std::pair(signInRequest, jackpotRequest)}) {
        SCOPED_TRACE(first + " is answered first");
        reopen();
        isHeld = true;
        for (double won = 0; won == 0;) {
            machine->SpinReels();
            player().waitFor("the end of the spin", [this] { return answerWhatIsAsked(), isReady(); }, 900);
            won = readDouble(parseObject(onTheWay.at(jackpotRequest).second), "mega_pj_payout");
            if (won == 0) arrive(jackpotRequest);
        }
        destroy(machine->node());
        PlayerData::Reset();
        Player::instance().onFacebookSignedInWithIdent(ident, "", "", "", "", "", "");
        play(.1);
        arrive(first);
        arrive(second);
        isHeld = false;
        useDocument();
        collectTierJackpots();  // as the lobby does
        play(1);
        PlayerState::instance().sync();
        play(1);
        double due = expected;
        for (const auto& [number, chips] : jackpots) due += chips;
        EXPECT_EQ(wallet().chips(), due);
        EXPECT_EQ(readDouble(endpoints.playerRecord(ident), "chips"), due);
        EXPECT_TRUE(wallet().openClaims("").empty());
    }
}

INSTANTIATE_TEST_SUITE_P(Machines, SignedInPlay, ::testing::Range(41, 43));

}  // namespace

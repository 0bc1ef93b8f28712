#include "machines/parts/mega_jackpot.h"

#include <fmt/format.h>

#include "base/number_text.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/game_feeds.h"
#include "data/player_identity.h"
#include "data/player_wallet.h"
#include "engine/routine.h"
#include "machines/parts/win_overlays.h"
#include "net/url_request.h"

namespace {

// "bet for a jackpot tier 43 500 1": machine, bet, and which of several that are under way.
constexpr std::string_view tierBet = "bet for a jackpot tier ";

// First come those whose answer was lost: they keep their numbers.
std::string nextClaim(int slotMachineIndex, double bet) {
    const PlayerWallet& wallet = PlayerWallet::instance();
    const auto open = wallet.openClaims(tierBet);
    for (const auto& [claim, number] : open)
        if (!wallet.claimsUnderway.contains(number)) return claim;
    for (int i = 1;; ++i) {
        std::string claim = fmt::format("{}{} {} {}", tierBet, slotMachineIndex, plainNumber(bet), i);
        if (!open.contains(claim)) return claim;
    }
}

Json tierWinners() { return GameFeeds::instance().megaProgressiveJackpotLeaderboard(); }

}  // namespace

// Money first: jackpots that cannot be read take none of it away.
JackpotWin takeJackpot(const Json& answer, double chips, const JackpotClaim& claim) {
    // The record that a sign-in waits for may hold it already, and nobody could tell. It is asked for again.
    if (PlayerIdentity::instance().isSigningIn()) return {};
    PlayerWallet& wallet = PlayerWallet::instance();
    if (!wallet.closeClaim(claim.name, claim.number)) return {};
    JackpotWin win{chips};
    if (win.chips > 0) wallet.awardClaimed(win.chips, claim.number);
    const Json* jackpots = findMember(answer, "pj_data");
    guarded("jackpots", [&] {
        if (!jackpots) return;
        GameFeeds::instance().setProgressiveJackpotData(*jackpots);
        const Json winners = claim.winners();
        if (win.chips > 0 && !winners.empty()) win.winner = winners.front();
    });
    return win;
}

namespace {

// A busy server's excuse is a document, too, and must not close the claim of a won jackpot.
bool speaksOfBet(const Json& answer) {
    return findMember(answer, "mega_pj_payout") || findMember(answer, "pj_data");
}

// As it was the first time: a server knows a request by all that it says. The number is stored by the next
// `save`: that of a bet with the credit of its spin.
void ask(const std::string& claim, ShowJackpot show) {
    const std::vector<std::string> words = split(claim.substr(tierBet.size()), ' ');
    const bool isKnown = words.size() == 3;  // earlier versions noted neither machine nor bet
    const int slotMachineIndex = isKnown ? std::stoi(words[0]) : -1;
    const double bet = isKnown ? parseNumber(words[1]).value_or(0) : 0;
    PlayerWallet& wallet = PlayerWallet::instance();
    const std::string number = wallet.openClaim(claim);
    wallet.claimsUnderway.insert(number);
    URLRequest::updateMegaProgressiveJackpotForSlotMachine(
        slotMachineIndex, PlayerIdentity::instance().remotePlayerToken(), bet, number)
        .then([claim, number, show = std::move(show)](const std::string& reply) {
            if (!PlayerState::exists()) return;
            PlayerWallet::instance().claimsUnderway.erase(number);
            if (reply == URLRequest::FAILED_MSG) return;
            const Json answer = parseObject(reply);
            if (!speaksOfBet(answer)) return;
            tellOfJackpot(
                takeJackpot(answer, readDouble(answer, "mega_pj_payout", 0), {claim, number, tierWinners}),
                show);
        });
}

}  // namespace

void playForJackpot(int slotMachineIndex, double bet, ShowJackpot show) {
    ask(nextClaim(slotMachineIndex, bet), std::move(show));
}

void collectTierJackpots() {
    const PlayerWallet& wallet = PlayerWallet::instance();
    for (const auto& [claim, number] : wallet.openClaims(tierBet))
        if (!wallet.claimsUnderway.contains(number)) ask(claim, [](const JackpotWin&) { return false; });
}

// ---- The celebration

namespace {

class JackpotWinVFX : public Component {
public:
    JackpotWinVFX(double chips, std::function<void()> seen) : chips_(chips), seen_(std::move(seen)) {}

protected:
    void created() override {
        makeCanvas(node(), CanvasOrder::popup);
        Image& stage = addBox(node(), "JackpotStage", Colour{0, 0, 0, .3f}, filling(-400, -400, -400, -400));
        stage.takesTaps = true;
        add<Button>(stage.node()).clicked.subscribe(*this, [this] { hurry(); });
        onBackKey(*this, [this] { return hurry(), true; });
        overlay_ = celebrate(node(), {.won = chips_, .isJackpot = true});
        start(*this, untilSeen());
    }

private:
    // To the whole amount first, then to the end.
    void hurry() {
        if (!hurryCelebration(overlay_)) endCelebration(overlay_);
    }
    Routine untilSeen() {
        co_await until([this] { return !overlay_; });
        destroy(node());
        seen_();
    }
    double chips_;
    std::function<void()> seen_;
    Weak<Node> overlay_;
};

}  // namespace

void celebrateJackpot(double chips, std::function<void()> seen) {
    add<JackpotWinVFX>(Node::create("JackpotWon"), chips, std::move(seen));
}

void tellOfJackpot(const JackpotWin& win, const ShowJackpot& show) {
    if (!(win.chips > 0)) return GameFeeds::progressiveJackpotDataUpdated.raise();
    if (show(win)) return;
    celebrateJackpot(win.chips, [] {
        GameFeeds::progressiveJackpotDataUpdated.raise();
        GameHandler::RefreshOnly();
    });
}

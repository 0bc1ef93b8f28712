#include "machines/drivers/booked_play.h"

#include "core/common.h"
#include "core/count_up.h"
#include "core/game_handler.h"
#include "data/player_collections.h"
#include "data/player_machines.h"

namespace {

double countOf(const Json& items) {
    double sum = 0;
    for (const auto& [id, count] : items.items()) sum += toDouble(count, id);
    return sum;
}

}  // namespace

BookedPlay::BookedPlay() : MachineTest({341, 192}) {
    player().frameSeconds = .05;
    player().eachFrame = [this] { checkBooks(); };
    expected = wallet().chips();
}

int BookedPlay::spinsToPlay() {
    const char* asked = std::getenv("GAME_TEST_SPINS");
    return asked ? std::atoi(asked) : 150;
}

void BookedPlay::takeTokens() {
    wallet().grantFreeSpinTokens(2, "Bonus_FS_Tokens");
    wallet().save();
    expected += 2;
}

double BookedPlay::worth() {
    double sum = wallet().chips();
    if (const Json* owed = PlayerMachines::instance().owed()) {
        sum += readDouble(*owed, "rewards", 0);
        if (const Json* spin = findMember(*owed, "spin")) {
            sum += readDouble(*spin, "chips");
            sum += countOf(readObject(*spin, "resources", Json::object()));
        }
    }
    return sum + wallet().freeSpinTokens() + countOf(PlayerCollections::instance().resources());
}

void BookedPlay::checkBooks() {
    bookNewSpin();
    const double difference = std::abs(worth() - expected);
    if (difference > 1e-3) throw std::runtime_error("the books differ by " + std::to_string(difference));
}

void BookedPlay::checkWhatIsTold(const MachineControls& screen, const std::shared_ptr<const SpinCharge>& spin,
                                 const Weak<Text>& tally) {
    EXPECT_LE(CountUp::on(*screen.topHud->coinBalance).shown(), wallet().chips() + 1e-3);
    const double before = std::exchange(toldOf_, spin) == spin ? told_ : 0;
    told_ = CountUp::on(*screen.win).shown();
    if (!spin) return;
    EXPECT_GE(told_, before);
    EXPECT_LE(told_, spin->wonBefore() + spin->payout + spin->prize + 1e-3);
    if (tally && tally->node().isActiveInTree() && spin->isCredited && spin->prize == 0)
        EXPECT_NEAR(told_, spin->wonBefore() + CountUp::on(*tally).shown(), 1);
}

void BookedPlay::tap(const Node* node) {
    if (node && node->isActiveInTree()) player().tapAt(screenCentre(*node));
}

void BookedPlay::interrupt() {
    player().pauseApp();
    player().resumeApp();
}

void BookedPlay::killAndReturn() {
    checkBooks();  // a spin may have begun since the last frame
    killsInSpin += SpinJournal::isOpen();
    kill();
    reopen();
}

void BookedPlay::keepRich() {
    if (wallet().chips() > 50'000) return;
    wallet().addFreeChips(1'000'000, false);
    wallet().save();
    GameHandler::RefreshOnly();
    expected += 1'000'000;
}

void BookedPlay::playAtRandom(int wantedSpins) {
    reopen();
    const auto isEnough = [&] {  // what takes longer or shorter than before may move every kill out of a spin
        return spins >= wantedSpins && (killsInSpin > 0 || spins >= 3 * wantedSpins);
    };
    while (!isEnough()) {
        for (int i = 0; i < 25; ++i) {
            act();
            play(chance.randomFloat(0, 1.5));
            reopen();
        }
        keepRich();
        stopAutoSpin();
        player().waitFor(
            "the buttons",
            [this] {
                answerWhatIsAsked();
                return isAtRest();
            },
            900);
        EXPECT_EQ(owedSpins, 0);
        wallet().addFreeChips(1, false);
        wallet().save();
        ++expected;
        GameHandler::RefreshOnly();
        player().waitFor("the whole balance", [this] {
            answerWhatIsAsked();
            return get<Text>(*player().find("Chips"))->text() == Common::stringWithChips(wallet().chips());
        });
    }
}

// The money of a spin, whatever machine plays it and whenever the game ends.
#include "machines/parts/spin_account.h"

#include "base/files.h"
#include "data/player_files.h"
#include "engine/storage.h"
#include "machines/drivers/machine_fixture.h"

namespace {

using Step = bool (SpinAccount::*)(SpinCharge&);

class AccountTest : public MachineTest {
protected:
    // Charges a spin that wins 300 chips, another 2000 by a pick, and five free spins.
    SpinCharge charge(SpinAccount& account) {
        account.open(vodiDore);
        SpinCharge spin = account.nextCharge(0, 100);
        spin.payout = 300;
        spin.prize = 2000;
        spin.owesPrize = true;
        spin.after = spin.seriesWith(5);
        account.charge(spin, [] {});
        return spin;
    }
};

TEST_F(AccountTest, everyPartIsPaidOnceInAnyOrderHoweverFarTheGameComes) {
    constexpr Step payout = &SpinAccount::credit, prize = &SpinAccount::creditPrize;
    const std::vector<Step> games[] = {
        {}, {payout}, {prize}, {payout, prize}, {prize, payout}, {payout, payout, prize, prize}};
    for (const auto& steps : games) {
        const double before = wallet().chips();
        SpinAccount account;
        SpinCharge spin = charge(account);
        EXPECT_EQ(wallet().chips(), before - 100);
        for (const Step step : steps) (account.*step)(spin);
        EXPECT_EQ(account.owesSpins(), steps.size() > 1) << "they come with the last part";
        kill();
        EXPECT_EQ(wallet().chips(), before - 100 + 2300) << steps.size();
        EXPECT_EQ(FreeSpinSeries::of(vodiDore).remaining, 5);
        FreeSpinSeries{}.store(vodiDore);
    }
}

// The settings, which hold the series, are written behind the player's files.
TEST_F(AccountTest, freeSpinsOutliveADeathBetweenTheTwoWrites) {
    const std::string path = engine::dataFolder() + "settings.json";
    std::string olderSettings;
    Disk& disk = PlayerFiles::currentDisk();
    disk.move = [&, move = disk.move](const std::string& from, const std::string& to) {
        move(from, to);
        if (fileExists(path)) olderSettings = readFile(path);
    };
    SpinAccount account;
    SpinCharge spin = charge(account);
    account.credit(spin);
    account.creditPrize(spin);
    writeFile(path, olderSettings);
    kill();
    EXPECT_EQ(FreeSpinSeries::of(vodiDore).remaining, 5);
}

TEST_F(AccountTest, whatIsOwedGoesBeforeTokensAndTokensBeforeChips) {
    SpinAccount account;
    account.open(vodiDore);
    EXPECT_EQ(account.nextPayment(), SpinPaidBy::Bet);
    wallet().grantFreeSpinTokens(1, "Bonus_FS_Tokens");
    EXPECT_EQ(account.nextPayment(), SpinPaidBy::Token);
    account.takesTokens = false;
    EXPECT_EQ(account.nextPayment(), SpinPaidBy::Bet);
    FreeSpinSeries{.remaining = 2}.store(vodiDore);
    account.open(vodiDore);
    EXPECT_EQ(account.nextPayment(), SpinPaidBy::FreeSpin);
    EXPECT_TRUE(account.canPay(1e12));
}

}  // namespace

// The machines that are shipped, and the notation that their sheets are written in.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <set>

#include "art/files.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/odds.h"
#include "machines/spin/whole_game.h"
#include "sheets/sheet_source.h"

namespace {

const Json& shipped() {
    static const Json document = parseObject(readFile(GAME_DATA));
    return document;
}

int indexOf(const std::string& key) { return std::stoi(key.substr(std::string("m.SlotMachine").size())); }

TEST(ShippedMachines, EachFamilyPlaysInSeveralWaysAndEachSheetShowsItsBonus) {
    const MachineRows rows(shipped().at("gen2SlotMachines"));
    std::map<SlotFamily, int> machines;
    std::map<SlotFamily, std::set<std::string>> sheets;
    for (const auto& [key, row] : shipped().at("slotMachines").items()) {
        if (!row.contains("gen2data")) continue;
        SCOPED_TRACE(row.at("name"));
        const SlotFamily family = themeOf(*rows.row(indexOf(key)))->family;
        const SpinSheet sheet = readSpinSheet(family, row.at("gen2data").at("gen2pars"));
        ++machines[family];
        sheets[family].insert(compactJson(row.at("gen2data").at("gen2pars")));
        if (family == SlotFamily::ZuraRuza) EXPECT_EQ(sheet.lineCount(), zuraRuzaLines);
        const ForcedSpin* bonus = sheet.findTest("nue_bonus");
        ASSERT_TRUE(bonus);
        Random random(1);
        const SpinResult result = spin(sheet, {}, random, bonus);
        const bool hasFeature =
            family != SlotFamily::Diamonds && family != SlotFamily::Darada && family != SlotFamily::Deal;
        EXPECT_TRUE(hasFeature ? result.freeSpins > 0 || result.choosesFreeSpins || result.wheelStop >= 0 ||
                                     !result.pickItems.empty()
                               : result.payout > 0);
    }
    EXPECT_EQ(machines.size(), std::size_t{slotFamilyCount});
    for (const auto& [family, count] : machines)
        if (count > 5) EXPECT_GE(sheets[family].size(), 3u) << familyName(family);
}

// Machines show their bonus to new players at the two lowest bets only.
TEST(ShippedMachines, NewPlayersAreOfferedABetAtWhichTheyMeetTheBonus) {
    const double offer = readDouble(shipped(), "initialChips") / readDouble(shipped(), "walletToBetRatio");
    for (const auto& [key, row] : shipped().at("slotMachines").items()) {
        if (!row.contains("gen2data")) continue;
        const std::vector<double> bets = row.at("gen2data").at("bets");
        const auto nearest =
            std::ranges::min_element(bets, {}, [&](double bet) { return std::abs(bet - offer); });
        EXPECT_LE(nearest - bets.begin(), 1) << row.at("name");
    }
}

// The lobby begins with the highest numbers.
TEST(ShippedMachines, OnlyTheFirstOnesOfTheLobbyGiveNewPlayersTheirBonus) {
    std::map<int, bool, std::greater<>> lobby;
    for (const auto& [key, row] : shipped().at("slotMachines").items())
        if (const Json* data = findMember(row, "gen2data"))
            lobby[indexOf(key)] = readBool(*data, "enabledNUEBonus", false);
    int place = 0;
    for (const auto& [machine, givesBonus] : lobby) EXPECT_EQ(givesBonus, ++place <= 10) << machine;
}

TEST(ShippedEconomy, EachLevelGivesVisiblyMoreThanTheOneBefore) {
    const Json& levels = shipped().at("playerLevels");
    for (std::size_t level = 2; level < levels.size(); ++level)
        EXPECT_GE(readDouble(levels[level], "levelUpReward"),
                  1.08 * readDouble(levels[level - 1], "levelUpReward"))
            << level + 1;
}

// Players get both twice: by the clock of their device, and by a link from the server.
TEST(ShippedEconomy, DailyAndWeeklyBonusStayBelowAFifthOfTheFirstChips) {
    const Json& bonuses = shipped().at("periodicBonusConfiguration");
    EXPECT_LT(2 * (readDouble(bonuses.at("Daily_Bonus_Chips"), "amount") +
                   readDouble(bonuses.at("Weekly_Bonus_Chips"), "amount")),
              readDouble(shipped(), "initialChips") / 5);
}

// Five wilds on one of 20 lines.
double chanceOfTheJackpot(const Json& reels) {
    double chance = 20;
    for (std::size_t reel = 0; reel < classicReels; ++reel) {
        double all = 0;
        for (const Json& counts : reels) all += counts.at(reel).get<double>();
        chance *= reels.at("Symbol.Wild0").at(reel).get<double>() / all;
    }
    return chance;
}

// What a box can hold, players can use: the items of each level are those that its machine gives. Treasure
// with these items lands, so does the jackpot that levels make dearer, and no symbol is there for nothing.
TEST(ShippedMachines, ClassicMachinesGiveWhatTheirLevelsAskFor) {
    int checked = 0;
    for (const auto& [key, row] : shipped().at("slotMachines").items()) {
        if (!row.contains("levels")) continue;
        SCOPED_TRACE(row.at("name"));
        const Json& reels = row.at("parsChoices").at("normal").at("reels");
        EXPECT_GT(reels.at("Symbol.Treasure0").at(2), 0);
        EXPECT_GT(chanceOfTheJackpot(reels), 1e-6);
        EXPECT_FALSE(reels.contains("Symbol.Boga0"));
        std::set<std::string> given;
        for (const Json& choice : row.at("requiredResourceChoices")) given.insert(choice.at(1));
        for (const Json& level : row.at("levels"))
            for (const auto& [item, count] : level.at("requiredResources").items()) {
                EXPECT_TRUE(given.contains(item)) << item;
                EXPECT_TRUE(shipped().at("requiredResourceImageFileNames").contains(item)) << item;
            }
        ++checked;
    }
    EXPECT_EQ(checked, 28);  // none on the two that play for the jackpot of the house
}

// A sheet that a machine lacks would leave the event without any effect, and a sale of a machine that is open
// to all would take it away.
TEST(ShippedEvents, NameWhatIsThere) {
    int played = 0;
    for (const Json& event : readCommented(CONTENT_FOLDER "/machines/calendar.json")) {
        for (const Json& machine : readList(event, "machines", Json::array())) {
            SCOPED_TRACE(compactJson(event) + " on " + compactJson(machine));
            const Json& row = shipped().at("slotMachines").at("m.SlotMachine" + compactJson(machine));
            const std::string name = readText(event, "name");
            if (name != "pars") {
                EXPECT_GT(readInt(row, "requiredPlayerLevel", 1), 1);
                continue;
            }
            EXPECT_TRUE(row.at("parsChoices").contains(readText(event, "pars_name")));
            ++played;
        }
    }
    EXPECT_GT(played, 0);
}

// Some wait for their machine's screen, so that no build plays them yet.
TEST(SheetSource, EveryClassicSheetThatIsWrittenCanBePlayed) {
    const std::string folder = CONTENT_FOLDER "/machines/";
    const Json lines = readCommented(folder + "lines.json");
    int played = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder + "sheets")) {
        const SheetSource source = readSheetSource(file.path());
        if (!source.isClassic()) continue;
        SCOPED_TRACE(source.name);
        const Json document{{"mechanic", readText(source.document, "mechanic", "")},
                            {"parsChoices", classicChoices(source)},
                            {"payLines", classicPayLines(lines)},
                            {"slotMachineConstants", lines.at("classic")}};
        const auto winsOf = [](const auto& sheet) {
            Random random(1);
            double won = 0;
            for (int game = 0; game < 10'000; ++game) won += playWholeGame(sheet, random).totalBets;
            return won;
        };
        EXPECT_GT(source.family == "tumble" ? winsOf(readTumbleSheet(document, "normal"))
                                            : winsOf(readClassicSheet(document, "normal")),
                  5000);
        ++played;
    }
    EXPECT_EQ(played, 7);
}

TEST(SheetSource, HoldsWhatIsWrittenAndKeepsScattersApart) {
    const Json lines{{"5x4", Json::array({{0, 0, 0, 0, 0}, {1, 1, 1, 1, 1}, {2, 2, 2, 2, 2}})}};
    const Json document = Json::parse(R"({"family": "rarav", "lines": 2, "free_spins": 7, "stacks": {"A": 2},
        "paytable": {"WILD": "2: 5 21 104", "A": "3 9 33"},
        "reels_base": {"WILD": "0 1 1 1 0", "A": "6", "K": "29 28 27 26 25", "SCATTER": "2"},
        "reels_free": {"A": "1"}})");
    const Json sheet = makeSheet({"any", "rarav", document, 2}, lines);
    EXPECT_EQ(sheet.at("lines").size(), 2u);
    EXPECT_EQ(sheet.at("free_spins"), 7);
    EXPECT_EQ(sheet.at("paytable"), Json::parse(R"({"WILD": {"2": 10, "3": 45, "4": 200},
                                                    "A": {"3": 6, "4": 18, "5": 70}})"));
    for (int reel = 0; reel < 5; ++reel) {
        const std::vector<std::string> strip = sheet.at("reels_base").at(reel);
        EXPECT_EQ(std::count(strip.begin(), strip.end(), "K"), 29 - reel);
        const auto first = std::find(strip.begin(), strip.end(), "SCATTER");
        const auto apart = std::find(first + 1, strip.end(), "SCATTER") - first;
        EXPECT_GE(std::min<std::size_t>(apart, strip.size() - apart), 4u) << "two scatters in one window";
        for (std::size_t i = 0; i < strip.size(); ++i)
            if (strip[i] == "A")
                EXPECT_TRUE(strip[(i + 1) % strip.size()] == "A" ||
                            strip[(i + strip.size() - 1) % strip.size()] == "A");
    }
    EXPECT_THROW(
        makeSheet({"any", "rarav", Json::parse(R"({"paytable": {}, "reels_base": {"A": "1 2"}})"), 1}, lines),
        DocumentError);
}

}  // namespace

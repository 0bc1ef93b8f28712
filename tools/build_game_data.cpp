// Puts the game data together from content/machines: economy, machines and their pay-table sheets. A sheet
// that no machine could play ends the build with the reason.
//
//   build-game-data CONTENT_FOLDER OUT.json
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iostream>

#include "art/files.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/classic.h"
#include "machines/spin/sheet.h"
#include "sheets/sheet_source.h"

namespace {

constexpr int machinesForNewPlayers = 10;

struct CellSize {
    int width, height;
};
CellSize cellSize(WindowSize window) {
    if (window.reels == 3) return {250, 156};
    return {190, window.rows == 3 ? 156 : 117};
}

std::string itemId(int machine, const std::string& emblem) {
    return fmt::format("Resource.M{}.{}", machine, emblem);
}

class GameDataBuilder {
public:
    explicit GameDataBuilder(const std::string& folder)
        : folder_(folder + "/machines/"),
          lines_(readCommented(folder_ + "lines.json")),
          economy_(readCommented(folder_ + "economy.json")),
          machines_(readCommented(folder_ + "machines.json")),
          document_(economy_) {}

    Json build() {
        for (const char* own :
             {"levels", "stakes", "treasureBoxes", "machineLevels", "classicLineBet", "bonusPoolBets"})
            document_.erase(own);
        addLevels();
        addTreasureBoxes();
        document_["payLines"] = classicPayLines(lines_);
        document_["slotMachineConstants"]["scatterTable"] = lines_.at("classic").at("scatterTable");
        for (const char* mechanic :
             {"spinning", "tumble", "tumbleBoga", "classicProgressiveJackpot", "gen2machine"})
            document_["parsData"][mechanic] = Json::object();
        document_["requiredResourceImageFileNames"] = Json::object();
        addTemplateRows();
        document_["slotMachines"] = Json::object();
        for (const Json& machine : machines_.at("classic")) add(machine, &GameDataBuilder::classicRow);
        for (const Json& machine : machines_.at("highRoller")) add(machine, &GameDataBuilder::highRollerRow);
        return document_;
    }

private:
    void addLevels() {
        Json& levels = document_["playerLevels"] = Json::array();
        for (const Json& row : economy_.at("levels"))
            levels.push_back(
                {{"requiredXP", row.at(0)}, {"maxBetIndex", row.at(1)}, {"levelUpReward", row.at(2)}});
    }

    void addTreasureBoxes() {
        Json& choices = document_["treasureBoxChoices"] = Json::array();
        int total = 0;
        for (const Json& box : economy_.at("treasureBoxes")) {
            choices.push_back(
                {box.at(0), {{"CollectionTreasure", box.at(1)}, {"Resource.CasinoChips", box.at(2)}}});
            total += box.at(0).get<int>();
        }
        document_["treasureBoxChoicesTotalWeight"] = total;
    }

    // Machines beyond the built-in ones bring the row that says how they are played.
    void addTemplateRows() {
        Json& rows = document_["gen2SlotMachines"] = Json::object();
        for (const Json& machine : machines_.at("highRoller"))
            if (const Json* row = findMember(machine, "template"))
                rows[std::to_string(readInt(machine, "machine"))] = *row;
        rows_ = MachineRows(rows);
        if (!rows_.problems().empty()) throw DocumentError(rows_.problems()[0]);
    }

    void add(const Json& machine, Json (GameDataBuilder::*rowOf)(const Json&)) try {
        const std::string key = fmt::format("m.SlotMachine{}", readInt(machine, "machine"));
        if (document_["slotMachines"].contains(key)) throw DocumentError("it is there twice");
        Json row = (this->*rowOf)(machine);
        row["music"] = musicOf(machine);
        row["sortOrder"] = document_["slotMachines"].size();
        document_["slotMachines"][key] = row;
    } catch (const std::exception& error) {
        throw DocumentError(
            fmt::format("{}: {}", readText(machine, "name", "a machine without name"), error.what()));
    }

    std::string musicOf(const Json& machine) const {
        const std::string music = readText(machine, "music");
        if (!fileExists(folder_ + "../music/" + music + ".txt"))
            throw DocumentError("no music is called " + music);
        return music;
    }

    const Json& sheet(const std::string& name, std::string_view family) {
        const auto known = sheets_.find(name);
        if (known != sheets_.end()) return known->second;
        const SheetSource source = readSheetSource(folder_ + "sheets/" + name + ".json");
        if (source.family != family) throw DocumentError(name + " is a sheet of " + source.family);
        mechanics_[name] = readText(source.document, "mechanic", "spinning");
        Json made = source.isClassic() ? classicChoices(source) : makeSheet(source, lines_);
        if (source.isClassic())
            for (const Json& pars : made) readClassicPars(pars);
        else
            addTests(source.family, made);
        return sheets_[name] = made;
    }

    Json classicRow(const Json& machine) {
        const int index = readInt(machine, "machine"), level = readInt(machine, "level", 1);
        if (index >= classicMachineCount)
            throw DocumentError(
                fmt::format("classic machines have the numbers 0 to {}", classicMachineCount - 1));
        const std::string prefix = fmt::format("slot-{}", index + 1),
                          mechanic = readText(machine, "mechanic", "spinning"),
                          pays = readText(machine, "sheet");
        Json row{{"name", readText(machine, "name")},
                 {"group", 0},
                 {"mechanic", mechanic},
                 {"assetPrefix", prefix},
                 {"bonusGameAssetPrefix", prefix},
                 {"startingBonusPool", bonusPool()},
                 {"themeColor", std::stoi(readText(machine, "colour").substr(1), nullptr, 16)},
                 {"parsDecide", Json::array({Json::array({"default", "normal"})})},
                 {"parsChoices", sheet(pays, mechanic.starts_with("tumble") ? "tumble" : "classic")}};
        if (mechanics_.at(pays) != mechanic)
            throw DocumentError(pays + " is made for " + mechanics_.at(pays));
        if (const Json* jackpot = findMember(machine, "progressiveJackpot"))
            row["progressiveJackpot"] = *jackpot;
        if (level > 1) row["requiredPlayerLevel"] = level;
        // Only played lines burst symbols there: on fewer the same sheet would return a third less.
        if (mechanic.starts_with("tumble")) row["playsAllLines"] = true;
        row["defaultBet"] = economy_.at("classicLineBet");
        if (mechanic == "classicProgressiveJackpot")
            row["noCollection"] = true;  // no treasure lands there
        else
            addCollection(machine, row);
        return row;
    }

    int bonusPool() const {
        return readInt(economy_, "classicLineBet") * static_cast<int>(classicPayLines(lines_).size()) *
               readInt(economy_, "bonusPoolBets");
    }

    void addCollection(const Json& machine, Json& row) {
        const int index = readInt(machine, "machine"), pool = bonusPool();
        Json ids = Json::array();
        for (const Json& item : machine.at("items")) {
            const std::string emblem = item, id = itemId(index, emblem);
            ids.push_back({1, id});
            document_["requiredResourceImageFileNames"][id] = emblem + ".png";
        }
        row["requiredResourceChoices"] = ids;
        row["requiredResourceChoicesTotalWeight"] = ids.size();
        row["levels"] = Json::array();
        for (const Json& level : economy_.at("machineLevels")) {
            Json needed = Json::object();
            for (const Json& id : ids) needed[id[1].get<std::string>()] = level.at("items");
            row["levels"].push_back(
                {{"requiredResources", needed},
                 {"resources", {{"Resource.CasinoChips", pool * readInt(level, "chips")}}},
                 {"upgrades",
                  {{"Upgrade.JackpotUpgrade", level.at("jackpot")},
                   {"Upgrade.FreeSpinsUpgrade", level.at("freeSpins")},
                   {"Upgrade.BonusPoolUpgrade", std::lround(pool * readDouble(level, "pool"))}}}});
        }
    }

    Json highRollerRow(const Json& machine) {
        const int index = readInt(machine, "machine");
        if (const std::string why = rows_.whyNotPlayable(index); !why.empty()) throw DocumentError(why);
        const MachineRow& played = *rows_.row(index);
        const Theme& theme = *themeOf(played);
        const WindowSize window = windowSize(theme.family);
        const CellSize cell = cellSize(window);
        const std::string prefix(artWord(theme, played)), stakes = readText(machine, "stakes");
        Json pars = sheet(readText(machine, "sheet"), familyName(theme.family));
        growJackpot(economy_.at("stakes").at(stakes).at(0).get<double>() / waysBetBase, pars);
        Json row{{"name", readText(machine, "name")},
                 {"group", 1},
                 {"mechanic", "gen2machine"},
                 {"assetPrefix", prefix},
                 {"bonusGameAssetPrefix", prefix},
                 {"noCollection", true},
                 {"gen2data",
                  {{"bets", economy_.at("stakes").at(stakes)},
                   {"reelCount", window.reels},
                   {"rowCount", window.rows},
                   {"symbolCount", symbolCount(theme.family)},
                   {"betBase", pars.contains("lines") ? 0 : waysBetBase},
                   {"symbolWidth", cell.width},
                   {"symbolHeight", cell.height},
                   {"enabledNUEBonus", givesNewPlayersBonus(index)},
                   {"gen2pars", pars}}}};
        addInstanceProps(theme.family, pars, row);
        if (stakes == "high") row["showHighStakesSash"] = true;
        return row;
    }

    // A sheet's jackpot is that of a machine whose bets begin at 100.
    static void growJackpot(double times, Json& pars) {
        if (!pars.contains("jackpot")) return;
        for (const char* key : {"base", "rate"})
            pars["jackpot"][key] = readDouble(pars["jackpot"], key) * times;
    }

    // Only the first machines of the lobby, which begins with the highest numbers: whoever visited all would
    // win a fortune.
    bool givesNewPlayersBonus(int machine) const {
        const auto before = std::ranges::count_if(machines_.at("highRoller"), [&](const Json& other) {
            return readInt(other, "machine") > machine;
        });
        return before < machinesForNewPlayers;
    }

    // What mystery cells show until the first spin.
    static void addInstanceProps(SlotFamily family, const Json& pars, Json& row) {
        if (family == SlotFamily::Vivodo) row["gen2InstanceProps"] = {{"ss", "K"}};
        if (family == SlotFamily::Vedizavuz) row["gen2InstanceProps"] = {{"ss", pars.at("ss")}};
        if (family == SlotFamily::ThirdParty)
            row["gen2InstanceProps"] = {{"nextReplaceSymbol", "M1"}, {"nextReplaceReels", {0, 0, 0, 0, 0}}};
    }

    std::string folder_;
    Json lines_, economy_, machines_, document_;
    MachineRows rows_;
    std::map<std::string, Json> sheets_;
    std::map<std::string, std::string> mechanics_;  // that classic sheets are made for
};

}  // namespace

int main(int count, char** arguments) try {
    if (count != 3) throw std::runtime_error("name the content folder and the file to write");
    const Json document = GameDataBuilder(arguments[1]).build();
    writeIfChanged(arguments[2], compactJson(document));
    fmt::print("{} machines\n", document.at("slotMachines").size());
    return 0;
} catch (const std::exception& error) {
    std::cerr << "build-game-data: " << error.what() << '\n';
    return 1;
}

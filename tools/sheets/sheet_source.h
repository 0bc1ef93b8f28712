#pragma once
// Authored pay-table sheets (content/machines/README.md) to the sheets that the machines load.
#include <string>

#include "base/json.h"

// A document that may hold comments; errors name the file.
Json readCommented(const std::string& path);

struct SheetSource {
    std::string name;    // of its file, without extension
    std::string family;  // or "classic", "tumble"
    Json document;
    double unit = 1;  // what its pays are multiplied with
    bool isClassic() const { return family == "classic" || family == "tumble"; }
};
SheetSource readSheetSource(const std::string& path);

// What a registry machine has under "gen2pars", without tests. `lines`: the line sets by window, "5x3" and so
// on.
Json makeSheet(const SheetSource& source, const Json& lines);

// What a classic machine has under "parsChoices".
Json classicChoices(const SheetSource& source);

// All classic machines play the same lines.
Json classicPayLines(const Json& lines);

// The bets that the pays of a ways sheet stand for.
inline constexpr int waysBetBase = 100;

// Outcomes that show what a machine can do, found by playing: "nue_bonus", "free_spins", "big_win" and
// others.
void addTests(const std::string& family, Json& sheet);

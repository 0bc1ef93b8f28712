#pragma once
// Which theme plays which machine: the built-in rows, replaced and extended by the rows that game data
// brings.
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "machines/data/themes/theme.h"

inline constexpr int classicMachineCount = 30;  // the lobby takes higher numbers for high rollers

struct BuiltInMachine {
    int index;
    std::string_view data, game, resolver, machine;
};
std::span<const BuiltInMachine> builtInMachines();  // in ascending order

// The four names are prefixes of class names. A row with "codeDirName" is a template's.
struct MachineRow {
    std::string data, game, resolver, machine;
    std::optional<std::string> codeDirName;  // begins the names of the machine's art; may be empty
    Json machineData;                        // further values of a template's machine
};

class MachineRows {
public:
    // The remote table: index text to row, a row as an object or as the text of one. A row that cannot be
    // read is left out and named in `problems`, the built-in row stays.
    explicit MachineRows(const Json& remote = {});

    const MachineRow* row(int index) const;
    const std::map<int, MachineRow>& all() const { return rows_; }
    const std::vector<std::string>& problems() const { return problems_; }

    // Empty: a machine of this client can play it. Else the reason why not. Asked before the loading screen,
    // and by the content build for the list of locked machines.
    std::string whyNotPlayable(int index) const;
    bool isPlayable(int index) const { return whyNotPlayable(index).empty(); }

private:
    void add(std::string_view key, const Json& value);

    std::map<int, MachineRow> rows_;
    std::vector<std::string> problems_;
};

// ---- What a machine shows
const Theme* themeOf(const MachineRow& row);  // none: no live machine plays it

std::string_view artWord(const Theme& theme, const MachineRow& row);

// The whole asset table: the theme's entries in its own or the row's art, what a template's row adds, and the
// common bottom bar where the theme uses it. Error when a template's row lacks a number.
Json machineAssets(const Theme& theme, const MachineRow& row);

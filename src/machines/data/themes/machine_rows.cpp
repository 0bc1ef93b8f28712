/*
 * Builds the map from index to row in two passes, the built-in rows first and the remote rows over
 * them, and answers lookups from it. Each remote row is read on its own, so a failing one becomes
 * a line in problems_ while the others go on. whyNotPlayable ties a row to its theme and checks
 * that the two fit together.
 */
#include "machines/data/themes/machine_rows.h"

#include "base/number_text.h"

namespace {

MachineRow readRow(const Json& row) {
    MachineRow result{readText(row, "data"), readText(row, "game", ""), readText(row, "resolver", ""),
                      readText(row, "machine", "")};
    // Without codeDirName, machineData stays null even if the row brings one.
    if (findMember(row, "codeDirName")) {
        result.codeDirName = readText(row, "codeDirName");
        result.machineData = readObject(row, "machineData");
    }
    return result;
}

}  // namespace

MachineRows::MachineRows(const Json& remote) {
    for (const auto& [index, data, game, resolver, machine] : builtInMachines()) {
        rows_[index] = {std::string(data), std::string(game), std::string(resolver), std::string(machine)};
    }
    if (!remote.is_object()) return;
    for (const auto& [key, value] : remote.items()) {
        try {
            add(key, value);
        } catch (const std::exception& error) {
            problems_.push_back("machine row \"" + key + "\": " + error.what());
        }
    }
}

void MachineRows::add(std::string_view key, const Json& value) {
    const auto index = parseWhole(key);
    // The bounds also let the cast to int below keep the value: 100000 passes, 100001 throws.
    if (!index || *index < 0 || *index > 100'000) throw DocumentError("its key is no machine index");
    // The right side is evaluated first, so when reading throws, rows_ is unchanged. A row that
    // reads well replaces the old one whole; nothing is merged.
    rows_[static_cast<int>(*index)] =
        readRow(value.is_string() ? parseObject(value.get<std::string>()) : value);
}

const MachineRow* MachineRows::row(int index) const {
    const auto found = rows_.find(index);
    return found == rows_.end() ? nullptr : &found->second;
}

std::string MachineRows::whyNotPlayable(int index) const {
    const MachineRow* found = row(index);
    // Two blanks: operators search the logs for this text.
    if (!found) return "Slot machine data is not defined  for slot machine index = " + std::to_string(index);
    const Theme* theme = themeOf(*found);
    if (!theme) {
        return "machine " + std::to_string(index) + ": no live machine plays the theme \"" + found->data +
               "\"";
    }
    // A template that names itself as plain has no other theme to show in place of missing art.
    if (!found->codeDirName && theme->plain == theme->name) {
        return "machine " + std::to_string(index) + ": the theme \"" + found->data +
               "\" needs \"codeDirName\"";
    }
    // artWord would ignore codeDirName for such a theme, so the row is refused instead.
    if (found->codeDirName && !theme->isTemplate()) {
        return "machine " + std::to_string(index) + ": the theme \"" + found->data + "\" takes no other art";
    }
    return {};
}

const Theme* themeOf(const MachineRow& row) { return findTheme(row.data); }

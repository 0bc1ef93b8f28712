/*
 * Builds the record of one machine from its row, its game data and its manifest, then answers what
 * the screen asks of it. The constructor does the reading in a fixed order, because bets need the
 * saved free spins and the last check needs the sheet. Only the symbols come later, through a
 * callback that finishes `symbolsReady_`. Whatever makes the machine unplayable at construction is
 * thrown as an error, while a bad event sheet or symbol file is logged. A pay-table sheet is
 * replaced as a whole through `usePars`, and line and test queries read whichever sheet is then
 * current.
 */
#include "machines/data/base_slot_machine_data.h"

#include <algorithm>

#include "base/number_text.h"
#include "data/game_art.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_machines.h"
#include "data/player_wallet.h"
#include "engine/content.h"
#include "machines/data/machine_data_config.h"

namespace {

constexpr int smallestWindow = 5;    // bets always offered, when there are as many
constexpr int betsAboveDefault = 2;  // and how far the window reaches above the bet that suits the wallet

// Runs in the constructor's initializer list: `theme_` is a reference and needs a real theme to
// bind to, so a row without one is refused before anything else is read.
const Theme& playableTheme(const MachineRow& row) {
    const Theme* theme = themeOf(row);
    if (!theme) throw DocumentError("no live machine plays the theme \"" + row.data + "\"");
    return *theme;
}

engine::Vec2 scaledPoint(float x, float y) { return {x / 2, y / 2}; }  // reference layout to screen units

}  // namespace

// Members are initialized in the order of their declaration, and `machineAssets` takes `theme_`,
// so `theme_` must stay declared before `assets_`.
BaseSlotMachineData::BaseSlotMachineData(int slotMachineIndex, const MachineRow& row, const Json& gen2data,
                                         const Json& manifest)
    : index_(slotMachineIndex),
      theme_(playableTheme(row)),
      gen2data_(gen2data),
      assets_(machineAssets(theme_, row)) {
    readManifest(manifest);
    checkWindow();
    // Must come before `setupBets`, which narrows the saved bet index to the list and may widen
    // the window for it.
    setupFreeSpins();
    setupBets();
    setupPlace();
    // Set before `setupPARS`, which reads it to choose the sheet, and kept so that
    // `updatePARSIfChanged` can tell a new event from the same one.
    activeParsName_ = currentPARSName();
    setupPARS();
    // Possible only after `setupPARS`, since the line count comes from the sheet. An absent
    // "betBase" reads as 0, so a machine without lines is refused for that too.
    if (lineCount() == 0 && betBase() <= 0)
        throw DocumentError("\"betBase\" of a ways machine must be above 0");
    loadSymbolDefs();
}

void BaseSlotMachineData::readManifest(const Json& manifest) {
    background_ = readText(manifest, "slotBgAsset");
    symbolFile_ = readText(manifest, "symbolDefs");
    const Json names = readList(manifest, "animList", Json::array());
    for (const auto& name : names) animNames_.push_back(toText(name, "animList"));
    const Json sheets = readList(manifest, "spritesheets", Json::array());
    for (const auto& name : sheets) {
        sheetPaths_.push_back(
            GameArt::instance().pathForAssetWithName(toText(name, "spritesheets"), index_, false));
    }
}

// The family's screens and engines have one size of window. A row that says otherwise belongs to another
// family.
void BaseSlotMachineData::checkWindow() const {
    // A count that game data leaves out defaults to the family's own, so only a count that is
    // given and differs is refused.
    const int reels = readInt(gen2data_, "reelCount", reelCount()),
              rows = readInt(gen2data_, "rowCount", rowCount());
    if (reels == reelCount() && rows == rowCount()) return;
    throw DocumentError("\"reelCount\" and \"rowCount\" say " + std::to_string(reels) + " x " +
                        std::to_string(rows) + ", its theme has " + std::to_string(reelCount()) + " x " +
                        std::to_string(rowCount()));
}

void BaseSlotMachineData::setupFreeSpins() {
    const PlayerMachines& player = PlayerMachines::instance();
    freeSpinsRemaining = player.freeSpinsForGen2Machine(index_);
    freeSpinsBetAmountIndex = player.freeSpinsBetAmountIndexForGen2Machine(index_);
}

// Cuts the list to a window from the lowest bet. With 12 bets and default index 4 the count is
// min(4 + 2 + 1, 12) = 7; with default index 0 it would be 3 and is raised to 5. Interrupted free
// spins at index 9 raise it to 10.
void BaseSlotMachineData::setupBets() {
    const Json list = readList(gen2data_, "bets");
    if (list.empty()) throw DocumentError("\"bets\" is empty");
    for (const auto& bet : list) betAmounts_.push_back(toDouble(bet, "bets"));

    const int all = numberOfPossibleBets();
    defaultBetIndex = PlayerWallet::instance().defaultAdaptiveBetIndexForBetAmounts(betAmounts_);
    // Done against the full list, before the index widens the window: a saved index from a longer
    // list would otherwise ask for bets that do not exist.
    freeSpinsBetAmountIndex = std::clamp(freeSpinsBetAmountIndex, 0, all - 1);
    int count = std::max(std::min(defaultBetIndex + betsAboveDefault + 1, all), smallestWindow);
    // A series that was interrupted goes on at its bet, however small the wallet has become.
    if (freeSpinsRemaining > 0) count = std::max(count, freeSpinsBetAmountIndex + 1);
    // With fewer than five bets `count` exceeds the list. The minimum keeps `resize` from filling
    // it up with bets of 0.
    betAmounts_.resize(std::min(count, all));
    // Changes the index only when no free spins remain, as the window was widened for it
    // otherwise. Saved index 9 in a window of 7 becomes 6.
    freeSpinsBetAmountIndex = std::min(freeSpinsBetAmountIndex, numberOfPossibleBets() - 1);
}

// Our frames are drawn for places of their own, so only the difference to the template's place counts.
void BaseSlotMachineData::setupPlace() {
    if (!theme_.rowMovesReels) return;
    const ReelPlace& place = theme_.place;
    // The row's gap is in reference units and is halved; the template's is halved too unless it is
    // already on screen scale. Gaps of 20 and 12 give 10 - 6 = 4, or 10 - 12 = -2 with
    // `gapOnScreen`.
    if (findMember(assets_, "reelGap"))
        addedReelGap_ = readFloat(assets_, "reelGap") / 2 - (place.gapOnScreen ? place.gap : place.gap / 2);
    // Both coordinates must be there, or the frame stays put. Only y is measured from the
    // template's place, and before halving: (30, 100) with a place of 80 gives (15, 10).
    if (findMember(assets_, "scaledPointX") && findMember(assets_, "scaledPointY"))
        reelsMovedBy_ =
            scaledPoint(readFloat(assets_, "scaledPointX"), readFloat(assets_, "scaledPointY") - place.y);
}

// The test keeps a machine without lines from dividing by 0. A total bet of 50 on 25 lines gives
// 2.
double BaseSlotMachineData::lineBetForIndex(int betIndex) const {
    return lineCount() > 0 ? totalBetForIndex(betIndex) / lineCount() : 0;
}

// ---- Pay-table sheet

std::string BaseSlotMachineData::currentPARSName() const {
    const Json* event = LiveOps::instance().activeParsEventForSlotMachine(index_);
    return event && event->is_object() ? readText(*event, "pars_name", "") : "";
}

// The name is stored before the sheet is tried, so an event whose sheet failed is not read and
// logged again at each spin. When the event ends the name turns empty, which brings the machine's
// own sheet back.
void BaseSlotMachineData::updatePARSIfChanged() {
    std::string name = currentPARSName();
    if (name == activeParsName_) return;
    activeParsName_ = std::move(name);
    setupPARS();
}

// A live event may name a sheet that this machine lacks. It is asked for between charging a bet and paying
// the win, so the machine's own sheet must then do.
void BaseSlotMachineData::setupPARS() {
    if (!activeParsName_.empty()) {
        try {
            return usePars(readObject(readObject(gen2data_, "gen2parsAlt"), activeParsName_));
        } catch (const std::exception& error) {
            engine::log(engine::LogLevel::error, "machine " + std::to_string(index_) + ": sheet \"" +
                                                     activeParsName_ + "\" not used: " + error.what());
        }
    }
    // Stands outside the `try`: there is nothing left to fall back on, so an error in the
    // machine's own sheet reaches the caller and, during construction, refuses the machine.
    usePars(readObject(gen2data_, "gen2pars"));
}

// What a sheet may leave to its machine: what mystery cells show, and how many free spins the theme's choice
// with multipliers gives.
Json BaseSlotMachineData::completed(Json pars) const {
    // Works on its own copy of the sheet, and fills in only what is absent: a value that the sheet
    // names itself wins.
    const Json* properties = GameMachines::instance().gen2InstancePropsForSlotMachine(index_);
    const Json* mystery = properties ? findMember(*properties, "ss") : nullptr;
    if (mystery && family() == SlotFamily::Vedizavuz && !pars.contains("ss")) pars["ss"] = *mystery;
    const Json* chosen = findMember(assets_, "freeSpins");
    if (chosen && pars.contains("free_spins") && !pars["free_spins"].contains("choice"))
        pars["free_spins"]["choice"] = *chosen;
    return pars;
}

// The sheet is read before either member changes, so an error leaves the former pair in place and
// `gen2Pars_` keeps matching `sheet_`. A new object is made each time, because running spins may
// still hold the old one.
void BaseSlotMachineData::usePars(const Json& pars) {
    Json whole = completed(pars);
    sheet_ = std::make_shared<const SpinSheet>(readSpinSheet(family(), whole));
    gen2Pars_ = std::move(whole);
}

// The `requires` test is settled for each kind of game at compile time; a kind without `lines`
// gives an empty span. The span points into the current sheet, so don't keep it across
// `updatePARSIfChanged` without holding `spinSheet()`.
std::span<const PayLine> BaseSlotMachineData::lines() const {
    return std::visit(
        [](const auto& game) -> std::span<const PayLine> {
            if constexpr (requires { game.lines; }) return game.lines;
            return {};
        },
        sheet_->game);
}

std::vector<std::string> BaseSlotMachineData::testNames() const {
    std::vector<std::string> names;
    for (const auto& [name, test] : sheet_->tests) names.push_back(name);
    std::sort(names.begin(), names.end());
    return names;
}

const ForcedSpin* BaseSlotMachineData::testForName(std::string_view name) const {
    return sheet_->findTest(name);
}

Strip BaseSlotMachineData::reelStripDefForSet(int setIndex, int reelIndex, SymbolId mystery) const {
    Strip strip = reelStripSet(*sheet_, setIndex).at(reelIndex);
    // Fails for a family without mystery cells and when the caller names no symbol; the strip then
    // goes out with its cells as the sheet has them.
    if (const SymbolId cell = mysterySymbol(family()); cell != noSymbol && mystery != noSymbol)
        std::ranges::replace(strip, cell, mystery);
    return strip;
}

// ---- Symbols

void BaseSlotMachineData::loadSymbolDefs() {
    // Keys count machines from 1: index 4 with "reels.xml" asks for "5_reels".
    const std::string key = std::to_string(index_ + 1) + "_" + replacedAll(symbolFile_, ".xml", "");
    engine::content()
        .load(key, engine::AssetKind::text)
        .then(scope_, [this, key](const engine::Asset& asset) {
            // The constructor has returned or cannot be told any more, so errors end here.
            // `symbolDefs_` is assigned only after the whole text was read, and stays empty on
            // failure.
            try {
                if (!asset.ok) throw DocumentError(asset.error);
                if (!asset.text()) throw DocumentError("it is no text");
                symbolDefs_ = readSymbolDefs(family(), *asset.text());
            } catch (const std::exception& error) {
                engine::log(engine::LogLevel::error, "symbol definitions " + key + ": " + error.what());
            }
            // Reached on success and failure alike, so that whoever waits for the symbols gets an
            // answer.
            symbolsReady_.finish(!symbolDefs_.empty());
        });
}

// ---- Art and sound

std::vector<ArtPiece> BaseSlotMachineData::art() const {
    std::vector<ArtPiece> pieces = machineArt(theme_, assets_, background_);
    for (const auto& def : symbolDefs_)
        if (!def.imageName.empty()) pieces.push_back({artKey(def.imageName), ArtRole::symbol});
    // Comes after the symbols were added, so that a machine's replacements reach them as well.
    // Only the key changes, the role stays.
    for (ArtPiece& piece : pieces) {
        const std::string other = MachineDataConfig::pInstance().GetSprite(index_, piece.key);
        if (!other.empty()) piece.key = artKey(other);
    }
    return pieces;
}

// The layers are bits to be joined: the first case gives 8 + 32 = 40.
unsigned BaseSlotMachineData::visualLayers() const {
    switch (family()) {
        case SlotFamily::Rarav:
        case SlotFamily::Beer:
            return VLSymbolHighlight | VLStickyWild;
        case SlotFamily::ZuraRuza:
            return VLWalkingWild | VLSymbolLand | VLBonusGame | VLSymbolHighlight | VLBonusGameButtons |
                   VLStickyWild;
        default:
            return VLSymbolHighlight;
    }
}

engine::Vec2 BaseSlotMachineData::symbolSize() const {
    return scaledPoint(readFloat(gen2data_, "symbolWidth", 0), readFloat(gen2data_, "symbolHeight", 0));
}

// Tested here because `pathToSoundFile` adds a prefix and an underscore, and so would never return
// the empty path that means no music.
std::string BaseSlotMachineData::pathToBackgroundMusic() const {
    return theme_.music.empty() ? "" : pathToSoundFile(theme_.music);
}

std::string BaseSlotMachineData::pathToSoundFile(std::string_view soundFile) const {
    const std::string prefix = GameArt::instance().assetPrefixForSlotMachine(index_).value_or("");
    return prefix + "_" + std::string(soundFile);
}

#pragma once
// What one open machine is: its bets, its pay-table sheet, its symbols and art, and the little that a visit
// remembers between spins. Made by the registry (Gen2GameScene) when the machine opens, shared by the lobby
// and the machine's screen, gone with them. Everything is there at once but the symbols, which load.
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "engine/geometry.h"
#include "engine/pending.h"
#include "machines/data/symbol_defs.h"
#include "machines/data/themes/machine_art.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/sheet.h"

// What lies over the reels of a machine.
enum SlotMachineVisualLayers : unsigned {
    VLWalkingWild = 1,
    VLSymbolLand = 2,
    VLBonusGame = 4,
    VLSymbolHighlight = 8,
    VLBonusGameButtons = 16,
    VLStickyWild = 32,
    VLExpandingWild = 64,
    VLScatter = 128,
    VLSpin = 256,
};

class BaseSlotMachineData {
public:
    // `gen2data` and `manifest` are copied. Error (DocumentError) when the machine cannot be played from
    // them.
    BaseSlotMachineData(int slotMachineIndex, const MachineRow& row, const Json& gen2data,
                        const Json& manifest);

    int slotMachineIndex() const { return index_; }
    SlotFamily family() const { return theme_.family; }
    const SpinStyle& spinStyle() const { return *theme_.spins; }
    std::string_view screen() const { return theme_.screen; }  // the template that plays it
    int reelCount() const { return windowSize(family()).reels; }
    int rowCount() const { return windowSize(family()).rows; }

    // ---- Bets. The window begins at the lowest bet and ends a little above what suits the wallet.
    const std::vector<double>& betAmounts() const { return betAmounts_; }
    int numberOfPossibleBets() const { return static_cast<int>(betAmounts_.size()); }
    double totalBetForIndex(int betIndex) const { return betAmounts_.at(betIndex); }
    // 0 where no line has a bet: ways machines pay by the total bet and `betBase`.
    double lineBetForIndex(int betIndex) const;
    int betBase() const { return readInt(gen2data_, "betBase", 0); }
    int defaultBetIndex = 0;  // or the one that the player chose: the bet buttons write it

    // ---- Free spins that an earlier visit left. What is owed from then on: see FreeSpinSeries.
    int freeSpinsRemaining = 0;
    int freeSpinsBetAmountIndex = 0;

    // ---- Pay-table sheet. A spin that still runs keeps the sheet it started with.
    const Json& gen2Pars() const { return gen2Pars_; }
    std::shared_ptr<const SpinSheet> spinSheet() const { return sheet_; }
    std::span<const PayLine> lines() const;  // none on ways machines
    int lineCount() const { return sheet_->lineCount(); }
    std::vector<std::string> testNames() const;                  // ascending
    const ForcedSpin* testForName(std::string_view name) const;  // none: null; as long as the sheet is held
    bool isNUEBonusEnabled() const { return readBool(gen2data_, "enabledNUEBonus", false); }
    std::string currentPARSName() const;  // what a live event asks for; empty: the machine's own sheet
    void updatePARSIfChanged();           // before every spin

    // What a reel shows while it turns, from the first name of its strip on; the stops of a spin count in it.
    // Mystery cells show `mystery`. `setIndex`: see `reelStripSet`.
    Strip reelStripDefForSet(int setIndex, int reelIndex, SymbolId mystery = noSymbol) const;

    // ---- Symbols. True when they are there, false when they cannot be had: then the machine cannot open.
    engine::Pending<bool> symbolsReady() const { return symbolsReady_; }
    int symbolDefCount() const { return symbolCount(family()); }
    const std::vector<SymbolDef>& symbolDefsByID() const { return symbolDefs_; }  // empty until ready

    // ---- Art and sound
    const Json& assets() const { return assets_; }
    std::vector<ArtPiece> art() const;  // every picture of the screen, once the symbols are ready
    const std::string& slotMachineBGSpriteFrameName() const { return background_; }
    const std::vector<std::string>& slotMachineAnimNames() const { return animNames_; }
    const std::vector<std::string>& slotMachineResourceNames() const { return sheetPaths_; }  // of sprites
    unsigned visualLayers() const;
    engine::Vec2 symbolSize() const;  // in screen units; 0 where game data names none
    std::string pathToSoundFile(std::string_view soundFile) const;
    std::string pathToBackgroundMusic() const;  // empty: the machine has no music of its own
    // What a template's row changes of the place between the reels, and of the whole frame's place.
    float addedReelGap() const { return addedReelGap_; }
    engine::Vec2 reelsMovedBy() const { return reelsMovedBy_; }

private:
    void readManifest(const Json& manifest);
    void checkWindow() const;
    void setupBets();
    void setupFreeSpins();
    void setupPlace();
    void setupPARS();
    Json completed(Json pars) const;
    void usePars(const Json& pars);
    void loadSymbolDefs();

    int index_;
    const Theme& theme_;
    Json gen2data_, assets_;
    std::string background_, symbolFile_;
    std::vector<std::string> animNames_, sheetPaths_;
    std::vector<double> betAmounts_;
    float addedReelGap_ = 0;
    engine::Vec2 reelsMovedBy_;

    std::string activeParsName_;
    Json gen2Pars_;
    std::shared_ptr<const SpinSheet> sheet_;

    std::vector<SymbolDef> symbolDefs_;
    engine::Pending<bool> symbolsReady_;
    engine::Scope scope_;
};

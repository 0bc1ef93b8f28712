#pragma once
// What a host's content may give symbols beside pictures: a sound and an effect for when they win. Ours have
// moves instead (symbol_move.h). Lives over the reels.
#include <map>
#include <memory>
#include <string>

#include "engine/audio.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "machines/data/base_slot_machine_data.h"
#include "machines/parts/reel_window.h"

class SymbolShow : public Component {
public:
    explicit SymbolShow(std::shared_ptr<const BaseSlotMachineData> machine) : machine_(std::move(machine)) {}

    void play(const ReelWindow& reels, const Window& window, const CellSet& cells);  // until it is cleared
    void clear();

protected:
    void created() override { start(*this, load()); }
    void destroyed() override;

private:
    Routine load();  // sheets, effects, sounds; what has not come by then is left out of a win
    void addEffect(const VFXDescription& effect, Vec2 place);
    std::shared_ptr<const BaseSlotMachineData> machine_;
    std::map<std::string, Sound> sounds_;  // by the names that the symbols give them
};

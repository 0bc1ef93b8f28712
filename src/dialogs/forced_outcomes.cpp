#include "dialogs/forced_outcomes.h"

#include <algorithm>

#include "data/game_bonuses.h"
#include "data/game_machines.h"
#include "data/player_machines.h"
#include "ui/placing.h"

namespace {

enum class For { all, noJackpot, jackpot, boga };

struct Outcome {
    const char *label, *name;
    For machines;
    const char* reels;  // a symbol is one hexadecimal digit; '*' the next symbol for the bonus pool
    bool bogaTumbles = false;
};

constexpr Outcome spins[] = {
    {"Treasure\nWin", "forceTreasureWinButton", For::noJackpot, "000 111 2e2 333 444"},
    {"Bonus\nWin", "forceBogaWinButton", For::noJackpot, "0b0 11b 222 b33 444"},
    {"5 Bonus\nSymbols", "force5BogaSymbolsButton", For::noJackpot, "0b0 1b1 2b2 3b3 4b4"},
    {"Bonus Win &\n5x Win", "forceBogaAnd5xWinButton", For::noJackpot, "5b0 5b1 5b2 5b3 5b4"},
    {"Scatter\nWin", "forceScatterWinButton", For::all, "0a0 1a1 2a2 3a3 444"},
    {"Scatter Win &\n5x Win", "forceScatterAnd5xWinButton", For::all, "5a0 5a1 5a2 5a3 544"},
    {"Big Win", "forceBigWinButton", For::all, "777 777 777 666 666"},
    {"4x Win", "force4xWinButton", For::all, "050 151 252 353 444"},
    {"5x Win", "force5xWinButton", For::all, "050 151 252 353 454"},
    {"Jackpot\nWin", "forceJackpotWinButton", For::all, "393 393 393 393 393"},
    {"Bonus\nPool", "forceBonusPoolButton", For::all, "0*0 1*1 2*2 3*3 4*4"},
    {"PJ\nWin", "forcePJWinButton", For::jackpot, "c00 c11 c22 c33 c44"},
    {"Wilds Test", "forceWildWinButton", For::all, "094 193 292 331 440"},
};

constexpr Outcome tumbles[] = {
    {"Treasure\nWin", "forceTreasureWinButton", For::all, "000 111 2e2 111 000"},
    {"Bonus\nWin", "forceBogaWinButton", For::boga, "510 711 6b2 7b1 5b0"},
    {"5 Bonus\nSymbols", "force5BogaSymbolsButton", For::boga, "0b0 1b1 2b2 3b3 4b4"},
    {"Bonus Win &\n5x Win", "forceBogaAnd5xWinButton", For::boga, "5b0 5b1 5b2 5b3 5b4"},
    {"Scatter\nWin", "forceScatterWinButton", For::all, "0a0 1a1 2a2 1a1 010"},
    {"Scatter Win &\n5x Win", "forceScatterAnd5xWinButton", For::all, "5a0 5a1 5a2 5a1 510"},
    {"Big Win", "forceBigWinButton", For::all, "777 777 777 666 666"},
    {"4x Win", "force4xWinButton", For::all, "050 151 252 151 010"},
    {"5x Win", "force5xWinButton", For::all, "050 151 252 151 050"},
    {"Jackpot\nWin", "forceJackpotWinButton", For::all, "292 292 292 292 292"},
    {"4x Win\nthen Bonus Win", "force4xAndBogaWinButton", For::boga, "050 151 252 151 010", true},
    {"Bonus Symbol\nthen Bonus Win", "forceBogaSymAndWinButton", For::boga, "050 151 202 111 02b", true},
};

bool suits(For machines, const std::string& mechanic) {
    const bool hasJackpot = mechanic == "classicProgressiveJackpot";
    switch (machines) {
        case For::noJackpot:
            return !hasJackpot;
        case For::jackpot:
            return hasJackpot;
        case For::boga:
            return mechanic == "tumbleBoga";
        default:
            return true;
    }
}

// The first reel whose symbol the pool lacks; past the last one when it is full.
int nextPoolReel(int slotMachineIndex) {
    const Json* collected = PlayerMachines::instance().bonusPoolSymbolsForSlotMachine(slotMachineIndex);
    int reel = 0;
    const auto isThere = [&] {
        const Json symbol = GameBonuses::instance().bonusPoolSymbolWithReelIndex(reel);
        return collected && std::ranges::find(*collected, symbol) != collected->end();
    };
    while (reel < Common::REELS && isThere()) ++reel;
    return reel;
}

ForcedReels reelsOf(const char* text, int slotMachineIndex) {
    constexpr int bonus = 13;
    ForcedReels reels(1);
    for (const char* sign = text; *sign; ++sign) {
        const int reel = static_cast<int>(reels.size()) - 1;
        if (*sign == ' ') {
            reels.emplace_back();
        } else if (*sign == '*') {
            reels.back().push_back(reel == nextPoolReel(slotMachineIndex) ? bonus : reel);
        } else {
            reels.back().push_back(*sign >= 'a' ? *sign - 'a' + 10 : *sign - '0');
        }
    }
    return reels;
}

using OnOutcome = ForceTumbleOutcomeDialogBox::OnOutcome;

void addOutcome(BuiltDialog& dialog, int place, const Outcome& outcome, int machine,
                const OnOutcome& callback) {
    constexpr int columns = 4;
    constexpr Vec2 size{200, 84}, pitch{214, 96}, first{-321, -112};
    Button& button =
        dialog.addAnswer(outcome.name, "CommonScene-OutcomeButton", [outcome, machine, callback] {
            if (callback) callback(reelsOf(outcome.reels, machine), outcome.bogaTumbles);
        });
    const Vec2 cell(static_cast<float>(place % columns), static_cast<float>(place / columns));
    button.node().setPlace(fixed(size, {first.x + cell.x * pitch.x, first.y - cell.y * pitch.y}, {.5f, 1}));
    addLabel(button.node(), "Label", outcome.label, filling(10, 6, 10, 12),
             {.font = "button", .size = 22, .fits = true});
    button.setInteractable(suits(outcome.machines, GameMachines::instance().mechanicForSlotMachine(machine)));
}

template <std::size_t count>
std::shared_ptr<DialogBox> outcomeDialog(const char* name, const Outcome (&outcomes)[count], int machine,
                                         OnOutcome callback) {
    const DialogForm form{name, "GenericDialog-Background-ipad", {920, 480}, "OUTCOMES"};
    return BuiltDialog::make(form, [&outcomes, machine, callback = std::move(callback)](BuiltDialog& dialog) {
        int place = 0;
        for (const Outcome& outcome : outcomes) addOutcome(dialog, place++, outcome, machine, callback);
    });
}

}  // namespace

std::shared_ptr<DialogBox> ForceSpinOutcomeDialogBox::dialogBoxWithSlotMachineIndex(
    int slotMachineIndex, std::function<void(const ForcedReels&)> callback) {
    return outcomeDialog("ForceSpinOutcomeDialogBox", spins, slotMachineIndex,
                         [callback = std::move(callback)](const ForcedReels& reels, bool) {
                             if (callback) callback(reels);
                         });
}

std::shared_ptr<DialogBox> ForceTumbleOutcomeDialogBox::dialogBoxWithSlotMachineIndex(int slotMachineIndex,
                                                                                      OnOutcome callback) {
    return outcomeDialog("ForceTumbleOutcomeDialogBox", tumbles, slotMachineIndex, std::move(callback));
}

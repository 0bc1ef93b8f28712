/*
 * Keeps what the theme families have in common: standard values for asset keys, the shared bottom
 * bar, and the search across the families' tables. An entry that names a key alone is resolved
 * against the standards while a machine's table is built; where the bar is used, its entries are
 * then added for keys still unset. findTheme leads from the name in a machine row to its theme,
 * and from a template to the theme shown in its place. The data is constant and handed out as
 * spans and pointers, so callers own nothing.
 */
#include <algorithm>

#include "machines/data/themes/theme.h"

namespace {

// Stored as text, not as a JSON array. It does not begin with "_", so no art word is put in front.
constexpr std::string_view white = "[255, 255, 255]";

// Searched whenever a theme lists a key alone: {"title"} in Chess gives "_machine_title.png" and
// so "chess_machine_title.png". A key without an entry here throws logic_error, but not before a
// machine that needs it is built. Positions have no standard, so themes must give their values
// themselves. Each entry needs a value of its own, since Standard here would send the lookup round
// in circles. A changed value reaches the themes that name the key alone, not those that give
// their own.
constexpr AssetEntry standards[] = {
    // Title, pages of the pay table and their buttons
    {"title", "_machine_title.png"},
    {"buttonLeft",
     Buttons{"_button_left_normal.png", "_button_left_pressed.png", "_button_left_disabled.png"}},
    {"buttonRight",
     Buttons{"_button_right_normal.png", "_button_right_pressed.png", "_button_right_disabled.png"}},
    {"buttonClose",
     Buttons{"_button_close_normal.png", "_button_close_pressed.png", "_button_close_disabled.png"}},
    // Bottom bar
    {"buttonInfo",
     Buttons{"_button_info_normal.png", "_button_info_pressed.png", "_button_info_disabled.png"}},
    {"betFrame", "_frame_bet.png"},
    {"betFontColor", white},
    {"betFontSize", barTextSize},
    {"winFrame", "_frame_win.png"},
    {"winFontColor", white},
    {"winFontSize", barTextSize},
    {"buttonMaxBet",
     Buttons{"_button_max_bet_normal.png", "_button_max_bet_pressed.png", "_button_max_bet_disabled.png"}},
    {"buttonSpin",
     Buttons{"_button_spin_normal.png", "_button_spin_pressed.png", "_button_spin_disabled.png"}},
    {"buttonStop",
     Buttons{"_button_stop_normal.png", "_button_stop_pressed.png", "_button_stop_disabled.png"}},
    {"buttonLowerBet", Buttons{"_button_bet_decrease_normal.png", "_button_bet_decrease_pressed.png",
                               "_button_bet_decrease_disabled.png"}},
    {"buttonRaiseBet", Buttons{"_button_bet_increase_normal.png", "_button_bet_increase_pressed.png",
                               "_button_bet_increase_disabled.png"}},
    // Reels and wins
    {"reelFrame", "_reel_frame.png"},
    {"reelBackground", "_reel_frame.png"},
    {"reelOverlay", "_overlay.png"},
    {"activeSymbolHighlight", "_pay_highlight_active.png"},
    {"activeTwinSymbolHighlight", "_pay_highlight_active_twin.png"},
    {"inactiveSymbolHighlight", "_pay_highlight_inactive.png"},
    {"payWaySymbolHighlight", "_payway_win.png"},
    {"payWayWinFont", "_font_payway_win"},
    {"winFont", "font_large"},
    {"multiplierImage", "_2x_multiplier.png"},
    {"cloneEffectName", "_clone_effect_active"},
    {"bigWinEffect", "results_big_win_active"},
    {"superWinEffect", "results_super_win_active"},
    {"megaWinEffect", "results_mega_win_active"},
    // Backgrounds, free-spin dialogs and counter
    {"normalSpinsBackground", "_machine_bg.png"},
    {"freeSpinsBackground", "_machine_bg_bonus.png"},
    {"freeSpinsStartDialogBackground", "_popup_spin_awarded.png"},
    {"freeSpinsStartDialogFont", "_font_popup"},
    {"freeSpinsAddedDialogBackground", "_popup_extra_spin_start.png"},
    {"freeSpinsAddedDialogFont", "_font_popup"},
    {"freeSpinsEndDialogBackground", "_popup_you_won.png"},
    {"freeSpinsEndDialogFont", "_font_popup"},
    {"freeSpinsBackgroundMusic", "free_spin_music.mp3"},
    {"freeSpinsFrame", "_counter_spin.png"},
    {"freeSpinsFont", "_font_counter"},
    {"freeSpinsReelFrame", "_reel_frame_bonus.png"},
    // Choice of free spins
    {"freeSpinsChoiceDialogBackground", "_popup_bonus_bg2.png"},
    {"expandingWildsInfo", "_popup_bonus_info_2.png"},
    {"expandingWildsBackground", "_machine_bg_bonus_p1.png"},
    {"expandingWildsReelFrame", "_reel_frame_bonus_p1.png"},
    {"buttonExpandingWilds", Buttons{"_popup_bonus_button_2_normal.png", "_popup_bonus_button_2_pressed.png",
                                     "_popup_bonus_button_2_disabled.png"}},
    {"multipliersInfo", "_popup_bonus_info_1.png"},
    {"multipliersBackground", "_machine_bg_bonus_p2.png"},
    {"multipliersReelFrame", "_reel_frame_bonus_p2.png"},
    {"buttonMultipliers", Buttons{"_popup_bonus_button_1_normal.png", "_popup_bonus_button_1_pressed.png",
                                  "_popup_bonus_button_1_disabled.png"}},
    {"multiplierActiveFormat", "_bonus_%dx_active"},
    {"multiplierLoopFormat", "_bonus_%dx_loop"},
    // Bonus wheel and its jackpot
    {"jackpotFrame", "_frame_progressive.png"},
    {"jackpotFont", "_font_jackpot_counter"},
    {"jackpotMultiplierFontColor", white},
    {"spinRule", "_frame_spin_rule.png"},
    {"bonusWinDialog", "_bonus_results_popup.png"},
    {"bonusWinFont", "_font_bonus_result"},
    {"bonusBreakdownFont", "_font_bonus_math"},
    {"buttonBonusSpin", Buttons{"_button_bonus_spin_normal.png", "_button_bonus_spin_pressed.png",
                                "_button_bonus_spin_disabled.png"}},
    {"wheelTransitionInEffect", "_bonus_transition_in"},
    {"wheelHighlightWedgeEffect", "_bonus_win"},
    {"wheelTriggerSound", "you_win_4.mp3"},
    {"wheelSpinMusic", "bonus_music.mp3"},
    {"wheelTickSound", "wheel_tick.mp3"},
    {"wheelCompleteSound", "you_win_3.mp3"},
    // Sounds
    {"anticipationSound", "symbol_anticipation.mp3"},
    {"bonusSymbolSound", "symbol_bonus.mp3"},
    {"walkingWildSound", "symbol_walking_wild.mp3"},
    {"stickyWildSound", "symbol_sticky_wild.mp3"},
    {"expandingWildSound", "symbol_expanding_wild.mp3"},
    {"symbolLand", "symbol_land_1.mp3"},
    {"symbolVanishSound", "symbol_disappear.mp3"},
    {"bonusWon", "bonus_win.mp3"},
    {"winSoundFormat", "win_%d.mp3"},
    // Treasure pick and pick bonus
    {"bonusFreeSpinsOverlay", "_smbl_bonus_items_freespins.png"},
    {"bonusFreeSpinsWonOverlay", "_smbl_bonus_items_freespins_youwon.png"},
    {"bonusCoinsOverlay", "_smbl_bonus_items_coins.png"},
    {"bonusCoinsWonOverlay", "_smbl_bonus_items_coins_youwon.png"},
    {"bonusGameItemNames", Texts{{"item_a", "item_b", "item_c"}}},
    {"bonusGameBackground", "_pick_bonus_bg.png"},
    {"bonusGameFont", "_font_counter"},
    {"bonusGameTransitionIn", "_bonus_transition_in"},
    {"bonusGameTransitionOut", "_bonus_transition_out"},
    {"bonusGameTitleFormat", "_bonus_title_%@.png"},
    {"bonusGameItemIdleFormat", "_%@_%d_idle"},
    {"bonusGameItemSelectFormat", "_%@_%d_selectreveal"},
};

// Fills gaps key by key: Chess keeps the raiseBetXPosition of 170 from its skin, while Ninja,
// which sets no bar keys, gets 166 from here. The picture names begin with "common_" rather than
// "_", so they take no art word and are the same for each machine. Six entries are Buttons with
// three keys each and fourteen are single, which makes 6 * 3 + 14 = 32 keys, the same set as in
// ownBar.
constexpr AssetEntry commonBar[] = {
    {"buttonInfo", Buttons{"common_button_info_normal.png", "common_button_info_pressed.png",
                           "common_button_info_disabled.png"}},
    {"betFrame", "common_frame_bet.png"},
    {"betXPosition", 0},
    {"betYPosition", 45},
    {"betFontColor", "[246, 163, 1]"},
    {"betFontSize", barTextSize},
    {"winFrame", "common_frame_win.png"},
    {"winXPosition", 0},
    {"winYPosition", 45},
    {"winFontColor", "[246, 163, 1]"},
    {"winFontSize", barTextSize},
    {"buttonMaxBet", Buttons{"common_button_max_bet_normal.png", "common_button_max_bet_pressed.png",
                             "common_button_max_bet_disabled.png"}},
    {"buttonSpin", Buttons{"common_button_spin_normal.png", "common_button_spin_pressed.png",
                           "common_button_spin_disabled.png"}},
    {"buttonStop", Buttons{"common_button_stop_normal.png", "common_button_stop_pressed.png",
                           "common_button_stop_disabled.png"}},
    {"buttonLowerBet",
     Buttons{"common_button_bet_decrease_normal.png", "common_button_bet_decrease_pressed.png",
             "common_button_bet_decrease_disabled.png"}},
    {"lowerBetXPosition", -166},
    {"lowerBetYPosition", -40},
    {"buttonRaiseBet",
     Buttons{"common_button_bet_increase_normal.png", "common_button_bet_increase_pressed.png",
             "common_button_bet_increase_disabled.png"}},
    {"raiseBetXPosition", 166},
    {"raiseBetYPosition", -40},
};

}  // namespace

// standardValue returns references into this array, so it must stay static and not be built for
// each call.
AssetEntries standardAssets() { return standards; }
AssetEntries commonBarAssets() { return commonBar; }

// Compares both names exactly, so "Rarav" and "Voror" lead to the same theme. nullptr is an
// ordinary answer, which whyNotPlayable turns into a reason.
const Theme* findTheme(std::string_view name) {
    // Themes without a second name have an empty nameInClass, so an empty name would match the
    // first of them.
    if (name.empty()) return nullptr;
    // A family's themes are found only if its table is in this list. The first match ends the
    // search, so of two themes with one name the earlier would hide the later.
    for (const auto themes : {diamondsThemes(), vodiDoreThemes(), zuraRuzaThemes(), vivodoThemes(),
                              raravThemes(), rezezThemes(), geishaThemes(), dravinThemes(), wheelThemes(),
                              dozivizThemes(), dezeVivorThemes(), egyptThemes(), thirdPartyThemes()}) {
        const auto found = std::find_if(themes.begin(), themes.end(), [&](const Theme& theme) {
            return theme.name == name || theme.nameInClass == name;
        });
        // The span is a local copy, but the theme it leads to lives on in its static table, so the
        // pointer stays valid after the return.
        if (found != themes.end()) return &*found;
    }
    return nullptr;
}

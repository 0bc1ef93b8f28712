// One theme for any number of machines, whose rows bring their art.
#include "machines/data/themes/theme.h"

namespace {

constexpr AssetEntry thirdParty[] = {
    {"buttonInfo", Buttons{"_button_pay_idle.png", "_button_pay_pressed.png", "_button_pay_deactivated.png"}},
    {"infoPages", Texts{{"_info_game_rules.png", "_bonus_rules.png", "_info_paytables.png",
                         "_info_paylines.png", "_info_paylines_2.png"}}},
    {"buttonLeft", sameForAll("_button_info_arrow_left.png")},
    {"buttonLeftXPosition", -80},
    {"buttonRight", sameForAll("_button_info_arrow_right.png")},
    {"buttonRightXPosition", 80},
    {"buttonClose", sameForAll("_button_info_close.png")},
    {"buttonCloseXPosition", 30},
    {"buttonCloseYPosition", 30},
    {"betFrame", "_ui_backing.png"},
    {"betXPosition", -260},
    {"betYPosition", 15},
    {"betFontColor"},
    {"betFontSize"},
    {"winXPosition", 200},
    {"winYPosition", 15},
    {"winFontColor"},
    {"winFontSize"},
    {"buttonMaxBet",
     Buttons{"_button_max_idle.png", "_button_max_pressed.png", "_button_max_deactivated.png"}},
    {"buttonSpin",
     Buttons{"_button_spin_idle.png", "_button_spin_pressed.png", "_button_spin_deactivated.png"}},
    {"buttonStop", Buttons{"_button_autostop_idle.png", "_button_autostop_pressed.png",
                           "_button_autostop_deactivated.png"}},
    {"buttonLowerBet", Buttons{"_button_bet_decrease_idle.png", "_button_bet_decrease_pressed.png",
                               "_button_bet_decrease_deactivated.png"}},
    {"lowerBetXPosition", -440},
    {"lowerBetYPosition", -2},
    {"buttonRaiseBet", Buttons{"_button_bet_increase_idle.png", "_button_bet_increase_pressed.png",
                               "_button_bet_increase_deactivated.png"}},
    {"raiseBetXPosition", -90},
    {"raiseBetYPosition", -2},
    {"freeSpinsStartDialogBackground", "_popup_bonus.png"},
    {"freeSpinsStartDialogFont", "font_large"},
    {"freeSpinsStartYPosition", -200},
    {"freeSpinsAddedDialogBackground", "_popup_extra_spins.png"},
    {"freeSpinsAddedDialogFont", "font_large"},
    {"freeSpinsAddedYPosition", -230},
    {"freeSpinsEndDialogBackground", "_popup_youwon.png"},
    {"freeSpinsEndDialogFont", "font_large"},
    {"freeSpinsEndYPosition", -350},
};

constexpr Theme themes[] = {
    {.name = "ThirdPartyNoSkinMechanic",
     .family = SlotFamily::ThirdParty,
     .assets = {thirdParty},
     .bar = BottomBar::asked,
     .plain = "ThirdPartyNoSkinMechanic",
     .screen = changingScreen,
     .spins = &themedSpins},
};

}  // namespace

std::span<const Theme> thirdPartyThemes() { return themes; }

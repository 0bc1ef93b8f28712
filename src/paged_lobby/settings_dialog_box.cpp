/*
 * Builds the settings dialog from a table of switches. Each table row knows how to read its
 * setting and how to change it, so the dialog itself keeps no state: the switches are set from the
 * live values when it is built, and a tap writes straight back. Another setting needs a new table
 * row and enough height in the form.
 */
#include "paged_lobby/settings_dialog_box.h"

#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/player_data.h"
#include "data/player_identity.h"
#include "ui/placing.h"
#include "ui/toggles.h"

namespace {

// The rows start at 66, 150 and 234 below the panel's top, and the last ends at 318, within the
// form's height of 360.
constexpr float rowHeight = 84, margin = 34, topMargin = 66;

// Plain function pointers, so the lambdas in the table cannot capture anything and have to reach
// their data through the instances.
struct Setting {
    const char* label;
    SlidingToggleButton::Words words;
    bool (*isOn)();
    void (*set)(bool on);
};

const std::vector<Setting>& allSettings() {
    // The table is built once and kept, which is safe for the values because isOn is a function
    // and is asked again for each dialog. Without a sound controller the first two switches show
    // off and changing them has no effect.
    static const std::vector<Setting> rows{
        {"Music",
         {},
         [] { return SoundController::instance() && SoundController::instance()->isMusicEnabled(); },
         [](bool on) {
             if (auto* sounds = SoundController::instance()) sounds->setMusicState(on);
         }},
        {"Sound",
         {},
         [] { return SoundController::instance() && SoundController::instance()->isSoundEnabled(); },
         [](bool on) {
             if (auto* sounds = SoundController::instance()) sounds->setSoundState(on);
         }},
        {"Disable Max Bet",
         {"YES", "NO"},
         [] { return PlayerIdentity::instance().maxBetDisabled(); },
         [](bool on) {
             // Stored before the event is raised, so that a listener reading the setting gets the
             // new value. On means that the button is disabled, hence YES for on.
             PlayerIdentity::instance().setMaxBetDisabled(on);
             GameHandler::OnMaxBetClick().raise();  // an open machine follows at once
         }}};
    return rows;
}

void addSetting(Node& panel, const Setting& setting, float below) {
    // The row is as wide as the panel less a margin on either side: 620 - 68 = 552. The label
    // leaves 190 free at the right, where the switch stands.
    Node& row = Node::create(setting.label, &panel,
                             {{0, 1}, {1, 1}, {.5f, 1}, {0, -below}, {-2 * margin, rowHeight}});
    addLabel(row, "settingLabel", setting.label, filling(10, 0, 190, 0),
             {.font = "text", .size = 34, .align = Align::left, .fits = true});
    // Only the function pointer is copied into the callback, so a later tap does not need the
    // setting reference.
    auto& toggle = SlidingToggleButton::buttonWithImageName(
        row, "SettingsDialog-ToggleButton", setting.words, setting.isOn(),
        [set = setting.set](SlidingToggleButton& tapped) { set(tapped.isEnabled()); });
    toggle.node().setPlace(fixed(toggle.node().size(), {-10, 0}, {1, .5f}, {1, .5f}));
}

}  // namespace

std::shared_ptr<DialogBox> SettingsDialogBox::dialogBoxWithDelegate(DialogBox::OnClose onClose) {
    const DialogForm form{"SettingsDialogBox", "SettingsDialog-Background-ipad", {620, 360}, "SETTINGS"};
    const auto fill = [](BuiltDialog& dialog) {
        float below = topMargin;
        for (const Setting& setting : allSettings()) {
            // A divider goes above each row but the first, 2 higher than the row: at 148 and 232.
            if (below > topMargin)
                putBelow(addFrame(dialog.panel(), "divider", "SettingsDialog-Divider").node(), below - 2);
            addSetting(dialog.panel(), setting, below);
            below += rowHeight;
        }
        // The switches have acted already; this one call on closing covers however many of them
        // were tapped.
        dialog.whenClosed([] { PlayerData::instance().handleSettingsChange(); });
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}

/*
 * Builds the dialog for a new level: a blinking character, the level in picture digits, and two
 * boxes with the bonus chips and the new maximum bet. The entry function only describes the form
 * and hands BuiltDialog a function that fills the panel; the helpers above it each place one part.
 * Positions count from the panel's anchors, with y growing upwards, so distances below the top
 * edge are negative.
 */
#include "paged_lobby/level_up_dialog_box.h"

#include <array>

#include "engine/routine.h"
#include "engine/tween.h"
#include "ui/placing.h"

namespace {

// Each digit stands in the middle of a cell of its own width, all on one line.
void addLevelDigits(Node& panel, int level, float below) {
    // Indexed by the digit itself, in the order 0 to 9. For level 12 the total is 50 + 94 = 144,
    // so the row starts at -72; the 1 has its middle at -47, the next cell starts at -22, and the
    // 2 has its middle at 25.
    constexpr std::array<float, 10> widths{125, 50, 94, 99, 103, 97, 97, 96, 96, 97};
    // A level of 0 or less gives no digits at all. This also keeps a minus sign away from widthOf,
    // which can only look up digits.
    const std::string digits = level > 0 ? std::to_string(level) : "";
    const auto widthOf = [&](char digit) { return widths.at(static_cast<std::size_t>(digit - '0')); };
    float total = 0;
    for (const char digit : digits) total += widthOf(digit);
    float x = -total / 2;
    for (const char digit : digits) {
        Node& picture =
            addFrame(panel, std::string("Digit_") + digit, std::string("LevelUpDialog-Digit-") + digit)
                .node();
        picture.setPlace(fixed(picture.size(), {x + widthOf(digit) / 2, -below}, {.5f, 1}));
        x += widthOf(digit);
    }
}

// The loop has no end of its own. It is started on the character image, and the eyes are a child
// of that image's node. Shutting takes .08 seconds and opening begins after .12, so the eyes stay
// shut for about .04.
Routine blink(Weak<Node> eyes) {
    for (;;) {
        co_await wait(2.4);
        tweenScale(*eyes, {1, .1f}, {.seconds = .08});
        co_await wait(.12);
        tweenScale(*eyes, {1, 1}, {.seconds = .1});
    }
}

void addCharacter(Node& panel) {
    Image& character = addFrame(panel, "CharacterImage", "LevelUpDialog-Character");
    character.node().setPlace(fixed(character.node().size(), {40, -40}, {0, 1}, {0, 1}));
    Node& eyes = addFrame(character.node(), "Eyes", "LevelUpDialog-Eyes").node();
    eyes.setPlace(fixed(eyes.size(), {0, 8}));
    start(character, blink(eyes));
}

// The side is a fraction of the boxes' width: .25 is the middle of the left half, .75 that of the
// right. The text may take half the width less 40, so with boxes 600 wide it gets 260 and keeps 20
// free on either side. The icon hangs from the top edge and the text stands on the bottom edge.
void addGain(Node& boxes, const char* icon, float side, const char* name, const std::string& text, int size) {
    Node& picture = addFrame(boxes, std::string(name) + "Icon", icon).node();
    picture.setPlace(fixed({80, 80}, {0, -14}, {side, 1}, {.5f, 1}));
    addLabel(boxes, name, text, fixed({boxes.size().x / 2 - 40, 48}, {0, 14}, {side, 0}, {.5f, 0}),
             {.font = "number", .size = size, .fits = true});
}

}  // namespace

std::shared_ptr<DialogBox> Dialog::LevelUpDialogBox::dialogBoxWithLevel(int level, const Gains& gains,
                                                                        DialogBox::OnClose onClose) {
    const DialogForm form{
        "LevelUpDialogBox", "LevelUpDialog-Background-ipad", {720, 540}, "LEVEL UP!", false};
    // Level and gains are captured by value, so the filling does not depend on the caller's
    // objects.
    const auto fill = [level, gains](BuiltDialog& dialog) {
        Node& panel = dialog.panel();
        addCharacter(panel);
        addLevelDigits(panel, level, 146);
        Node& boxes = putBelow(addFrame(panel, "infoBoxes", "LevelUpDialog-InfoBoxes").node(), 246);
        addGain(boxes, "LevelUpDialog-ChipStackIcon", .25f, "bonusChipsLabel",
                Common::stringWithChips(gains.bonusChips), 40);
        addGain(boxes, "LevelUpDialog-PayLinesIcon", .75f, "maxBetLabel",
                Common::stringWithChips(gains.newMaxBet) + (gains.maxBetIsPerLine ? " per line" : ""), 32);
        // No action is attached to this answer; what the caller wants done afterwards belongs in
        // onClose.
        dialog.addAnswer("CollectButton", "CommonScene-CollectButton");
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}

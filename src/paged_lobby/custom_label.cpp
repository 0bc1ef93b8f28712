/*
 * Two labels for amounts that can count up: one sets its text from a picture for each character,
 * the other writes ordinary text. Both leave the counting to a `CountUp`, which hands each value
 * to a formatter. In the picture label every new text removes the old glyphs and lays out new
 * ones, and ordinary letters step in when no picture is found at all.
 */
#include "paged_lobby/custom_label.h"

#include "base/number_text.h"
#include "core/ui_utils.h"
#include "ui/placing.h"

namespace {

std::string glyphName(char character) {
    switch (character) {
        case '$':
            return "dollar";
        case ',':
            return "comma";
        case '.':
            return "period";
        default:
            // Other characters are their own name: '7' looks for the picture "7" in the folder.
            return {character};
    }
}

}  // namespace

CustomLabel& CustomLabel::labelWithFolderPathForGlyphs(Node* parent, const std::string& folder) {
    Node& node = Node::create("CustomLabel", parent, fixed({}));
    auto& label = add<CustomLabel>(node);
    label.folder_ = folder.empty() ? "" : folder + "/";
    label.count_ = add<CountUp>(
        node, [&label](double amount) { label.setText(label.formattedStringForCurrencyAmount(amount)); });
    return label;
}

void CustomLabel::setText(const std::string& text) {
    for (Node* old : node().children()) destroy(old);
    const Vec2 size = addGlyphs(text);
    node().setSize({size.x, fixedHeight_ > 0 ? fixedHeight_ : size.y});
    // A width of 0 means that not one character had a picture. If only some are lacking, those are
    // left out and the rest stays as pictures.
    if (size.x == 0 && !text.empty()) writePlainly(text);
}

Vec2 CustomLabel::addGlyphs(const std::string& text) {
    Vec2 size;
    for (const char character : text) {
        const Sprite picture = UIUtils::getKeySprite(folder_ + glyphName(character));
        if (!picture) continue;
        Node& glyph = UIUtils::createImage(&node(), picture, {.5f, 0}).node();
        glyph.setName(glyphName(character));
        const Vec2 own = glyph.size();
        // `size.x` is the width used so far, and a glyph is placed by the middle of its lower
        // edge: widths of 20 and 30 put the glyphs at 10 and 35 and give 50 in all. A comma hangs
        // 4 lower.
        Vec2 place{size.x + own.x / 2, character == ',' ? -4.f : 0.f};
        // These shifts move the glyphs only; the size returned doesn't include them.
        if (slotMachineIndex == 45) place += {own.x, -45};
        if (slotMachineIndex == 53 || slotMachineIndex == 80) place.y = -25;
        glyph.setAnchoredPosition(place);
        size = {size.x + own.x, std::max(size.y, own.y)};
    }
    return size;
}

void CustomLabel::writePlainly(const std::string& text) {
    const float height = fixedHeight_ > 0 ? fixedHeight_ : 64;
    // The letters get four fifths of the height, cut to a whole number: 64 gives 51.
    Text& letters = addLabel(node(), "Letters", text, filling(),
                             {.font = "number", .size = static_cast<int>(height * .8f)});
    node().setSize({letters.preferredSize().x, height});
}

std::string CustomLabel::formattedStringForCurrencyAmount(double amount) const {
    return Common::stringWithDouble(amount, FractionMode::NEVER_SHOW_FRACTION, 0,
                                    forceNoCurrencySign_ ? "" : "$", false);
}

void CustomLabel::setCurrencyAmount(double amount, double duration) {
    const bool rises = amount > count_->shown();
    // Only a rise is counted. With 100 shown, 150 counts up over the duration, 80 appears at once,
    // and 100 again changes nothing unless the duration is 0.
    if (duration <= 0 || amount < count_->shown()) return count_->show(amount);
    if (rises) count_->countTo(amount, duration);
}

void CustomLabel::setNumberAmount(double amount, double duration) {
    // Set before the amount, because the formatter reads it for each value shown.
    forceNoCurrencySign_ = true;
    setCurrencyAmount(amount, duration);
}

IncrementingLabel& IncrementingLabel::create(Node* parent) {
    Node& node = cornerNode(parent, "IncrementingLabel");
    auto& tally = add<IncrementingLabel>(node);
    tally.label = add<Text>(node, "", "number", 20, Align::upperLeft);
    // `format` runs for each value, so `labelFormat` and `fractionMode` take effect with the next
    // number shown.
    tally.count_ = CountUp::on(*tally.label, [&tally](double value) { return tally.format(value); });
    return tally;
}

void IncrementingLabel::setCurrentValue(double value) { count_->show(value); }

void IncrementingLabel::setTargetValue(double target, double seconds,
                                       std::function<void()> onIncrementComplete) {
    count_->countTo(target, seconds, std::move(onIncrementComplete));
}

std::string IncrementingLabel::format(double value) const {
    const std::string number = Common::stringWithDouble(value, fractionMode, 2, "", false);
    // Every "%@" in the format gives way to the number: "Win %@" with 250 becomes "Win 250". An
    // empty format leaves the bare number.
    return labelFormat.empty() ? number : replacedAll(labelFormat, "%@", number);
}

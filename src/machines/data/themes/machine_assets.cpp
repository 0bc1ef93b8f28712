// Puts a machine's asset table together from the rows of its theme.
#include <algorithm>

#include "machines/data/themes/machine_rows.h"

namespace {

// Joins the lambdas into one visitor for std::visit. It must cover every alternative of
// AssetValue, so a new struct there without a case does not compile.
template <class... Cases>
struct Overloaded : Cases... {
    using Cases::operator()...;
};

// The result refers into the static table, not into the local span. A standard must not itself be
// Standard, or set would call itself without end.
const AssetValue& standardValue(std::string_view key) {
    const auto entries = standardAssets();
    const auto found = std::find_if(entries.begin(), entries.end(), [&](auto& e) { return e.key == key; });
    if (found == entries.end()) throw std::logic_error("no standard value for " + std::string(key));
    return found->value;
}

// Later entries replace earlier ones with the same key. The row is held by reference and must
// outlive the builder.
class AssetBuilder {
public:
    AssetBuilder(std::string_view art, const Json& rowValues) : art_(art), row_(rowValues) {}

    void add(AssetEntries entries) {
        for (const auto& [key, value] : entries) set(std::string(key), value);
    }
    Json take() { return std::move(assets_); }

private:
    // With the art word "voror", "_reel_frame.png" becomes "voror_reel_frame.png", while
    // "font_popup" stays as it is.
    std::string named(std::string_view text) const {
        return text.starts_with('_') ? art_ + std::string(text) : std::string(text);
    }

    // Absent erases exactly this key; to take away a button's picture it has to name one of the
    // three keys, such as "buttonInfoNormal".
    void set(const std::string& key, const AssetValue& value) {
        std::visit(Overloaded{
                       [&](Standard) { set(key, standardValue(key)); },
                       [&](Absent) { assets_.erase(key); },
                       [&](FromRow) { assets_[key] = readDouble(row_, key); },
                       [&](std::string_view text) { assets_[key] = named(text); },
                       [&](double number) { assets_[key] = number; },
                       [&](bool on) { assets_[key] = on; },
                       [&](const Buttons& images) {
                           assets_[key + "Normal"] = named(images.normal);
                           assets_[key + "Touched"] = named(images.touched);
                           assets_[key + "Disabled"] = named(images.disabled);
                       },
                       [&](const Texts& texts) { assets_[key] = list(texts.items, "", ""); },
                       [&](const Pages& pages) { assets_[key] = list(pages.items, "_info_", ".png"); },
                   },
                   value);
    }

    // Unused slots of the five are empty and are skipped. The page "rules" becomes
    // "_info_rules.png" first, so that named can still put the art word in front.
    Json list(std::span<const std::string_view> items, std::string_view before,
              std::string_view after) const {
        Json result = Json::array();
        for (const auto item : items) {
            if (!item.empty()) result.push_back(named(std::string(before).append(item).append(after)));
        }
        return result;
    }

    std::string art_;
    const Json& row_;
    Json assets_ = Json::object();
};

// For asked, the flag is read from the assets, so the row's values must have been filled in
// before.
bool usesCommonBar(const Theme& theme, const Json& assets) {
    return theme.bar == BottomBar::common ||
           (theme.bar == BottomBar::asked && readBool(assets, "isUseCommonBottomHUD", true));
}

// The values stand in for what is missing only.
void fillIn(Json& assets, const Json& values) {
    for (const auto& [key, value] : values.items()) {
        if (!assets.contains(key)) assets[key] = value;
    }
}

// A template's row without art of its own shows the theme that the template was made from.
const Theme& shownTheme(const Theme& theme, const MachineRow& row) {
    return theme.isTemplate() && !row.codeDirName ? *findTheme(theme.plain) : theme;
}

}  // namespace

// The view points into the row or a theme table, so the row must outlive it.
std::string_view artWord(const Theme& theme, const MachineRow& row) {
    return theme.isTemplate() && row.codeDirName ? std::string_view(*row.codeDirName)
                                                 : shownTheme(theme, row).art;
}

Json machineAssets(const Theme& theme, const MachineRow& row) {
    AssetBuilder builder(artWord(theme, row), row.machineData);
    for (const auto entries : shownTheme(theme, row).assets) builder.add(entries);
    Json assets = builder.take();
    // Comes before the bar, so that the row's own bar values win and usesCommonBar finds the row's
    // flag. What the theme set still beats the row.
    if (theme.isTemplate() && row.codeDirName) fillIn(assets, row.machineData);
    if (usesCommonBar(theme, assets)) {
        // A second builder, because adding to the first would replace what the theme set: Pirate's
        // betYPosition stays 40 and does not become 45.
        AssetBuilder bar("", row.machineData);
        bar.add(commonBarAssets());
        fillIn(assets, bar.take());
    }
    return assets;
}

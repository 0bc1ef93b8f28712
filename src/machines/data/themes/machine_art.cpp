#include "machines/data/themes/machine_art.h"

#include "base/number_text.h"

namespace {

class ArtList {
public:
    explicit ArtList(const Json& assets) : assets_(assets) {}

    void add(std::string_view imageName, ArtRole role, int kind = -1) {
        const std::string key = artKey(imageName);
        if (!key.empty()) pieces_.push_back({key, role, kind});
    }
    void addAsset(std::string_view asset, ArtRole role, std::string_view otherwise = "") {
        add(readText(assets_, asset, otherwise), role);
    }
    void addFrame(const FurtherPictures& further) {
        const auto asset = assets_.contains("reelFrame") ? "reelFrame" : "reelBackground";
        addAsset(asset, ArtRole::reelFrame, further.reelFrame);
    }
    void addTitle(const FurtherPictures& further) {
        addAsset("title", ArtRole::title, further.title);
        for (const std::string_view message : further.titleMessages) add(message, ArtRole::titleMessage);
        addAsset("freeSpinTitle", ArtRole::freeSpinsTitleMessage, further.freeSpinsTitle);
    }
    void addFreeSpins(const FurtherPictures& further, std::string_view background) {
        if (!assets_.contains("freeSpinsEndDialogBackground")) return;  // some have no other dialog
        addAsset("freeSpinsFrame", ArtRole::freeSpinsFrame);
        addAsset("freeSpinsStartDialogBackground", ArtRole::freeSpinsStartDialog);
        if (readText(assets_, "freeSpinsAddedDialogBackground", "") !=
            readText(assets_, "freeSpinsStartDialogBackground", "")) {
            addAsset("freeSpinsAddedDialogBackground", ArtRole::freeSpinsAddedDialog);
        }
        addAsset("freeSpinsEndDialogBackground", ArtRole::freeSpinsEndDialog);
        addDigits("freeSpinsStartDialogFont", ArtRole::startDialogDigit);
        addDigits("freeSpinsFont", ArtRole::counterDigit);
        if (const auto font = readText(assets_, "freeSpinsStartDialogFont", ""); !font.empty()) {
            add(font + "_dollar", ArtRole::startDialogDollar);
        }
        const std::string evening = further.freeSpinsBackground.empty()
                                        ? artKey(background) + "_bonus"
                                        : std::string(further.freeSpinsBackground);
        if (!offersChoice()) addAsset("freeSpinsBackground", ArtRole::freeSpinsBackground, evening);
        addAsset("freeSpinsReelFrame", ArtRole::freeSpinsReelFrame);
    }
    // Each kind has a look of its own; in the order of `ReelSet`.
    void addChoice(const FurtherPictures& further) {
        if (!offersChoice()) return;
        int kind = 0;
        for (const std::string feature : {"multipliers", "expandingWilds"}) {
            add(further.chosenTitles[static_cast<std::size_t>(kind)], ArtRole::freeSpinsTitleMessage, kind);
            add(readText(assets_, feature + "Background"), ArtRole::freeSpinsBackground, kind);
            add(readText(assets_, feature + "ReelFrame"), ArtRole::freeSpinsReelFrame, kind);
            add(readText(assets_, feature + "Info"), ArtRole::freeSpinsChoice, kind++);
        }
    }
    void addPayTable() {
        const Json pages = readList(assets_, "infoPages", Json::array());
        for (const auto& page : pages) add(toText(page, "infoPages"), ArtRole::payTablePage);
        addAsset("buttonCloseNormal", ArtRole::payTableButton, "button_close_normal");
        addAsset("buttonCloseTouched", ArtRole::payTableButton, "button_close_pressed");
        addAsset("buttonCloseDisabled", ArtRole::payTableButton, "button_close_disabled");
        if (pages.size() < 2) return;
        for (const auto asset : {"buttonRightNormal", "buttonRightTouched", "buttonRightDisabled",
                                 "buttonLeftNormal", "buttonLeftTouched", "buttonLeftDisabled"}) {
            addAsset(asset, ArtRole::payTableButton);
        }
    }
    std::vector<ArtPiece> take() { return std::move(pieces_); }

private:
    bool offersChoice() const { return assets_.contains("freeSpinsChoiceDialogBackground"); }
    void addDigits(std::string_view font, ArtRole role) {
        const std::string name = readText(assets_, font, "");
        if (name.empty()) return;
        for (int digit = 0; digit < 10; ++digit) add(name + "_" + std::to_string(digit), role);
    }

    const Json& assets_;
    std::vector<ArtPiece> pieces_;
};

}  // namespace

std::string_view artRoleName(ArtRole role) {
    static constexpr std::string_view names[]{"background",
                                              "freeSpinsBackground",
                                              "reelFrame",
                                              "reelOverlay",
                                              "title",
                                              "titleMessage",
                                              "freeSpinsTitleMessage",
                                              "highlightActive",
                                              "freeSpinsFrame",
                                              "freeSpinsStartDialog",
                                              "freeSpinsAddedDialog",
                                              "freeSpinsEndDialog",
                                              "freeSpinsReelFrame",
                                              "freeSpinsChoice",
                                              "startDialogDigit",
                                              "startDialogDollar",
                                              "counterDigit",
                                              "payTablePage",
                                              "payTableButton",
                                              "symbol"};
    return names[static_cast<std::size_t>(role)];
}

std::string artKey(std::string_view imageName) { return replacedAll(std::string(imageName), ".png", ""); }

std::string standardBackground(const Json& assets, std::string_view art) {
    return readText(assets, "normalSpinsBackground", std::string(art) + "_machine_bg.png");
}

std::string standardSymbolImage(std::string_view art, std::string_view symbol) {
    return std::string(art) + "_smbl_" + lowered(symbol) + ".png";
}

std::string symbolPartsKey(std::string_view symbolKey) { return std::string(symbolKey) + "_parts"; }

std::string figuresKey(std::string_view backgroundKey) { return std::string(backgroundKey) + "_figures"; }

std::vector<ArtPiece> machineArt(const Theme& theme, const Json& assets, std::string_view background) {
    ArtList list(assets);
    list.add(background, ArtRole::background);
    list.addFrame(theme.further);
    list.addAsset("reelOverlay", ArtRole::reelOverlay);
    list.addTitle(theme.further);
    list.add("vows_pay_highlight_active", ArtRole::highlightActive);
    list.addFreeSpins(theme.further, background);
    list.addChoice(theme.further);
    list.addPayTable();
    return list.take();
}

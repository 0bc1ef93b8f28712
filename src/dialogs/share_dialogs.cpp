#include "dialogs/share_dialogs.h"

#include <array>

#include "core/game_controller.h"
#include "data/player.h"
#include "data/player_identity.h"
#include "data/player_shows.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "machines/spin/classic.h"
#include "net/url_request.h"
#include "ui/machine_icon.h"
#include "ui/placing.h"
#include "ui/toggles.h"

namespace {

struct SharedWin {
    const char* name;  // for the server and the caps; a jackpot counts as five of a kind
    const char *title = "", *icon = "";
};
constexpr std::array<SharedWin, 9> sharedWins{{{"FIVEKIND", "JACKPOT WIN!", "5xWin"},
                                               {"FIVEKIND", "FIVE OF A KIND WIN!", "5xWin"},
                                               {"FOURKIND", "FOUR OF A KIND WIN!", "4xWin"},
                                               {"BIG", "BIG WIN!", "BigWin"},
                                               {"BONUS"},
                                               {"BOGA", "BONUS GAME WIN!", "BonusGameWin"},
                                               {"SCATTER", "SCATTER WIN!", "ScatterWin"},
                                               {"WHEEL"},
                                               {"UPGRADE"}}};

const SharedWin* sharedWin(WinType winType) {
    const auto index = static_cast<std::size_t>(winType);
    return index < sharedWins.size() ? &sharedWins[index] : nullptr;
}

// The player has closed the dialog by now: a bad reply changes nothing.
void handOn(const std::string& reply, const std::string& winName, double chipsWon) {
    if (reply == URLRequest::FAILED_MSG) return;
    guarded("win token", [&] {
        const std::string token = readText(parseObject(reply), "winToken");
        const std::string amount =
            Common::stringWithDouble(chipsWon, FractionMode::NEVER_SHOW_FRACTION, 0, "", false);
        GameController::shareWin(token, winName, amount, "", {});
    });
}

void share(const std::string& winName, double chipsWon) {
    if (!Player::instance().isSignedInToFacebook()) return Player::instance().signInToFacebook();
    URLRequest::getWinTokenForPlayerWithToken(PlayerIdentity::instance().remotePlayerToken(), winName)
        .then([winName, chipsWon](const std::string& reply) { handOn(reply, winName, chipsWon); });
    GameController::wallPost();
}

constexpr const char* sharingOff = "shareDisabled";

void addShareChoice(Node& panel) {
    Checkbox& box = Checkbox::checkboxWithImageName(panel, "CommonScene-CheckBox", [](Checkbox& tapped) {
        settings().setInt(sharingOff, !tapped.isChecked());
        settings().flush();
    });
    box.setChecked(settings().getInt(sharingOff) == 0);
    box.node().setPlace(fixed(box.node().size(), {60, 116}, {0, 0}, {0, 0}));
    Node& gift = addFrame(panel, "GiftIcon", "CommonScene-Gift").node();
    gift.setPlace(fixed({44, 44}, {118, 118}, {0, 0}, {0, 0}));
    addLabel(panel, "ShareText", "Share and give gifts to friends",
             fixed({430, 40}, {174, 120}, {0, 0}, {0, 0}),
             {.font = "text", .size = 26, .align = Align::left, .fits = true});
}

}  // namespace

bool ShareDialogBox::canShowShareDialogBoxWithWinType(WinType winType) {
    const SharedWin* win = sharedWin(winType);
    return win && PlayerShows::instance().canShowShareDialogForWinTypeName(win->name);
}

std::shared_ptr<DialogBox> CommonShareDialogBox::dialogBoxWithWinType(WinType winType, double chipsWon,
                                                                      int openDelaySeconds,
                                                                      DialogBox::OnClose onClose) {
    static constexpr SharedWin plain{""};
    const SharedWin& win = sharedWin(winType) ? *sharedWin(winType) : plain;
    const DialogForm form{
        "CommonShareDialogBox", "ShareDialog-Background-ipad", {660, 520}, win.title, false};
    const auto fill = [win, chipsWon](BuiltDialog& dialog) {
        Node& panel = dialog.panel();
        putBelow(addFrame(panel, "Icon", std::string("ShareDialog-ShareIcon-") + win.icon).node(), 66);
        addLabel(panel, "ChipsWon", Common::stringWithChips(chipsWon), fixed({580, 64}, {0, -22}),
                 {.font = "number", .size = 56, .fits = true});
        const bool isShared = *win.name;
        if (isShared) {
            addShareChoice(panel);
            PlayerShows::instance().incrementShareDialogShowsForWinTypeName(win.name);
        }
        dialog.addAnswer("CollectBtn", "CommonScene-CollectButton", [win, chipsWon, isShared] {
            if (isShared && settings().getInt(sharingOff) == 0) share(win.name, chipsWon);
        });
    };
    return BuiltDialog::make(form, fill, std::move(onClose), openDelaySeconds);
}

std::shared_ptr<DialogBox> UpgradeShareDialogBox::dialogBoxWithSlotMachineIndex(int slotMachineIndex,
                                                                                int slotMachineLevel,
                                                                                const Gains& gains,
                                                                                DialogBox::OnClose onClose) {
    const DialogForm form{
        "UpgradeShareDialogBox", "UpgradeShareDialog-Background-ipad", {760, 480}, "NEW LEVEL!", false};
    const auto fill = [=](BuiltDialog& dialog) {
        Node& panel = dialog.panel();
        Image& icon =
            addPicture(panel, "SlotMachineIcon", "question", fixed({190, 230}, {60, -76}, {0, 1}, {0, 1}));
        icon.keepsAspect = true;
        loadMachineIcon(icon, slotMachineIndex);
        for (int i = 0; i < 5; ++i) {
            Node& star = addFrame(panel, "Star",
                                  i < slotMachineLevel ? "CommonScene-GoldStar" : "CommonScene-GreyStar")
                             .node();
            star.setPlace(fixed({40, 40}, {155 + static_cast<float>(i - 2) * 42, -330}, {0, 1}));
        }
        const auto addGain = [&panel](const char* name, const char* caption, const std::string& text,
                                      float below) {
            addLabel(panel, std::string(name) + "Caption", caption,
                     fixed({400, 26}, {-50, -below}, {1, 1}, {1, 1}), {.size = 20});
            addLabel(panel, name, text, fixed({400, 48}, {-50, -below - 26}, {1, 1}, {1, 1}),
                     {.font = "number", .size = 42, .fits = true});
        };
        addGain("JackpotLabel", "JACKPOT", Common::stringWithChips(gains.jackpot), 84);
        addGain("FreeSpinsLabel", "FREE SPINS", std::to_string(gains.freeSpins), 172);
        addGain("BonusChipsLabel", "BONUS CHIPS", Common::stringWithChips(gains.bonusChips), 260);
        dialog.addAnswer("CollectButton", "CommonScene-CollectButton");
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}

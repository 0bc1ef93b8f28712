#pragma once
// The way to the game server: every request of the game, one function each. The answer is the reply's text as
// it came, or FAILED_MSG when the exchange failed; it arrives once, later, on the main thread. Nothing is
// sent again and nothing waits in line: who must not overlap keeps a flag.
//
// Whoever takes the answer says how long it is wanted: `.then(owner, handler)` for a screen, `.then(handler)`
// for what has to happen whoever still lives. An exchange under way outlives a reset of the game.
#include <functional>
#include <optional>
#include <string>

#include "base/json.h"
#include "base/random.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/pending.h"
#include "engine/web.h"

class URLRequest {
public:
    using Answer = Pending<std::string>;

    static constexpr std::string_view FAILED_MSG = "FAILED_MSG";
    static constexpr std::string_view FAILED_MSG2 = "FAILURE";  // the server's own word for a failed login

    // The bases of requests that name a device only, and of those that carry a player's token.
    static std::string SERVER_URL();
    static std::string IOS_SERVER_URL() { return SERVER_URL() + "/corvel/ia"; }
    static std::string CORVEL_REST_URL() { return SERVER_URL() + "/corvel/rest"; }

    // The game's own server answers only the game that started it: who brings this key. It is nowhere but in
    // memory, and goes to that host alone.
    static void setServerKey(const std::string& host, std::string key);

    // The url fields go out in the clear, `data` enciphered and with the device's keys. Without `data` only
    // the url fields are sent. Blanks disappear from the values of `data`. What must not count twice carries
    // a number, and keeps it until a reply has come; servers that know no numbers ignore it. It leaves once
    // the number outlasts a power cut, but for that of each bet.
    static Answer requestWithURL(const std::string& url, FormFields urlParams, std::optional<Json> data,
                                 const std::string& number = "", Leaves leaves = Leaves::onceOnDisk);

    // ---- Start-up and feeds
    static Answer getGameDataWithDelegate();
    static Answer getLiveOpsDataWithDelegate();
    static Answer getGen2SlotMachinesDataWithDelegate();
    static Answer getCurrentProgressiveJackpotDataWithDelegate();
    static Answer updateMobileDataWithDelegate();
    static Answer getSaleDataWithDelegate();

    // ---- The signed-in player
    static Answer getPlayerAndGameDataForIdent(const std::string& ident, const Json& playerData,
                                               Json playerDeltas, bool firstSync, bool requestFBConnectBonus);
    static Answer syncDataForPlayerWithToken(const std::string& playerToken, const Json& playerData,
                                             Json playerDeltas);
    static Answer getWinTokenForPlayerWithToken(const std::string& playerToken, const std::string& winType);
    static Answer getInboxForPlayerWithToken(const std::string& remotePlayerToken,
                                             const std::string& accessToken);
    // `inboxItem` holds "id", "payload" and "payloadToken".
    static Answer acceptInboxItemForPlayerWithToken(const std::string& remotePlayerToken,
                                                    const std::string& accessToken, const Json& inboxItem);
    static Answer acceptRequest(const std::string& remotePlayerToken, const std::string& rid,
                                const std::string& payload, const std::string& payloadToken);

    // ---- Claims and awards of the player whose token PlayerData holds. Nobody else hears what is granted,
    // and nobody twice.
    static Answer claimDailyBonus();
    static Answer claimWeeklyBonus();
    static Answer claimPromoCodeBonus(const std::string& promocode);
    static Answer claimFriendBarGift(const std::string& token, const std::string& posterID,
                                     const std::string& toExtID, const std::string& friendBarToken);
    static Answer getResources();
    static Answer buySuperSpinReward();
    static Answer normalSpinWheelBonus();
    static Answer superSpinWheelBonus();

    // ---- Jackpots; an empty token plays as a guest. Each bet and each won pot has a number of its own: who
    // got no reply and asks again under the same number, as the same player, gets the same answer.
    static Answer updateMegaProgressiveJackpotForSlotMachine(int slotMachineIndex,
                                                             const std::string& playerToken, double bet,
                                                             const std::string& number = newGuid());
    static Answer collectProgressiveJackpotForSlotMachine(int slotMachineIndex,
                                                          const std::string& playerToken,
                                                          const std::string& number = newGuid());
    static Answer updateProgressiveJackpotForSlotMachine(int slotMachineIndex, int deltaSpins,
                                                         const std::string& playerToken);

    // ---- Files and pictures from anywhere. These need the application controller and end with it.
    struct Download {
        std::string URL;
        std::string targetFilePath;  // empty: the bytes come as Base64 under "data"
        Json callerData;             // comes back as it is
    };
    // Both callbacks get JSON text: the caller record {"assetFileName", "targetFilePath", "callerData",
    // "downloadProgress"} each frame, and at the end {"callerInfo", "data"} or {"status": "FAILED_MSG"}.
    static void downloadAssetFromURL(Download download, std::function<void(const std::string&)> callback,
                                     std::function<void(const std::string&)> callbackProgress = {});
    // Calls back with an empty sprite when there is no picture, and not at all once the image is gone.
    static void getImage(const std::string& url, Image& image,
                         std::function<void(Image&, const Sprite&)> callback);
};

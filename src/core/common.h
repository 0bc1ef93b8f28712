#pragma once
// Texts for chips, numbers and times, colours, the packaged host table, and the few settings and dialogs that
// every screen uses.
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/geometry.h"
#include "engine/graphics.h"
#include "engine/names.h"

enum class BuildType { DevBuild = 1, QABuild, RetailBuild, PM0Build, PM2Build, PM1Build };
enum class HostRole { APIHostRole = 1, AssetHostRole, MetricsHostRole };
enum class FractionMode { NEVER_SHOW_FRACTION, SHOW_FRACTION_IF_PRESENT, ALWAYS_SHOW_FRACTION };

// The packaged host table. Bare hosts, optionally with a port.
struct URLData {
    std::string mLiveURL, mLiveCDN, mMetricsURL;
};

struct ErrorDialog {
    std::string title = "No Internet Connection!";
    std::string message =
        "Oops! It looks like you're not connected to the internet. Please check your connection and try "
        "again.";
    std::string action = "Retry";
    bool showActionBtn = true, showCloseBtn = true;

    static ErrorDialog deviceIsFull();
};

struct Common {
    static constexpr int MAX_SLOT_MACHINE_LEVEL = 5;
    static constexpr int SECONDS_PER_DAY = 86400, SECONDS_PER_WEEK = 604800;
    static constexpr int REELS = 5, ROWS = 3;
    // Classic machines: indexes 5 to 12 of the reel symbols are animated.
    static constexpr int ANIMATED_SYMBOLS = 8, FIRST_ANIMATED_SYMBOL = 5;
    static constexpr float PIXELS_PER_SECOND = 2400, ROWS_PER_SECOND = 16;
    static constexpr float SYMBOL_WIDTH = 150, SYMBOL_HEIGHT = 150, REEL_GAP = 7;
    static constexpr float SLOT_MACHINE_X = 129, SLOT_MACHINE_Y = 116, SLOT_MACHINE_WIDTH = 766,
                           SLOT_MACHINE_HEIGHT = 450;
    static constexpr float PJ_SLOT_MACHINE_Y = 135, PJ_SLOT_MACHINE_HEIGHT = 450;
    static constexpr int BET_TEXT_FONT_SIZE = 65, WIN_TEXT_FONT_SIZE = 65;
    static constexpr float FRAME_RATE_TIME = 1.f / 30;
    // The keys of the classic symbols in a machine's pay table, by symbol index.
    static constexpr std::array<std::string_view, 15> reelSymbolNames{
        "Symbol.Minor1",   "Symbol.Minor2", "Symbol.Minor3", "Symbol.Minor4",   "Symbol.Minor5",
        "Symbol.Major0",   "Symbol.Major1", "Symbol.Major2", "Symbol.Major3",   "Symbol.Wild0",
        "Symbol.Scatter0", "Symbol.Boga0",  "Symbol.Bonus",  "Symbol.Jackpot0", "Symbol.Treasure0"};
    static constexpr std::string_view TITLE_FONT = "title";

    // ---- Hosts. The setting "serverHost" stands in for all of them.
    static void LoadURLSwitchDC();       // error when the table is missing or broken
    static BuildType getBuildType();     // as the build was set up; nothing changes it afterwards
    static std::string buildTypeName();  // for reports
    static std::string getHostByRole(HostRole role);
    static std::string getHostProtocol(HostRole) { return "https://"; }

    // ---- Numbers: "$1,234,567", "1.50M"
    static std::string stringWithChips(double value, FractionMode mode = FractionMode::NEVER_SHOW_FRACTION);
    static std::string stringWithDouble(double value, FractionMode mode, int fractionDigits,
                                        std::string_view prefix, bool useSuffixes);
    static std::string stringWithDoublePrecise(double value);
    static std::string stringWithCurrencyAmount(double amount, int fractionalDigits, bool showCurrencySign);
    static std::string ToKMB(double value);  // grouped, without decimals; adds no suffix

    // ---- Times
    static std::string stringWithSecondsElapsed(int secondsElapsed, bool showHours, bool showSeconds,
                                                bool useSuffixes);
    static std::string formattedStringForTimeInterval(std::int64_t timeInterval, bool shortForm);
    static std::string stringWithTimeLeft(double endUtc, bool showHours, bool showSeconds);

    // ---- Colours
    static Colour convertIntToColor(std::uint32_t aarrggbb);
    static Colour hexToColor(std::string_view hex);
    static Colour stringArrayToColor(std::string_view text);  // "[246, 163, 1]"

    // ---- Stored settings
    static void SetCatalogVersion(int version);
    static int GetCatalogVersion();
    static void SetMaxSlotMachinesCount(int count);  // below 1: the stored one stays
    static int GetMaxSlotMachinesCount();
    static void SetMaxClassicSlotMachinesCount(int count);
    static int GetMaxClassicSlotMachinesCount();

    // ---- Dialog, reachability, count-up
    // The dialog is gone before either callback runs. Answers the dialog's node.
    static Node& ShowErrorDialog(std::function<void()> onAction, std::function<void()> onClose,
                                 const ErrorDialog& dialog = {});
    // One frame later: whether the device reports any network.
    static void CheckInternetConnection(std::function<void(bool)> answer);
    // Counts a chip label up to the target, with the sound of coins. A lower target shows at once.
    static void SetCoinsWithAnim(double targetValue, double seconds, Weak<Text> label);

    // ---- Places, as the older screens give them: from the parent's upper left corner, downward, in units of
    // twice the size. Children stand at that corner (`UIUtils` makes them so); a place above it can't be had,
    // because a positive height is folded to a negative one.
    enum ReferencePoint {
        TOP_LEFT,
        TOP_CENTER,
        TOP_RIGHT,
        CENTER_RIGHT,
        BOTTOM_RIGHT,
        BOTTOM_CENTER,
        BOTTOM_LEFT,
        CENTER_LEFT,
        CENTER
    };
    static Vec2 SCALED_POINT(Vec2 c) { return c * .5f; }
    static Vec2 SCALED_COORD(Vec2 c) { return c * .5f; }
    static float SCALED_COORD(float c) { return c * .5f; }
    static float SCALE_WIDTH(float multiplier) { return multiplier * 1.3333334f; }
    static float SCALE_HEIGHT(float multiplier) { return multiplier * 2.4f; }
    static void setPositionParent(Vec2 relativePosition, ReferencePoint point, const Node& parent,
                                  Node& node);
    // Beside a sibling: its matching edges touch, `relativePosition` apart.
    static void setPositionSibling(Vec2 relativePosition, ReferencePoint point, const Node& sibling,
                                   Node& node);
    static void setPositionDefault(Node& node);  // centred in its parent
    static void addCenteredChild(Node& node);
    static void setParentWidthAndHeight(Node& parent);  // as large as its children reach
};

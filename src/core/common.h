#pragma once
// Texts for chips, numbers and times, colours, the packaged host table, and the few settings and dialogs that
// every screen uses.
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
};

struct Common {
    static constexpr int MAX_SLOT_MACHINE_LEVEL = 5;
    static constexpr int SECONDS_PER_DAY = 86400, SECONDS_PER_WEEK = 604800;
    static constexpr int REELS = 5, ROWS = 3;
    static constexpr std::string_view TITLE_FONT = "title";

    // ---- Hosts. The setting "serverHost" stands in for all of them.
    static void LoadURLSwitchDC();
    static BuildType getBuildType() { return BuildType::RetailBuild; }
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
    // Counts the shared chip display up to the target in fixed steps, with its sound. A lower target shows at
    // once.
    static void SetCoinsWithAnim(double targetValue, double seconds, Weak<Text> label);
    static void setShownCoins(double value);  // where the next count-up starts
};

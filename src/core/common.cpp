#include "core/common.h"

#include <fmt/format.h>

#include <cmath>

#include "base/json.h"
#include "base/number_text.h"
#include "core/count_up.h"
#include "core/prefab_canvas.h"
#include "core/screen_parts.h"
#include "engine/clock.h"
#include "engine/storage.h"
#include "engine/templates.h"

namespace {

URLData hosts;

int storedCount(const char* key, int fallback) { return static_cast<int>(settings().getInt(key, fallback)); }

void storeCount(const char* key, int count) {
    settings().setInt(key, count);
    settings().flush();
}

// Interval texts are as exact as single precision: from 2^24 seconds on it rounds, halves to even.
std::int64_t wholeSeconds(std::int64_t interval) {
    return static_cast<std::int64_t>(std::nearbyint(static_cast<float>(interval)));
}

float component(std::string_view hex, std::size_t at) {
    int value = 0;
    for (const char c : hex.substr(at, 2)) {
        const int digit = c >= '0' && c <= '9'                 ? c - '0'
                          : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10
                                                               : -1;
        if (digit < 0) throw DocumentError("a colour has letters that are no hexadecimal digits");
        value = value * 16 + digit;
    }
    return static_cast<float>(value) / 255;
}

}  // namespace

void Common::LoadURLSwitchDC() {
    const auto text = packagedText("CommonURL_SwitchDC");
    if (!text) throw DocumentError("the host table is not packaged");
    const Json table = parseObject(*text);
    hosts = {readText(table, "mLiveURL", ""), readText(table, "mLiveCDN", ""),
             readText(table, "mMetricsURL", "")};
}

// `GAME_BUILD_TYPE` is an option of CMake.
BuildType Common::getBuildType() { return BuildType::GAME_BUILD_TYPE; }

std::string Common::buildTypeName() {
    constexpr const char* names[] = {"DevBuild", "QABuild",  "RetailBuild",
                                     "PM0Build", "PM2Build", "PM1Build"};
    return names[static_cast<int>(getBuildType()) - 1];
}

std::string Common::getHostByRole(HostRole role) {
    if (const std::string local = settings().getText("serverHost"); !local.empty()) return local;
    if (role == HostRole::MetricsHostRole) return hosts.mMetricsURL;
    return role == HostRole::AssetHostRole ? hosts.mLiveCDN : hosts.mLiveURL;
}

std::string Common::stringWithChips(double value, FractionMode mode) {
    return stringWithDouble(value, mode, 2, "$", false);
}

std::string Common::stringWithDouble(double value, FractionMode mode, int fractionDigits,
                                     std::string_view prefix, bool useSuffixes) {
    const char* suffix = "";
    if (useSuffixes && value >= 1e9) {
        value /= 1e9, suffix = "B";
    } else if (useSuffixes && value >= 1e6) {
        value /= 1e6, suffix = "M";
    } else if (useSuffixes && value >= 1e3) {
        value /= 1e3, suffix = "K";
    }
    const bool bare = mode == FractionMode::NEVER_SHOW_FRACTION ||
                      (mode == FractionMode::SHOW_FRACTION_IF_PRESENT && value == std::floor(value));
    return std::string(prefix) + grouped(value, bare ? 0 : fractionDigits) + suffix;
}

std::string Common::stringWithDoublePrecise(double value) {
    if (value > 999'999'999) return "$" + grouped(value / 1e9, 2) + "B";
    if (value > 999'999) return "$" + grouped(value / 1e6, 2) + "M";
    if (value > 999) return "$" + grouped(value / 1e3, 2) + "K";
    return "$" + grouped(value, 2);
}

std::string Common::stringWithCurrencyAmount(double amount, int fractionalDigits, bool showCurrencySign) {
    return (showCurrencySign ? "$" : "") + grouped(amount, fractionalDigits);
}

std::string Common::ToKMB(double value) { return grouped(value); }

std::string Common::stringWithSecondsElapsed(int secondsElapsed, bool showHours, bool showSeconds,
                                             bool useSuffixes) {
    const int all = std::max(secondsElapsed, 0);
    const int hours = all / 3600, minutes = all % 3600 / 60, seconds = all % 60;
    if (useSuffixes) {
        return (showHours ? fmt::format("{}h ", hours) : "") + fmt::format("{}m", minutes) +
               (showSeconds ? fmt::format(" {}s", seconds) : "");
    }
    const std::string days = showHours && hours > 99 ? fmt::format("{}d ", hours / 24) : "";
    return days + (showHours ? fmt::format("{:02}:", days.empty() ? hours : hours % 24) : "") +
           fmt::format("{:02}", minutes) + (showSeconds ? fmt::format(":{:02}", seconds) : "");
}

std::string Common::formattedStringForTimeInterval(std::int64_t timeInterval, bool shortForm) {
    const std::int64_t seconds = wholeSeconds(timeInterval);
    const std::int64_t days = seconds / 86400, hours = seconds % 86400 / 3600, minutes = seconds % 3600 / 60;
    std::string text;
    const auto append = [&text](std::int64_t count, const char* unit) {
        text += (text.empty() ? "" : " ") + std::to_string(count) + unit;
    };
    if (days > 0) append(days, " day(s)");
    if (hours > 0 && (days == 0 || !shortForm)) append(hours, " hour(s)");
    if (minutes > 0 && (!shortForm || (hours == 0 && days == 0))) append(minutes, " minute(s)");
    return text.empty() ? "less than a minute" : text;
}

std::string Common::stringWithTimeLeft(double endUtc, bool showHours, bool showSeconds) {
    return stringWithSecondsElapsed(static_cast<int>(endUtc - utcNow()), showHours, showSeconds, false);
}

Colour Common::convertIntToColor(std::uint32_t aarrggbb) {
    return Colour::hex(aarrggbb & 0xffffff, static_cast<float>(aarrggbb >> 24) / 255);
}

Colour Common::hexToColor(std::string_view hex) {
    const std::string digits = replacedAll(replacedAll(std::string(hex), "0x", ""), "#", "");
    if (digits.size() < 6) throw DocumentError("a colour needs six hexadecimal digits");
    return {component(digits, 0), component(digits, 2), component(digits, 4),
            digits.size() == 8 ? component(digits, 6) : 1};
}

Colour Common::stringArrayToColor(std::string_view text) {
    const auto parts = split(replacedAll(replacedAll(std::string(text), "[", ""), "]", ""), ',');
    if (parts.size() < 3) throw DocumentError("a colour needs three numbers");
    const auto part = [&parts](int i) {
        const auto value = parseWhole(parts[static_cast<std::size_t>(i)]);
        if (!value) throw DocumentError("a colour has parts that are no whole numbers");
        return static_cast<float>(*value) / 255;
    };
    return {part(0), part(1), part(2), 1};
}

void Common::SetCatalogVersion(int version) { storeCount("CatalogVersion", version); }
int Common::GetCatalogVersion() { return storedCount("CatalogVersion", 1); }
void Common::SetMaxSlotMachinesCount(int count) {
    if (count > 0) storeCount("MAX_SLOT_MACHINES_KEY", count);
}
int Common::GetMaxSlotMachinesCount() { return storedCount("MAX_SLOT_MACHINES_KEY", 237); }
void Common::SetMaxClassicSlotMachinesCount(int count) {
    if (count > 0) storeCount("MAX_CLASSIC_SLOT_MACHINES_KEY", count);
}
int Common::GetMaxClassicSlotMachinesCount() { return storedCount("MAX_CLASSIC_SLOT_MACHINES_KEY", 30); }

ErrorDialog ErrorDialog::deviceIsFull() {
    return {.title = "Your Device Is Full!",
            .message = "Oops! There is no room to save your game. Please free some space and try again."};
}

Node& Common::ShowErrorDialog(std::function<void()> onAction, std::function<void()> onClose,
                              const ErrorDialog& dialog) {
    Node& node = instantiate("Prefabs/UI/PfUIError");
    auto& script = *getBelow<ErrorScript>(node);
    script.ErrorTitle = dialog.title;
    script.ErrorMsg = dialog.message;
    script.ActionBtnText = dialog.action;
    script.ShowActionBtn = dialog.showActionBtn;
    script.ShowCloseBtn = dialog.showCloseBtn;
    const auto leaving = [shown = Weak<Node>(node)](std::function<void()> next) {
        return [shown, next = std::move(next)] {
            closeWindow(shown);
            if (next) next();
        };
    };
    script.OnActionButtonnClicked = leaving(std::move(onAction));
    script.OnCloseButtonClicked = leaving(std::move(onClose));
    return node;
}

void Common::CheckInternetConnection(std::function<void(bool)> answer) {
    deliver([answer = std::move(answer)] { answer(networkAttached()); });
}

void Common::SetCoinsWithAnim(double targetValue, double seconds, Weak<Text> label) {
    if (!label) return;
    CountUp& chips = CountUp::on(*label);
    chips.stepSeconds = .2;
    chips.sound = "Sounds/coins_increase";
    chips.countTo(targetValue, seconds);
}

#include "reserve/date_utils.h"

#include <fmt/format.h>

#include <chrono>
#include <cmath>

#include "base/json.h"
#include "base/number_text.h"
#include "engine/clock.h"
#include "engine/names.h"

namespace {

struct Parts {
    int year, month, day, hour, minute, second, fraction;  // of ten million
};

Parts partsOf(double date) {
    using namespace std::chrono;
    constexpr std::int64_t tick = 10'000'000;
    const auto ticks = static_cast<std::int64_t>(std::floor(date)) * tick +
                       std::llround((date - std::floor(date)) * 1e6) * 10;  // a double has no finer ones
    const std::int64_t seconds = ticks / tick - (ticks % tick < 0);
    const sys_days day = floor<days>(sys_seconds{std::chrono::seconds(seconds)});
    const year_month_day calendar(day);
    const auto rest = static_cast<int>(seconds - sys_seconds(day).time_since_epoch().count());
    return {int(calendar.year()),
            int(unsigned(calendar.month())),
            int(unsigned(calendar.day())),
            rest / 3600,
            rest / 60 % 60,
            rest % 60,
            static_cast<int>(ticks - seconds * tick)};
}

// Reads "13:45" and the like from the front of a text.
class Reader {
public:
    explicit Reader(std::string_view text) : text_(text) {}
    bool isAtEnd() const { return text_.empty(); }
    bool take(char letter) {
        const bool there = text_.starts_with(letter);
        if (there) text_.remove_prefix(1);
        return there;
    }
    int number(std::size_t digits) {
        int value = 0;
        for (; digits > 0; --digits) value = value * 10 + digit();
        return value;
    }
    double fraction() {
        double value = 0, part = .1;
        for (int digits = 0; digits < 7 && hasDigit(); ++digits, part /= 10) value += digit() * part;
        return value;
    }
    void fail() { isGood = false; }
    bool isGood = true;

private:
    bool hasDigit() const { return !text_.empty() && text_.front() >= '0' && text_.front() <= '9'; }
    int digit() {
        if (!hasDigit()) return fail(), 0;
        const int value = text_.front() - '0';
        text_.remove_prefix(1);
        return value;
    }
    std::string_view text_;
};

double zoneSeconds(Reader& text) {
    if (text.take('Z') || text.isAtEnd()) return 0;
    const bool isEast = text.take('+');
    if (!isEast && !text.take('-')) return text.fail(), 0;
    const int hours = text.number(2);
    if (!text.take(':')) text.fail();
    const int seconds = hours * 3600 + text.number(2) * 60;
    return isEast ? seconds : -seconds;
}

}  // namespace

std::int64_t DateUtils::UnixTime() { return static_cast<std::int64_t>(utcNow()); }

std::string DateUtils::IsoDateString(double date) {
    std::string text = GetSortableDateTimeString(date);
    if (const int fraction = partsOf(date).fraction; fraction > 0) {
        text += fmt::format(".{:07}", fraction);
        text.erase(text.find_last_not_of('0') + 1);
    }
    return text + "Z";
}

std::optional<double> DateUtils::TryParseIso(std::string_view text) {
    using namespace std::chrono;
    Reader reader(text);
    const auto between = [&reader](char letter) {
        if (!reader.take(letter)) reader.fail();
    };
    const year_month_day date = [&] {
        const int year = reader.number(4);
        between('-');
        const int month = reader.number(2);
        between('-');
        return std::chrono::year(year) / month / reader.number(2);
    }();
    between('T');
    const int hour = reader.number(2);
    between(':');
    const int minute = reader.number(2);
    between(':');
    const int second = reader.number(2);
    const double fraction = reader.take('.') ? reader.fraction() : 0;
    const double zone = zoneSeconds(reader);
    if (!reader.isGood || !reader.isAtEnd() || !date.ok() || hour > 23 || minute > 59 || second > 59)
        return {};
    const auto days = static_cast<double>(sys_days(date).time_since_epoch().count());
    return days * UNIX_DAY + hour * 3600 + minute * 60 + second + fraction - zone;
}

double DateUtils::ParseIso(std::string_view text) {
    const auto date = TryParseIso(text);
    if (!date) throw DocumentError("\"" + std::string(text.substr(0, 40)) + "\" is no date");
    return *date;
}

std::string DateUtils::GetSortableDateTimeString(double date) {
    const Parts p = partsOf(date);
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", p.year, p.month, p.day, p.hour, p.minute,
                       p.second);
}

std::string DateUtils::getDateFormat(double date) {
    const Parts p = partsOf(date);
    return fmt::format("{:02}/{:02}/{:04}", p.month, p.day, p.year);
}

std::string DateUtils::getTimeFormat(double date) {
    const Parts p = partsOf(date);
    return fmt::format("{:02}:{:02}:{:02}", p.hour, p.minute, p.second);
}

std::string DateUtils::shortDateAndTime(double date) {
    const Parts p = partsOf(date);
    return fmt::format("{}/{}/{} {}:{:02}:{:02} {}", p.month, p.day, p.year, (p.hour + 11) % 12 + 1, p.minute,
                       p.second, p.hour < 12 ? "AM" : "PM");
}

bool DateUtils::DateFallsWithin(double beginDate, double endDate) {
    const double now = std::floor(utcNow()), begin = std::floor(beginDate), end = std::floor(endDate);
    return now >= begin && (now <= end || end < begin);
}

std::string DateUtils::GetReadableTimeDuration(int seconds) {
    const int hours = seconds / 3600;
    return fmt::format("{}{:02}:{:02}", hours > 0 ? fmt::format("{:02}:", hours) : "", seconds / 60 % 60,
                       seconds % 60);
}

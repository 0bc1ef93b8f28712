/*
 * Turns UTC seconds into local text with its offset, and back. The offset travels in the text, so
 * reading it does not depend on the time zone the device has by then. Fractions of a second are
 * dropped.
 */
#include "data/date_text.h"

#include <fmt/format.h>

#include <chrono>
#include <cmath>

#include "base/number_text.h"
#include "engine/clock.h"

using namespace std::chrono;

std::string dateText(double utcSeconds) {
    // floor also rounds moments before 1970 down, where a cast would round them up towards zero.
    const double utc = std::floor(utcSeconds);
    const auto local = static_cast<std::int64_t>(std::floor(engine::toLocal(utc)));
    const auto offsetMinutes = (local - static_cast<std::int64_t>(utc)) / 60;
    const sys_seconds moment{seconds(local)};
    const auto day = floor<days>(moment);
    const year_month_day date(day);
    const hh_mm_ss clock(moment - day);
    // The sign is printed apart from the hours, or -30 minutes would lose it: they give "-00:30".
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}{}{:02}:{:02}", static_cast<int>(date.year()),
                       static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                       clock.hours().count(), clock.minutes().count(), clock.seconds().count(),
                       offsetMinutes < 0 ? '-' : '+', std::abs(offsetMinutes) / 60,
                       std::abs(offsetMinutes) % 60);
}

std::optional<double> parseDateText(std::string_view text) {
    if (text.size() != 25 || text[4] != '-' || text[10] != 'T' || (text[19] != '+' && text[19] != '-'))
        return std::nullopt;
    std::int64_t parts[8];
    constexpr int places[8][2] = {{0, 4}, {5, 2}, {8, 2}, {11, 2}, {14, 2}, {17, 2}, {20, 2}, {23, 2}};
    for (int i = 0; i < 8; ++i) {
        const auto part = parseWhole(
            text.substr(static_cast<std::size_t>(places[i][0]), static_cast<std::size_t>(places[i][1])));
        if (!part) return std::nullopt;
        parts[i] = *part;
    }
    const year_month_day date(year(static_cast<int>(parts[0])), month(static_cast<unsigned>(parts[1])),
                              day(static_cast<unsigned>(parts[2])));
    if (!date.ok()) return std::nullopt;
    // The offset is subtracted to get back to UTC: 14:00 at "+02:00" is less 7200 seconds, so
    // 12:00. A negative one adds.
    const std::int64_t offset = (parts[6] * 60 + parts[7]) * (text[19] == '-' ? -60 : 60);
    const auto local =
        sys_days(date).time_since_epoch() + hours(parts[3]) + minutes(parts[4]) + seconds(parts[5]);
    return static_cast<double>(duration_cast<seconds>(local).count() - offset);
}

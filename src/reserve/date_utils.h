#pragma once
// Dates as texts. A date is the number of seconds since 1970, UTC, with fraction; for the texts that a player
// reads take `toLocal` first.
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct DateUtils {
    static constexpr std::int64_t UNIX_MINUTE = 60, UNIX_HOUR = 3600, UNIX_DAY = 86400;

    static std::int64_t UnixTime();  // now, whole seconds

    static std::string IsoDateString(double date);  // "2024-05-01T13:45:10.25Z"
    // A time without a zone is UTC. Error on any other text.
    static double ParseIso(std::string_view text);
    static std::optional<double> TryParseIso(std::string_view text);

    static std::string GetSortableDateTimeString(double date);  // "2024-05-01T13:45:10"
    static std::string getDateFormat(double date);              // "05/01/2024"
    static std::string getTimeFormat(double date);              // "13:45:10"
    static std::string shortDateAndTime(double date);           // "5/1/2024 1:45:10 PM"

    // Whether it is now between the two; a window that ends before it begins never closes.
    static bool DateFallsWithin(double beginDate, double endDate);
    static std::string GetReadableTimeDuration(int seconds);  // "01:02:05", "01:05"
};

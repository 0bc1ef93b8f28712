#include "server/live_calendar.h"

#include <fmt/format.h>

#include <chrono>
#include <map>
#include <set>

#include "base/files.h"

namespace {

using std::chrono::year_month;

constexpr int longestMonth = 28;  // that every month has

struct Days {
    int first, last;
};
Days daysOf(const Json& event) {
    const Json days = readList(event, "days");
    const Days read{toInt(days.at(0), "days"), toInt(days.at(1), "days")};
    if (read.first < 1 || read.last < read.first || read.last > longestMonth)
        throw DocumentError(fmt::format("no month has the days {}", compactJson(days)));
    return read;
}

double startOf(year_month month, int day) {
    const std::chrono::sys_days date = month / std::chrono::day(static_cast<unsigned>(day));
    return static_cast<double>(std::chrono::sys_seconds(date).time_since_epoch().count());
}

year_month monthOf(double now) {
    const std::chrono::sys_seconds time(std::chrono::seconds(static_cast<std::int64_t>(now)));
    const std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(time));
    return date.year() / date.month();
}

}  // namespace

LiveCalendar::LiveCalendar(const std::filesystem::path& file) : events_(parseList(readFile(file.string()))) {
    std::map<std::string, std::set<int>> taken;
    for (const Json& event : events_) {
        const std::string name = readText(event, "name");
        const auto [first, last] = daysOf(event);
        for (int day = first; day <= last; ++day)
            if (!taken[name].insert(day).second)
                throw DocumentError(fmt::format("two events \"{}\" on day {}", name, day));
    }
}

Json LiveCalendar::events(double now) const {
    Json list = Json::array();
    const year_month month = monthOf(now);
    for (const year_month each : {month, month + std::chrono::months(1)}) {
        for (Json event : events_) {
            const auto [first, last] = daysOf(event);
            event.erase("days");
            event["start"] = startOf(each, first);
            event["end"] = startOf(each, last) + 86400;
            if (event["end"] > now) list.push_back(std::move(event));
        }
    }
    return list;
}

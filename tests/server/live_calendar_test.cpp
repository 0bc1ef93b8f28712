#include "server/live_calendar.h"

#include <set>

#include "base/files.h"
#include "server/server_fixture.h"

namespace {

constexpr double day = 86400, newYear = 1767225600;  // 2026

std::string shippedCalendar() {
    const std::string name = "content/machines/calendar.json";
    return fileExists(name) ? name : "../" + name;
}

bool runsAt(const Json& event, double now) { return event.at("start") < now && now < event.at("end"); }

}  // namespace

TEST(LiveCalendar, EachKindOfEventComesInEveryMonthAndNeverTwice) {
    const LiveCalendar calendar(shippedCalendar());
    double noon = newYear + day / 2;
    for (const int days : {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31}) {
        std::map<std::string, int> daysOf;
        for (int i = 0; i < days; ++i, noon += day) {
            std::set<std::string> running;
            for (const Json& event : calendar.events(noon))
                if (runsAt(event, noon)) EXPECT_TRUE(running.insert(event.at("name")).second) << event;
            for (const std::string& name : running) ++daysOf[name];
        }
        for (const char* name : {"xp", "unlock", "sale", "super_spin", "pars"})
            EXPECT_GE(daysOf[name], 2) << name << " before " << noon;
    }
}

using LiveEvents = ServerTest;

TEST_F(LiveEvents, AreServedWithTheirTimesUntilTheyAreOver) {
    write("calendar.json", R"([{"days": [28, 28], "name": "xp", "multiplier": 2}])");
    options.calendarFile = folder / "calendar.json";
    start();
    const double begin = newYear + 27 * day;  // and in February
    for (const auto& [now, first] :
         {std::pair(newYear, begin), {begin + day - 1, begin}, {begin + day, begin + 31 * day}}) {
        time = now;
        const Json events = reply("/ia/ios_live_ops_and_news_feed_data", {}).at("live_ops_events");
        EXPECT_EQ(events[0],
                  (Json{{"name", "xp"}, {"multiplier", 2}, {"start", first}, {"end", first + day}}));
    }
}

TEST_F(LiveEvents, ACalendarThatContradictsItselfIsRefused) {
    for (const char* calendar : {R"([{"days": [1, 3], "name": "xp"}, {"days": [3, 4], "name": "xp"}])",
                                 R"([{"days": [30, 31], "name": "xp"}])", R"([{"name": "xp"}])", "[1]"}) {
        write("calendar.json", calendar);
        EXPECT_THROW(LiveCalendar(folder / "calendar.json"), DocumentError) << calendar;
    }
}

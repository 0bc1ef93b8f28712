#pragma once
// The live events that come in every month, as content/machines/calendar.json has them.
#include <filesystem>

#include "base/json.h"

class LiveCalendar {
public:
    LiveCalendar() = default;  // one without events
    // Error when the file cannot be read, or when two events of one name share a day.
    explicit LiveCalendar(const std::filesystem::path& file);

    // Those of this month and the next that are not over, as clients read them.
    Json events(double now) const;

private:
    Json events_ = Json::array();
};

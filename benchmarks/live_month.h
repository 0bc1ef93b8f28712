#pragma once
// The live events of a month, as far as all machines and the wheel give more while they last.
#include <algorithm>
#include <vector>

#include "base/files.h"
#include "base/json.h"

class LiveMonth {
public:
    static constexpr int days = 28;

    LiveMonth() {
        for (const Json& event : parseList(readFile("build/content/calendar.json"))) {
            const std::string name = readText(event, "name");
            for (int day = event.at("days")[0]; day <= event.at("days")[1]; ++day) {
                if (name == "xp") experience_.at(day) = readDouble(event, "multiplier", 1);
                if (name == "super_spin") superWheels_.at(day) = true;
            }
        }
    }

    // Days count on into the next months.
    double experience(int day) const { return experience_[1 + day % days]; }
    bool turnsSuperWheels(int day) const { return superWheels_[1 + day % days]; }
    double mostExperience() const { return std::ranges::max(experience_); }

private:
    std::vector<double> experience_ = std::vector<double>(days + 1, 1);
    std::vector<bool> superWheels_ = std::vector<bool>(days + 1);
};

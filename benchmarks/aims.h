#pragma once
// What the figures of a measurement must keep to.
#include <fmt/format.h>

#include <iostream>
#include <span>

#include "base/json.h"

struct Aim {
    const char* figure;
    double least, most;
};

// Prints the figures as the last line, and before it which aims they miss. Answers the program's result.
inline int report(const Json& figures, std::span<const Aim> aims) {
    int missed = 0;
    for (const auto& [figure, least, most] : aims) {
        const double value = figures.at(figure);
        if (value >= least && value <= most) continue;
        fmt::print("MISSED: {} is {}, not {} to {}\n", figure, value, least, most);
        ++missed;
    }
    std::fflush(stdout);
    std::cout << compactJson(figures) << std::endl;
    return missed > 0;
}

// Turns content/ into what the game loads: packaged resources and the tree of the content host.
#include <fmt/format.h>
#include <malloc.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "art/build.h"

// Pictures come and go by the megabyte; given back to the system each time, they cost as much as the drawing.
void keepMemory() {
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // the largest that it takes
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
}

int main(int count, char** words) try {
    BuildFolders folders;
    BuildWishes wishes;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        if (word == "--sheets")
            wishes.sheets = true;
        else if (word == "--all-machines")
            wishes.allMachines = true;
        else if (i + 1 < count && word == "--content")
            folders.content = words[++i];
        else if (i + 1 < count && word == "--packages")
            folders.packages = words[++i];
        else if (i + 1 < count && word == "--output")
            folders.output = words[++i];
        else if (i + 1 < count && word == "--machine")
            wishes.machines.push_back(std::stoi(words[++i]));
        else if (i + 1 < count && word == "--cache")
            folders.cache = words[++i];
        else {
            fmt::print(stderr,
                       "build-content --content DIR --packages DIR --output DIR [--cache DIR] [--sheets] "
                       "[--all-machines] [--machine INDEX]...\n");
            return 2;
        }
    }
    if (const char* cache = std::getenv("SLOTS_PICTURE_CACHE"); cache && cache == std::string_view("off"))
        folders.cache.clear();  // for measurements
    keepMemory();
    auto start = std::chrono::steady_clock::now();
    BuildReport report = buildContent(folders, wishes);
    std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
    fmt::print("{} pictures, {} renewed, {} content keys, {:.1f} s\n", report.pictures, report.renewed,
               report.keys, seconds.count());
    return 0;
} catch (const std::exception& error) {
    fmt::print(stderr, "build-content: {}\n", error.what());
    return 1;
}

#pragma once
// The whole build of content, from authored files to packaged resources, content host and catalogue.
#include <string>
#include <vector>

struct BuildFolders {
    std::string content = "content";
    std::string packages = "node_modules";  // of the emblem and font packages
    std::string output = "build/content";
    std::string cache;  // of drawn pictures, shared by several build folders; empty: none
};

struct BuildReport {
    std::size_t pictures = 0, renewed = 0, keys = 0;
};

struct BuildWishes {
    bool sheets = false;        // also large overview pictures for people, under output/sheets
    bool allMachines = false;   // also those that the game data does not offer yet
    std::vector<int> machines;  // only these; empty: no such limit
};
BuildReport buildContent(const BuildFolders& folders, const BuildWishes& wishes);

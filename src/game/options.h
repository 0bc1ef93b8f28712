#pragma once
// What the game can be told on the command line.
#include <string>

struct GameOptions {
    std::string server;      // HOST:PORT; empty: the game brings its own
    std::string caFile;      // a further authority that certificates may come from
    std::string dataFolder;  // ends in "/"; empty: the standard one, for a tour one that goes with it
    std::string player;      // signs this player of the local server in
    std::string launch;      // JSON that a link into the game would carry
    std::string tourFolder;  // plays by itself and saves pictures there
    int width = 1366, height = 768;
    bool showHelp = false, showLog = false;
};

// Error (std::runtime_error) on anything unknown.
GameOptions readOptions(int argc, const char* const* argv);
std::string optionsHelp();
std::string standardDataFolder();

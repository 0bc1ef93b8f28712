#include "game/options.h"

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>
#include <regex>
#include <stdexcept>

#include "base/number_text.h"

namespace {

std::string environment(const char* name) {
    const char* value = std::getenv(name);  // NOLINT(concurrency-mt-unsafe): read before any thread starts
    return value ? value : "";
}

// Also as the server itself prints its address.
void readServer(GameOptions& options, const std::string& address) {
    static const std::regex form(R"((?:https://)?([\w.-]+|\[[\da-fA-F:]+\])(?::(\d{1,5}))?/?)");
    std::smatch found;
    const bool isAddress = std::regex_match(address, found, form);
    const int port = isAddress && found[2].matched ? std::stoi(found[2]) : 443;
    if (!isAddress || port < 1 || port > 65535) {
        throw std::runtime_error("--server takes an address such as example.org:8443");
    }
    options.server = found[1].str() + ":" + std::to_string(port);
}

void readCaFile(GameOptions& options, const std::string& file) {
    if (!std::filesystem::is_regular_file(file)) throw std::runtime_error("--ca-file: there is no " + file);
    options.caFile = file;
}

// The name becomes part of the ident towards the game server, which takes no other letters.
void readPlayer(GameOptions& options, const std::string& name) {
    static const std::regex form(R"([\w-]{1,60})");
    if (!std::regex_match(name, form)) throw std::runtime_error("--player takes letters, digits, _ and -");
    options.player = name;
}

void readWindow(GameOptions& options, const std::string& text) {
    const auto parts = split(text, 'x');
    const auto width = parseWhole(parts[0]), height = parts.size() == 2 ? parseWhole(parts[1]) : std::nullopt;
    if (!width || !height || *width < 320 || *height < 240 || *width > 8192 || *height > 8192) {
        throw std::runtime_error("--window takes a size such as 1366x768");
    }
    options.width = static_cast<int>(*width);
    options.height = static_cast<int>(*height);
}

const std::map<std::string, bool GameOptions::*>& flags() {
    static const std::map<std::string, bool GameOptions::*> table{
        {"--help", &GameOptions::showHelp}, {"-h", &GameOptions::showHelp}, {"--log", &GameOptions::showLog}};
    return table;
}

using Reader = std::function<void(GameOptions&, const std::string&)>;

const std::map<std::string, Reader>& readers() {
    static const std::map<std::string, Reader> table{
        {"--server", readServer},
        {"--ca-file", readCaFile},
        {"--data-folder", [](auto& options, auto& value) { options.dataFolder = value + "/"; }},
        {"--player", readPlayer},
        {"--launch", [](auto& options, auto& value) { options.launch = value; }},
        {"--tour", [](auto& options, auto& value) { options.tourFolder = value + "/"; }},
        {"--window", readWindow},
    };
    return table;
}

}  // namespace

std::string standardDataFolder() {
    const std::string data = environment("XDG_DATA_HOME"), home = environment("HOME");
    if (!data.empty()) return data + "/slots/";
    return home.empty() ? "slots-data/" : home + "/.local/share/slots/";
}

GameOptions readOptions(int argc, const char* const* argv) {
    GameOptions options;
    for (int i = 1; i < argc; ++i) {
        const std::string name = argv[i];
        if (const auto flag = flags().find(name); flag != flags().end()) {
            options.*flag->second = true;
            continue;
        }
        const auto reader = readers().find(name);
        if (reader == readers().end())
            throw std::runtime_error("Unknown option " + name + "; --help lists them all");
        // An empty one comes from a script whose variable is not set; as a folder it would mean "/".
        if (++i == argc || !*argv[i]) throw std::runtime_error(name + " needs a value");
        reader->second(options, argv[i]);
    }
    return options;
}

std::string optionsHelp() {
    return "./play                    play; the game brings its own server\n"
           "  --server HOST:PORT      play on another server\n"
           "  --ca-file CERT.pem      trust certificates of this authority too\n"
           "  --data-folder DIR       where the player's files are kept\n"
           "  --player NAME           sign in this player of the local server\n"
           "  --launch JSON           as a link into the game would, for example {\"action\":\"daily\"}\n"
           "                          or {\"action\":\"promocode\",\"promocode\":\"WELCOME\"}\n"
           "  --window WIDTHxHEIGHT   size of the window (1366x768)\n"
           "  --log                   print what the game notes, errors above all\n"
           "  --tour DIR              play by itself without a window and save pictures there;\n"
           "                          with a data folder: go on with the player in it\n";
}

// game-server --port N --data-folder DIR [--content DIR] [--game-data FILE]
// Runs the server alone until it is told to stop.
#include <signal.h>

#include <charconv>
#include <filesystem>
#include <iostream>
#include <string_view>

#include "server/game_server.h"

namespace {

constexpr char usage[] =
    "usage: game-server --port N --data-folder DIR [--content DIR] [--game-data FILE]\n"
    "  --port N          0 for any free one\n"
    "  --data-folder DIR players, and the certificate that clients must trust\n"
    "  --content DIR     what the content host serves, if not what was built beside this program\n"
    "  --game-data FILE  the same for the game data document\n";

int portNumber(std::string_view text) {
    int port = -1;
    const char* end = text.data() + text.size();
    const auto [stopped, error] = std::from_chars(text.data(), end, port);
    if (error != std::errc() || stopped != end || port < 0 || port > 65535) {
        throw std::invalid_argument("--port takes a number up to 65535, 0 for any free one");
    }
    return port;
}

GameServerOptions readOptions(int count, char** arguments) {
    GameServerOptions options;
    const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
    options.contentFolder = built / "host";
    options.gameDataFile = built / "packaged/defaultGameData.txt";
    if (const auto calendar = built / "calendar.json"; exists(calendar)) options.calendarFile = calendar;
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = arguments[i];
        if (i + 1 == count) throw std::invalid_argument(std::string(name) + " needs a value");
        const std::string_view value = arguments[i + 1];
        if (name == "--port")
            options.port = portNumber(value);
        else if (name == "--data-folder")
            options.dataFolder = value;
        else if (name == "--content")
            options.contentFolder = value;
        else if (name == "--game-data")
            options.gameDataFile = value;
        else
            throw std::invalid_argument("unknown option " + std::string(name));
    }
    if (options.dataFolder.empty()) throw std::invalid_argument("--data-folder is missing");
    // Without them no client gets beyond its loading screen.
    for (const auto& needed : {options.contentFolder, options.gameDataFile}) {
        if (!std::filesystem::exists(needed)) throw std::runtime_error("there is no " + needed.string());
    }
    return options;
}

void waitForEnd(const sigset_t& signals) {
    int received = 0;
    sigwait(&signals, &received);
}

}  // namespace

int main(int count, char** arguments) {
    if (count == 2 && std::string_view(arguments[1]) == "--help") {
        std::cout << usage;
        return 0;
    }
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);  // before any thread starts
    try {
        const GameServer server(readOptions(count, arguments));
        std::cout << "https://" << server.host() << "\ntrust " << server.caFile().string() << std::endl;
        waitForEnd(signals);
        return 0;
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << "\n" << usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}

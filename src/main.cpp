// Reads what it is told, starts the game's own server unless another is named, opens the window and loads the
// first scene.
#include <exception>
#include <iostream>

#include "game/options.h"
#include "game/session.h"

int main(int argc, char** argv) {
    try {
        const GameOptions options = readOptions(argc, argv);
        if (options.showHelp) {
            std::cout << optionsHelp();
            return 0;
        }
        return playGame(options);
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}

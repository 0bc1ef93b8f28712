// pack-game-data IN.json OUT.txt: writes a game-data document in the form in which it is shipped and sent.
#include <filesystem>
#include <iostream>

#include "base/cipher.h"
#include "base/files.h"
#include "base/json.h"

namespace {

// The reader keeps ASCII only, so every other letter is written as its escape.
std::string asciiJson(const Json& document) { return document.dump(-1, ' ', true); }

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "usage: pack-game-data IN.json OUT.txt\n";
        return 2;
    }
    try {
        makeFolder(std::filesystem::absolute(arguments[2]).parent_path());
        writeFile(arguments[2], Encryption().packDocument(asciiJson(parseObject(readFile(arguments[1])))));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << arguments[1] << ": " << error.what() << "\n";
        return 1;
    }
}

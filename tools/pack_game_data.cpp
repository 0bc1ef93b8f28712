// pack-game-data IN.json OUT.txt: writes a game-data document in the form in which it is shipped and sent.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "base/cipher.h"
#include "base/json.h"

namespace {

std::string readFile(const char* path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    if (!(text << file.rdbuf())) throw std::runtime_error("cannot read it");
    return text.str();
}

// Through a second file, so that a stopped build never leaves half a document under the real name.
void writeFile(const std::filesystem::path& path, const std::string& text) {
    const std::filesystem::path unfinished = path.string() + ".new";
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    if (!(std::ofstream(unfinished, std::ios::binary) << text << std::flush)) {
        throw std::runtime_error("cannot write " + path.string());
    }
    std::filesystem::rename(unfinished, path);
}

// The reader keeps ASCII only, so every other letter is written as its escape.
std::string asciiJson(const Json& document) { return document.dump(-1, ' ', true); }

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "usage: pack-game-data IN.json OUT.txt\n";
        return 2;
    }
    try {
        writeFile(arguments[2], Encryption().packDocument(asciiJson(parseObject(readFile(arguments[1])))));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << arguments[1] << ": " << error.what() << "\n";
        return 1;
    }
}

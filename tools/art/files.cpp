#include "files.h"

#include <fmt/format.h>

#include <fstream>
#include <sstream>
#include <stdexcept>

std::string readWholeFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error(fmt::format("{}: cannot be read", path.string()));
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

void writeIfChanged(const std::filesystem::path& path, std::string_view text) {
    if (std::filesystem::exists(path) && readWholeFile(path) == text) return;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file << text;
    if (!file.flush()) throw std::runtime_error(fmt::format("{}: cannot be written", path.string()));
}

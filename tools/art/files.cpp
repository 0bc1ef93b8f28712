#include "files.h"

void writeIfChanged(const std::filesystem::path& path, std::string_view text) {
    if (fileExists(path) && readFile(path) == text) return;
    makeFolder(path.parent_path());
    writeFile(path, text);
}

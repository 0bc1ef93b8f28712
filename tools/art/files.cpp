#include "files.h"

#include <fmt/format.h>
#include <unistd.h>

void writeIfChanged(const std::filesystem::path& path, std::string_view text) {
    if (fileExists(path) && readFile(path) == text) return;
    makeFolder(path.parent_path());
    writeFile(path, text);
}

// Another build may fill the cache at the same time: a file appears there whole or not at all.
void copyOrMake(const std::string& cache, const std::string& fingerprint, const std::string& path,
                const std::function<void()>& make) {
    if (cache.empty()) return make();
    const std::filesystem::path cached =
        cache + "/" + fingerprint + std::filesystem::path(path).extension().string();
    std::error_code missing;
    if (std::filesystem::copy_file(cached, path, std::filesystem::copy_options::overwrite_existing, missing))
        return;
    make();
    const std::string unfinished = fmt::format("{}.{}.part", cached.string(), getpid());
    std::filesystem::copy_file(path, unfinished, std::filesystem::copy_options::overwrite_existing, missing);
    std::filesystem::rename(unfinished, cached, missing);
}

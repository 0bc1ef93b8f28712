#pragma once
// The build leaves alone what is right already, so that nothing after it starts needlessly.
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "base/files.h"

// Leaves the file and its time alone when it already holds this text; makes the folders above it.
void writeIfChanged(const std::filesystem::path& path, std::string_view text);

// Copies what was made from the same things before, or makes the file and keeps a copy. Several builds may
// share the cache folder; an empty name is none.
void copyOrMake(const std::string& cache, const std::string& fingerprint, const std::string& path,
                const std::function<void()>& make);

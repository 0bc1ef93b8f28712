#pragma once
// The build leaves alone what is right already, so that nothing after it starts needlessly.
#include <filesystem>
#include <string_view>

#include "base/files.h"

// Leaves the file and its time alone when it already holds this text; makes the folders above it.
void writeIfChanged(const std::filesystem::path& path, std::string_view text);

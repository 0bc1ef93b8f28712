#pragma once
// Reading and writing of whole files, and their hashes.
#include <filesystem>
#include <string>
#include <string_view>

std::string readWholeFile(const std::filesystem::path& path);

// Leaves the file and its time alone when it already holds this text; makes the folders above it.
void writeIfChanged(const std::filesystem::path& path, std::string_view text);

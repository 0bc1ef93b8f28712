#pragma once
// Whole files. At once, on the calling thread; an error names the file and the reason.
#include <string>
#include <string_view>

bool fileExists(const std::string& path);
std::string readFile(const std::string& path);
// Written aside, then renamed, so that a kill leaves the old file or the new one.
void writeFile(const std::string& path, std::string_view content);
// The same with access rights of its own, which count from the first byte on: 0600 for what is secret.
void replaceFile(const std::string& path, std::string_view content, unsigned mode);
void removeFile(const std::string& path);  // absent: nothing
void moveFile(const std::string& from, const std::string& to);
void copyFile(const std::string& from, const std::string& to);
// What was written to this folder by now outlasts a power cut, too. It takes as long as the disk does.
void settleFolder(const std::string& folder);
void makeFolder(const std::string& path);  // with those above it

// Error for an absolute name, "..", a backslash or a zero character. Every path with a part from server,
// content or manifest goes through it.
std::string joinBelow(const std::string& folder, std::string_view name);

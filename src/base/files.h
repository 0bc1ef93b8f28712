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
// These two take as long as the disk does, so no frame may wait for them. After the first, a power cut leaves
// the old file or the new one, too; after the second, all that the files of the folder held when it began.
// Where the disk cannot be forced, they do without.
void writeFileForGood(const std::string& path, std::string_view content);
void forceFolder(const std::string& folder);
void removeFile(const std::string& path);  // absent: nothing
void moveFile(const std::string& from, const std::string& to);
void copyFile(const std::string& from, const std::string& to);
void makeFolder(const std::string& path);  // with those above it

// Error for an absolute name, "..", a backslash or a zero character. Every path with a part from server,
// content or manifest goes through it.
std::string joinBelow(const std::string& folder, std::string_view name);

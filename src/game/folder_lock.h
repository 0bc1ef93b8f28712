#pragma once
// Two games that keep their player in the same folder would write over each other's chips: the first one has
// it to itself until it ends, however it ends.
#include <string>

class FolderLock {
public:
    explicit FolderLock(const std::string& folder);  // error (std::runtime_error) when another has it
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int file_;
};

#include "game/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <stdexcept>

FolderLock::FolderLock(const std::string& folder) {
    std::filesystem::create_directories(folder);
    file_ = open((folder + "running.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // Where the disk knows no locks the game is played without.
    if (file_ >= 0 && flock(file_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        close(file_);
        throw std::runtime_error("The game is running already, with the same player in " + folder);
    }
}

FolderLock::~FolderLock() {
    if (file_ >= 0) close(file_);
}

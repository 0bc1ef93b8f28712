#include "game/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <stdexcept>

namespace {

// It says who plays, which is all that the game server asks for: nobody else on this machine may read it.
void makePrivateFolder(const std::string& folder) {
    if (!std::filesystem::create_directories(folder)) return;
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
}

}  // namespace

FolderLock::FolderLock(const std::string& folder) {
    makePrivateFolder(folder);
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

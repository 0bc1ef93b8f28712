#include "game/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <stdexcept>
#include <system_error>

namespace {

// It says who plays, which is all that the game server asks for: nobody else on this machine may read it. A
// folder that others write to, like /tmp or a team's, stays open; what the game puts there is private all the
// same.
void makePrivateFolder(const std::string& folder) {
    using std::filesystem::perms;
    const bool isNew = std::filesystem::create_directories(folder);
    std::error_code error;  // some disks know no permissions
    const perms now = std::filesystem::status(folder, error).permissions();
    const bool isShared = (now & (perms::group_write | perms::others_write)) != perms::none;
    if (isNew || !isShared)
        std::filesystem::permissions(folder, perms::owner_all, error);
    else
        ::umask(S_IRWXG | S_IRWXO);
}

}  // namespace

FolderLock::FolderLock(const std::string& folder) {
    makePrivateFolder(folder);
    file_ = open((folder + "running.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file_ < 0 && errno == EACCES) throw std::runtime_error("You have no permission to play in " + folder);
    // Where the disk knows no locks the game is played without.
    if (file_ >= 0 && flock(file_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        close(file_);
        throw std::runtime_error("The game is running already, with the same player in " + folder);
    }
}

FolderLock::~FolderLock() {
    if (file_ >= 0) close(file_);
}

#include "base/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <stdexcept>
#include <system_error>

#include "base/number_text.h"

namespace {

[[noreturn]] void fail(const char* what, const std::string& path, int reason) {
    throw std::runtime_error(std::string("cannot ") + what + " " + path + ": " +
                             std::generic_category().message(reason));
}

// Closes at the end of its scope; an error while writing shows only here, so `close` answers it.
class Descriptor {
public:
    explicit Descriptor(int number) : number_(number) {}
    ~Descriptor() { close(); }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    operator int() const { return number_; }
    bool close() { return number_ < 0 || ::close(std::exchange(number_, -1)) == 0; }

private:
    int number_;
};

bool writeAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

// Not every disk can be forced; such a file is as good as any other.
void force(const std::string& path) {
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (file >= 0) ::fsync(file);
}

enum class Lasts { untilPowerCut, forGood };

// The new name must not reach the disk long before the content: a power cut would leave an empty file, or a
// journal that no longer says which files belong together. So writing begins now, and nobody waits for it.
void hurryToDisk(int file, Lasts lasts) {
    lasts == Lasts::forGood ? ::fsync(file) : ::sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE);
}

void replace(const std::string& path, std::string_view content, unsigned mode, Lasts lasts) {
    const std::string aside = path + ".new";
    ::unlink(aside.c_str());  // one left by a kill keeps its old mode
    Descriptor file(::open(aside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode));
    if (file < 0) fail("write", path, errno);
    const bool isWritten = writeAll(file, content);
    if (isWritten) hurryToDisk(file, lasts);
    if (!isWritten || !file.close() || ::rename(aside.c_str(), path.c_str()) != 0) {
        const int reason = errno;
        ::unlink(aside.c_str());
        fail("write", path, reason);
    }
}

}  // namespace

void replaceFile(const std::string& path, std::string_view content, unsigned mode) {
    replace(path, content, mode, Lasts::untilPowerCut);
}
void writeFileForGood(const std::string& path, std::string_view content) {
    replace(path, content, 0644, Lasts::forGood);
}

void forceFolder(const std::string& folder) {
    std::error_code error;
    std::filesystem::directory_iterator entry(folder, error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
        if (std::error_code ignored; entry->is_regular_file(ignored)) force(entry->path());
    force(folder);  // last: the names of the files
}

std::string joinBelow(const std::string& folder, std::string_view name) {
    const auto refuse = [](const char* reason) {
        throw std::runtime_error(std::string("a file name is refused: ") + reason);
    };
    if (name.starts_with('/')) refuse("it is absolute");
    if (name.find('\\') != std::string_view::npos) refuse("it holds a backslash");
    if (name.find('\0') != std::string_view::npos) refuse("it holds a zero character");
    for (const std::string& part : split(name, '/')) {
        if (part == "..") refuse("it leads upwards");
    }
    std::string path = folder;
    if (!path.empty() && !path.ends_with('/')) path += '/';
    return path.append(name);
}

bool fileExists(const std::string& path) {
    struct stat about{};
    return ::stat(path.c_str(), &about) == 0 && S_ISREG(about.st_mode);
}

std::string readFile(const std::string& path) {
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    struct stat about{};
    if (file < 0 || ::fstat(file, &about) != 0) fail("read", path, errno);
    std::string content(static_cast<std::size_t>(std::max<off_t>(about.st_size, 0)), '\0');
    std::size_t filled = 0;
    while (true) {
        if (filled == content.size()) content.resize(filled + 4096);  // it may have grown, or hide its size
        const ssize_t got = ::read(file, content.data() + filled, content.size() - filled);
        if (got < 0 && errno != EINTR) fail("read", path, errno);
        if (got == 0) break;
        if (got > 0) filled += static_cast<std::size_t>(got);
    }
    content.resize(filled);
    return content;
}

void writeFile(const std::string& path, std::string_view content) { replaceFile(path, content, 0644); }

void removeFile(const std::string& path) {
    if (::unlink(path.c_str()) != 0 && errno != ENOENT) fail("remove", path, errno);
}

void moveFile(const std::string& from, const std::string& to) {
    if (::rename(from.c_str(), to.c_str()) != 0) fail("move", from, errno);
}

void copyFile(const std::string& from, const std::string& to) { writeFile(to, readFile(from)); }

void makeFolder(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(path, error);
    if (error || !std::filesystem::is_directory(path)) fail("make the folder", path, error.value());
}

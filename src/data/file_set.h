#pragma once
// Files that change together. After a kill at any moment the next start finds all changes of a commit or none
// of them: they are written to one journal first, which the next start carries out when it is still there.
#include <functional>
#include <optional>
#include <string>
#include <vector>

// Where the files are. The device's, unless a test brings another. Writing replaces a file as a whole.
struct Disk {
    std::function<bool(const std::string& path)> exists;
    std::function<std::string(const std::string& path)> read;
    std::function<void(const std::string& path, const std::string& text)> write;
    std::function<void(const std::string& path)> remove;  // absent: nothing

    static Disk device();
};

struct FileChange {
    std::string name;
    std::optional<std::string> text;  // none: the file goes
};

class FileSet {
public:
    FileSet(Disk disk, std::string folder, std::string journalName);

    // Error when nothing or not everything could be written yet; the next commit goes on from there.
    void commit(const std::vector<FileChange>& changes);
    void recover();

    bool has(const std::string& name) const { return disk_.exists(folder_ + name); }
    // None when absent. One that is not a JSON object is kept beside it under a new name, and reported.
    std::optional<std::string> readObjectText(const std::string& name) const;
    std::string read(const std::string& name) const { return disk_.read(folder_ + name); }
    void keepAside(const std::string& name, const std::string& reason);

private:
    void carryOut(const std::vector<FileChange>& changes);

    Disk disk_;
    std::string folder_, journalName_;
    bool isJournalLeft_ = false;
};

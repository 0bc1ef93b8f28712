#pragma once
// Files that change together. Whatever ends a commit, a kill or a full disk, all of its changes are found
// afterwards or none of them: they are written to one journal first. Reading takes what such a journal still
// holds before what the files say, and writes nothing; the next commit carries it out.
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
    std::function<void(const std::string& from, const std::string& to)> move;

    static Disk device();
};

struct FileChange {
    std::string name;
    std::optional<std::string> text;  // none: the file goes
};

class FileSet {
public:
    FileSet(Disk disk, std::string folder, std::string journalName);

    // Error: nothing has changed.
    void commit(const std::vector<FileChange>& changes);

    std::optional<std::string> read(const std::string& name) const;  // none: absent
    // What the last commit of several files wrote, if this was one of them.
    std::optional<std::string> readCopy(const std::string& name) const;
    void keepAside(const std::string& name, const std::string& reason);

private:
    std::optional<FileChange> changeIn(const std::string& journal, const std::string& name) const;
    void finishJournal();
    void carryOut(const std::vector<FileChange>& changes);

    Disk disk_;
    std::string folder_, journalName_, copyName_;
};

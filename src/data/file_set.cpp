#include "data/file_set.h"

#include <fmt/format.h>

#include "base/number_text.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// One line for each change, "name length" or "name -", followed by the text.
std::string journalText(const std::vector<FileChange>& changes) {
    std::string text;
    for (const FileChange& change : changes) {
        text += change.name + (change.text ? fmt::format(" {}\n", change.text->size()) : " -\n");
        text += change.text.value_or("");
    }
    return text + "end\n";
}

// None when the journal is not whole: then nothing of it was carried out either.
std::optional<std::vector<FileChange>> readJournal(std::string_view text) {
    std::vector<FileChange> changes;
    while (text != "end\n") {
        const auto lineEnd = text.find('\n'), blank = text.find(' ');
        if (lineEnd == text.npos || blank > lineEnd) return std::nullopt;
        FileChange change{std::string(text.substr(0, blank)), std::nullopt};
        const std::string_view length = text.substr(blank + 1, lineEnd - blank - 1);
        text.remove_prefix(lineEnd + 1);
        if (length != "-") {
            const auto size = parseWhole(length);
            if (!size || *size < 0 || static_cast<std::size_t>(*size) > text.size()) return std::nullopt;
            change.text = text.substr(0, static_cast<std::size_t>(*size));
            text.remove_prefix(change.text->size());
        }
        changes.push_back(std::move(change));
    }
    return changes;
}

}  // namespace

Disk Disk::device() {
    return {[](const std::string& path) { return fileExists(path); },
            [](const std::string& path) { return readFile(path); },
            [](const std::string& path, const std::string& text) { writeFile(path, text); },
            [](const std::string& path) { removeFile(path); }};
}

FileSet::FileSet(Disk disk, std::string folder, std::string journalName)
    : disk_(std::move(disk)), folder_(std::move(folder)), journalName_(std::move(journalName)) {
    isJournalLeft_ = has(journalName_);
}

void FileSet::commit(const std::vector<FileChange>& changes) {
    recover();
    if (changes.size() > 1) {
        disk_.write(folder_ + journalName_, journalText(changes));
        isJournalLeft_ = true;
    }
    carryOut(changes);
}

void FileSet::recover() {
    if (!isJournalLeft_) return;
    const auto changes = readJournal(read(journalName_));
    if (!changes) return keepAside(journalName_, "it is not whole");
    carryOut(*changes);
}

void FileSet::carryOut(const std::vector<FileChange>& changes) {
    for (const FileChange& change : changes) {
        if (change.text) {
            disk_.write(folder_ + change.name, *change.text);
        } else {
            disk_.remove(folder_ + change.name);
        }
    }
    if (!isJournalLeft_) return;
    disk_.remove(folder_ + journalName_);
    isJournalLeft_ = false;
}

void FileSet::keepAside(const std::string& name, const std::string& reason) {
    std::string other;
    for (int number = 1; other.empty() || has(other); ++number) {
        other = fmt::format("{}.damaged{}", name, number);
    }
    disk_.write(folder_ + other, read(name));
    disk_.remove(folder_ + name);
    if (name == journalName_) isJournalLeft_ = false;
    log(LogLevel::error, fmt::format("{} cannot be used: {}; kept as {}", name, reason, other));
}

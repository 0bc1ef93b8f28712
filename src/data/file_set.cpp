/*
 * Changes several files as one by means of a journal. commit writes all changes into the journal,
 * carries them out and then renames it to a copy; if that breaks off, the next commit finishes the
 * job. Until then read answers from the journal, so callers see the new state even while the files
 * are still old.
 */
#include "data/file_set.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/number_text.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// One line for each change, "name length" or "name -", followed by the text.
std::string journalText(const std::vector<FileChange>& changes) {
    // A new "hi" for a and the removal of b give "a 2\nhib -\nend\n". The length lets a text hold
    // line breaks or even "end", but a name must have no blank or line break.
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
    // Only an exact "end\n" closes the journal. One that was cut short runs out of lines or has
    // less text than its length says, and is refused.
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
            [](const std::string& path) { removeFile(path); },
            [](const std::string& from, const std::string& to) { moveFile(from, to); }};
}

// copyName_ is built from the member because the parameter has been moved from, so journalName_
// must stay declared before it. The folder is joined to names as it is and brings its own closing
// slash.
FileSet::FileSet(Disk disk, std::string folder, std::string journalName)
    : disk_(std::move(disk)),
      folder_(std::move(folder)),
      journalName_(std::move(journalName)),
      copyName_(journalName_ + ".last") {}

// Once the journal is written the changes hold, however little of them can be carried out now.
void FileSet::commit(const std::vector<FileChange>& changes) {
    // An older journal has to go first, or its texts would later be laid over the new ones.
    finishJournal();
    // A single change cannot leave files at odds with each other, so it needs no journal. Its
    // errors reach the caller.
    if (changes.size() == 1) return carryOut(changes);
    disk_.write(folder_ + journalName_, journalText(changes));
    guarded("files that change together", [&] { finishJournal(); });
}

// Another set of the same files may have left the journal, or carried it out.
void FileSet::finishJournal() {
    if (!disk_.exists(folder_ + journalName_)) return;
    const auto changes = readJournal(disk_.read(folder_ + journalName_));
    if (!changes) return keepAside(journalName_, "it is not whole");
    carryOut(*changes);
    // Renamed last: if carrying out fails, the journal stays and is carried out again from its
    // start.
    disk_.move(folder_ + journalName_, folder_ + copyName_);
}

// What goes makes room for the rest.
void FileSet::carryOut(const std::vector<FileChange>& changes) {
    for (const FileChange& change : changes) {
        if (!change.text) disk_.remove(folder_ + change.name);
    }
    for (const FileChange& change : changes) {
        if (change.text) disk_.write(folder_ + change.name, *change.text);
    }
}

// None: the journal does not speak of that file.
std::optional<FileChange> FileSet::changeIn(const std::string& journal, const std::string& name) const {
    if (!disk_.exists(folder_ + journal)) return std::nullopt;
    auto changes = readJournal(disk_.read(folder_ + journal)).value_or(std::vector<FileChange>());
    const auto found = std::ranges::find(changes, name, &FileChange::name);
    return found == changes.end() ? std::nullopt : std::optional(std::move(*found));
}

std::optional<std::string> FileSet::read(const std::string& name) const {
    // A change without text means the file is to go, so the answer is none even if it still lies
    // there.
    if (auto change = changeIn(journalName_, name)) return std::move(change->text);
    return disk_.exists(folder_ + name) ? std::optional(disk_.read(folder_ + name)) : std::nullopt;
}
// Looks in the waiting journal, then in the last one carried out. A commit of one change leaves no
// copy, so this text can be older than the file.
std::optional<std::string> FileSet::readCopy(const std::string& name) const {
    auto change = changeIn(journalName_, name);
    if (!change) change = changeIn(copyName_, name);
    return change ? std::move(change->text) : std::nullopt;
}

void FileSet::keepAside(const std::string& name, const std::string& reason) {
    std::string other;
    // Counts up to a free name, so earlier damaged files are kept: after "x.damaged1" comes
    // "x.damaged2".
    for (int number = 1; other.empty() || disk_.exists(folder_ + other); ++number) {
        other = fmt::format("{}.damaged{}", name, number);
    }
    disk_.move(folder_ + name, folder_ + other);
    log(LogLevel::error, fmt::format("{} cannot be used: {}; kept as {}", name, reason, other));
}

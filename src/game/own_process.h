#pragma once
// Runs of the game that must leave nothing behind but their files, as on a player's device. Only for callers
// that have started no thread.
#include <sys/mman.h>

#include <functional>
#include <new>
#include <stdexcept>

// False when the run answered something other than 0 or crashed; a crash is told.
bool inOwnProcess(const std::function<int()>& run);

// A plain record that all those processes write into.
template <class Record>
class SharedRecord {
public:
    SharedRecord() {
        void* memory =
            mmap(nullptr, sizeof(Record), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED) throw std::runtime_error("no memory to share");
        record_ = new (memory) Record;
    }
    ~SharedRecord() { munmap(record_, sizeof(Record)); }
    SharedRecord(const SharedRecord&) = delete;
    SharedRecord& operator=(const SharedRecord&) = delete;
    Record& operator*() const { return *record_; }
    Record* operator->() const { return record_; }

private:
    Record* record_;
};

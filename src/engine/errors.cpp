#include "engine/errors.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <string>
#include <vector>

#include "base/number_text.h"
#include "engine/parts.h"
#include "engine/stand_ins.h"
#include "engine/storage.h"

namespace engine {

namespace {

struct Log {
    std::mutex mutex;  // transfers and decoders log too
    std::atomic<bool> on = true;
    bool keepsLines = false;
    std::vector<std::string> lines;
    std::vector<std::function<void(std::string_view, ErrorKind)>> listeners;
};
Log& theLog() {
    static auto& it = *new Log;  // outlives every static object that may still log
    return it;
}

const char* label(LogLevel level) {
    switch (level) {
        case LogLevel::debug:
            return "debug: ";
        case LogLevel::information:
            return "";
        case LogLevel::warning:
            return "warning: ";
        case LogLevel::error:
            return "error: ";
    }
    return "";
}

std::string describe(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (...) {
        return "unknown error";
    }
}

}  // namespace

void log(LogLevel level, std::string_view text) {
    Log& it = theLog();
    if (!it.on) return;
    std::string line = onOneLine(label(level) + withoutSecrets(std::string(text)));
    const std::lock_guard lock(it.mutex);
    if (it.keepsLines) {
        it.lines.push_back(std::move(line));
    } else {
        std::fprintf(stderr, "%s\n", line.c_str());
    }
}

void setLogOn(bool on) { theLog().on = on; }

void keepLogLines(bool on) {
    theLog().keepsLines = on;
    theLog().lines.clear();
    theLog().on = true;
}
std::vector<std::string> takeLogLines() {
    const std::lock_guard lock(theLog().mutex);
    return std::exchange(theLog().lines, {});
}

void onReportedError(std::function<void(std::string_view, ErrorKind)> listener) {
    theLog().listeners.push_back(std::move(listener));
}
void forgetErrorListeners() { theLog().listeners.clear(); }

void reportError(std::string_view where, const std::exception_ptr& error, ErrorKind kind) noexcept {
    try {
        const std::string text = std::string(where) + ": " + describe(error);
        log(LogLevel::error, text);
        for (const auto& listener : std::vector(theLog().listeners)) listener(text, kind);
    } catch (...) {
        std::fputs("error: an error could not be reported\n", stderr);
    }
}

}  // namespace engine

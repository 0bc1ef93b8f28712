#pragma once
// Where errors end: each is logged, handed to the crash reports, and ends only the call that it left.
#include <exception>
#include <functional>
#include <string_view>
#include <utility>

namespace engine {

enum class LogLevel { debug, information, warning, error };

// One line. Never a token, a key, a body, a reply or url parameters: an address is logged as host and path.
void log(LogLevel level, std::string_view text);
void setLogOn(bool on);

// Reckoned with, as in a document from outside, or one that left a hook, a handler, a routine's stretch or a
// reply: for the crash reports only the second kind is fatal.
enum class ErrorKind { expected, escaped };

void reportError(std::string_view where, const std::exception_ptr& error,
                 ErrorKind kind = ErrorKind::expected) noexcept;
// Called with every reported error's text, as crash reports are.
void onReportedError(std::function<void(std::string_view, ErrorKind)> listener);

// Runs the call; an error in it is reported and goes no further. Answers whether it ran to its end.
template <class Call>
bool guarded(std::string_view where, Call&& call, ErrorKind kind = ErrorKind::expected) noexcept {
    try {
        call();
        return true;
    } catch (...) {
        reportError(where, std::current_exception(), kind);
        return false;
    }
}
// The same for what the engine calls by itself.
template <class Call>
bool runHandler(std::string_view where, Call&& call) noexcept {
    return guarded(where, std::forward<Call>(call), ErrorKind::escaped);
}

}  // namespace engine

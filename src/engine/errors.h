#pragma once
// Where errors end. One that leaves a hook, a handler, a routine's stretch or a reply is logged, handed to
// the crash reports, and ends only that call.
#include <exception>
#include <functional>
#include <string_view>

namespace engine {

enum class LogLevel { debug, information, warning, error };

// One line. Never a token, a key, a body, a reply or url parameters: an address is logged as host and path.
void log(LogLevel level, std::string_view text);
void setLogOn(bool on);  // the setting "keepLogOn" of a developer keeps it on

void reportError(std::string_view where, const std::exception_ptr& error) noexcept;
// Called with every reported error's text, as crash reports are.
void onReportedError(std::function<void(std::string_view)> listener);

// Runs the call; an error in it is reported and goes no further. Answers whether it ran to its end.
template <class Call>
bool guarded(std::string_view where, Call&& call) noexcept {
    try {
        call();
        return true;
    } catch (...) {
        reportError(where, std::current_exception());
        return false;
    }
}

}  // namespace engine

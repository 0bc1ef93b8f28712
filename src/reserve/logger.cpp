/*
 * Puts a number, the local time, a tag and the caller before a message and hands the line to the
 * engine's log. The public entry points differ in level and tag, and they share one local
 * function, which takes the next number from a counter that serves the whole program. The two
 * error variants first add the name of the function they were called from.
 */
#include "reserve/logger.h"

#include <fmt/format.h>

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "reserve/date_utils.h"

namespace {

int lineCnt = 0;

void write(LogLevel level, std::string_view tag, std::string_view msg, std::string_view caller) {
    log(level, QWLogger::formatAndLogMessage(tag, msg, caller, ++lineCnt));
}

// The compiler gives the whole signature.
std::string_view nameOf(const std::source_location& from) {
    // "void Shop::open(int)" is cut at the bracket to "void Shop::open", and what follows the last
    // space or colon is "open". Without either, npos + 1 wraps to 0 and the whole name stays.
    std::string_view name = from.function_name();
    name = name.substr(0, name.find('('));
    return name.substr(name.find_last_of(" :") + 1);
}

}  // namespace

void QWLogger::info(std::string_view msg, std::string_view caller) {
    write(LogLevel::information, "!{Info} ", msg, caller);
}
void QWLogger::warning(std::string_view msg, std::string_view caller) {
    write(LogLevel::warning, "!!{Warning} ", msg, caller);
}
void QWLogger::error(std::string_view msg, std::string_view caller, std::source_location from) {
    write(LogLevel::error, "!!!{Error} ", fmt::format("{}from method {}", msg, nameOf(from)), caller);
}
void QWLogger::handleException(const std::exception& error, std::string_view caller,
                               std::source_location from) {
    write(LogLevel::error, "!!!!!{Exception} ", fmt::format("{}from method {}", error.what(), nameOf(from)),
          caller);
}

std::string QWLogger::formatAndLogMessage(std::string_view msgType, std::string_view msg,
                                          std::string_view caller, int lineNum) {
    return fmt::format("{}. {} {}{}{}", lineNum, DateUtils::shortDateAndTime(toLocal(utcNow())), msgType,
                       parseCallerName(caller), msg);
}

std::string QWLogger::parseCallerName(std::string_view caller) {
    return caller.empty() ? "" : fmt::format("[ {} ] ", caller);
}

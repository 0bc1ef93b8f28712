#pragma once
// Numbered lines for the log: "12. 5/1/2024 1:45:10 PM !{Info} [ caller ] message". The number goes up even
// while the log is off.
#include <exception>
#include <source_location>
#include <string>
#include <string_view>

struct QWLogger {
    // `caller`: on whose behalf the line is written, or "".
    static void info(std::string_view msg, std::string_view caller = "");
    static void warning(std::string_view msg, std::string_view caller = "");
    // These two also name the function that called them.
    static void error(std::string_view msg, std::string_view caller = "",
                      std::source_location from = std::source_location::current());
    static void handleException(const std::exception& error, std::string_view caller = "",
                                std::source_location from = std::source_location::current());
    static std::string formatAndLogMessage(std::string_view msgType, std::string_view msg,
                                           std::string_view caller, int lineNum);
    static std::string parseCallerName(std::string_view caller);
};

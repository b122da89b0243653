#pragma once

// Log lines of the exports and the bridge, through the host's log module for this module. Without one nothing is
// logged and nothing is formatted. A line that finds no memory, or that the host's log throws at, is left out: logging
// never ends a page.

#include "host/Diagnostics.h"

#include <cstdint>
#include <cstdio>
#include <string>

class LogContext {
public:
    LogContext(const char* function, const char* file, int line = __builtin_LINE())
        : log_(sordane::moduleLog[sordane::recognitionModule]), function_(function), file_(file), line_(line) {}

    explicit operator bool() const { return log_; }
    template<class MakeText> void write(int level, int line, MakeText makeText) const {
        if (!log_) return;
        try {
            log_->line(level, file_, line, makeText());
        } catch (...) {
        }
    }
    const char* function() const { return function_; }
    int line() const { return line_; } // where it was made

private:
    sordane::Log* log_;
    const char* function_;
    const char* file_;
    int line_;
};

// The session number that stands in front of each line.
int GetSidForLog();

std::string formatted(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Entry line: the arguments are formatted by the caller's format.
template<class... Arguments> void LogEnter(const LogContext& context, const char* format, Arguments... arguments) {
    context.write(sordane::LogLevel::Information, context.line(), [&] {
        return formatted("[%i]>%s(", GetSidForLog(), context.function()) + formatted(format, arguments...) + ");";
    });
}

void LogMessage(const LogContext& context, const char* text, int line = __builtin_LINE());
// The same as an error.
void LogMessage2(const LogContext& context, const char* text, int line = __builtin_LINE());
// A step, without the name of the function.
void LogStep(const LogContext& context, const std::string& text, int line = __builtin_LINE());

// What the exception says that is being handled, as an error.
void LogException(const LogContext& context, int line = __builtin_LINE());

// Exit lines. Both return the code, so that a function can end with them.
uint32_t LogExit(const LogContext& context, uint32_t code, int line = __builtin_LINE());
uint32_t LogReturn(const LogContext& context, uint32_t code, int line = __builtin_LINE()); // of an error

#include "bridge/module/BridgeLog.h"

#include <cstdarg>
#include <exception>

using namespace sordane;

int GetSidForLog() { return 1; }

std::string formatted(const char* format, ...) {
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    std::string text(size_t(std::vsnprintf(nullptr, 0, format, arguments)), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return text;
}

namespace {

void message(const LogContext& context, int level, const char* text, int line) {
    context.write(level, line, [&] { return formatted("[%i] %s:%s", GetSidForLog(), context.function(), text); });
}

uint32_t exitLine(const LogContext& context, int level, uint32_t code, int line) {
    context.write(level, line,
                  [&] { return formatted("[%i] %s Return 0x%x", GetSidForLog(), context.function(), code); });
    return code;
}

}

void LogMessage(const LogContext& context, const char* text, int line) {
    message(context, LogLevel::Information, text, line);
}
void LogMessage2(const LogContext& context, const char* text, int line) {
    message(context, LogLevel::Error, text, line);
}

void LogException(const LogContext& context, int line) {
    try {
        throw;
    } catch (const std::exception& exception) {
        LogMessage2(context, exception.what(), line);
    } catch (...) { // says nothing
    }
}

void LogStep(const LogContext& context, const std::string& text, int line) {
    context.write(LogLevel::Information, line, [&] { return text; });
}

uint32_t LogExit(const LogContext& context, uint32_t code, int line) {
    return exitLine(context, LogLevel::Information, code, line);
}
uint32_t LogReturn(const LogContext& context, uint32_t code, int line) {
    return exitLine(context, LogLevel::Error, code, line);
}

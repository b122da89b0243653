#pragma once

// Log modules and the last error.

#include <cstdint>
#include <string_view>

namespace sordane {

namespace LogLevel {
enum { Error = 1, Information = 6 };
}

struct Log {
    virtual ~Log() = default;
    virtual void line(int level, const char* file, int line, std::string_view text) = 0;
};

inline constexpr int recognitionModule = 39;

// Entry recognitionModule is the recognition module's. Null: it logs nothing.
extern Log* moduleLog[64];

// Keeps the error and returns its code.
uint32_t setError(uint32_t code, const char* file, int line);

struct LastError {
    uint32_t code;
    const char* file;
    int line;
};
const LastError& lastError();

}

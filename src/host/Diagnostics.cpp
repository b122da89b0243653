/*
 * Holds the log table and a single error, overwritten by each setError.
 */
#include "host/Diagnostics.h"

namespace sordane {

Log* moduleLog[64];

namespace {
LastError last;
}

uint32_t setError(uint32_t code, const char* file, int line) {
    last = {code, file, line};
    return code;
}

const LastError& lastError() { return last; }

}

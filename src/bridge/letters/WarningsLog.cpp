#include "bridge/letters/WarningsLog.h"

#include "bridge/module/ByteStreams.h"
#include "host/HostSettings.h"

#include <cstdarg>
#include <cstdio>

using namespace hostara;

namespace {
std::FILE* warningsLog = nullptr;
}

void openWarningsLog() {
    closeWarningsLog();
    const std::string path = settingText("qvx_debug_logfile");
    if (!path.empty()) warningsLog = openFile(path, "w");
    if (warningsLog) std::setvbuf(warningsLog, nullptr, _IONBF, 0);
}

void closeWarningsLog() {
    if (warningsLog) std::fclose(warningsLog);
    warningsLog = nullptr;
}

void tavoWarning(const char* format, ...) {
    if (!warningsLog) return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(warningsLog, format, arguments);
    va_end(arguments);
}

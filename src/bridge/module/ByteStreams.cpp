#include "bridge/module/ByteStreams.h"

#include "bridge/module/BridgeLog.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {

CIoObj* stream(void* context) { return static_cast<CIoObj*>(context); }

// Bytes of `count` items; more than exist when the product does not fit.
size_t byteCount(size_t itemSize, size_t count) {
    size_t bytes = 0;
    return __builtin_mul_overflow(itemSize, count, &bytes) ? std::numeric_limits<size_t>::max() : bytes;
}

}

CIoObj::CIoObj()
    : callbacks_{[](void* context) { return stream(context)->GetChar(); },
                 [](void* buffer, size_t size, size_t count, void* context) {
                     return stream(context)->Read(buffer, size, count);
                 },
                 [](const void* buffer, size_t size, size_t count, void* context) {
                     return stream(context)->Write(buffer, size, count);
                 },
                 [](void* context) { return stream(context)->IsEnd(); },
                 [](void* context) { return stream(context)->IsFull(); },
                 this} {}

std::FILE* openFile(const std::string& path, const char* mode) {
    std::FILE* file = std::fopen(path.c_str(), mode);
    if (!file) LogMessage2(LogContext("openFile", "Quorvex"), ("cannot open " + path).c_str());
    return file;
}

bool CIoFileObj::Open(const std::string& path, int mode) {
    const char* text = "rb";
    switch (mode & 0x1F) {
    case FileMode::WriteText: text = "w"; break;
    case FileMode::ReadWrite: text = "r+"; break;
    case FileMode::Append: text = "a"; break;
    case FileMode::Write: text = "wb"; break;
    }
    file_.reset(openFile(path, text));
    return file_ != nullptr;
}

int CIoFileObj::GetChar() { return std::fgetc(file_.get()); }
size_t CIoFileObj::Read(void* buffer, size_t itemSize, size_t count) {
    return std::fread(buffer, itemSize, count, file_.get());
}
size_t CIoFileObj::Write(const void* buffer, size_t itemSize, size_t count) {
    return std::fwrite(buffer, itemSize, count, file_.get());
}
int CIoFileObj::IsEnd() { return std::feof(file_.get()); }

int CIoBufferObj::GetChar() { return IsEnd() ? -1 : uint8_t(bytes()[readPosition_++]); }

size_t CIoBufferObj::Read(void* buffer, size_t itemSize, size_t count) {
    if (itemSize == 0) return 0;
    const size_t taken = std::min(byteCount(itemSize, count), BytesLeft());
    if (taken) std::memcpy(buffer, bytes().data() + readPosition_, taken);
    readPosition_ += taken;
    return taken / itemSize;
}

size_t CIoBufferObj::Write(const void* buffer, size_t itemSize, size_t count) {
    if (isBorrowed_) return 0;
    own_.append(static_cast<const char*>(buffer), byteCount(itemSize, count));
    return count;
}

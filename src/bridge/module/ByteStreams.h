#pragma once

// The byte streams behind the engine's IoCallbacks: files and memory buffers.

#include "engine/IoCallbacks.h"

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CIoObj {
public:
    CIoObj();
    virtual ~CIoObj() = default;
    CIoObj(const CIoObj&) = delete;
    CIoObj& operator=(const CIoObj&) = delete;

    virtual int GetChar() = 0;                                                   // -1 at the end
    virtual size_t Read(void* buffer, size_t itemSize, size_t count) = 0;        // whole items read
    virtual size_t Write(const void* buffer, size_t itemSize, size_t count) = 0; // whole items written
    virtual int IsEnd() = 0;
    virtual int IsFull() = 0;

    IoCallbacks* callbacks() { return &callbacks_; }

private:
    IoCallbacks callbacks_;
};

namespace FileMode {
enum { Read = 1, WriteText = 2, ReadWrite = 4, Append = 8, Write = 16 };
}

// Null when the file can't be opened; the host's log then names it.
std::FILE* openFile(const std::string& path, const char* mode);

class CIoFileObj : public CIoObj {
public:
    bool Open(const std::string& path, int mode); // closes an open file first

    int GetChar() override;
    size_t Read(void* buffer, size_t itemSize, size_t count) override;
    size_t Write(const void* buffer, size_t itemSize, size_t count) override;
    int IsEnd() override;
    int IsFull() override { return 0; }

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Closer> file_;
};

// Reads bytes that belong to somebody else, or takes bytes into a buffer of its own that grows.
class CIoBufferObj : public CIoObj {
public:
    CIoBufferObj() = default;
    explicit CIoBufferObj(std::string_view borrowed) : borrowed_(borrowed), isBorrowed_(true) {}

    int GetChar() override;
    size_t Read(void* buffer, size_t itemSize, size_t count) override;
    size_t Write(const void* buffer, size_t itemSize, size_t count) override;
    int IsEnd() override { return BytesLeft() == 0; }
    int IsFull() override { return isBorrowed_; }

    size_t BytesLeft() const { return bytes().size() - readPosition_; }
    std::string_view bytes() const { return isBorrowed_ ? borrowed_ : std::string_view(own_); }

private:
    std::string_view borrowed_;
    std::string own_;
    size_t readPosition_ = 0;
    bool isBorrowed_ = false;
};

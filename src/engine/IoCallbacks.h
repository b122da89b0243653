#pragma once

// A byte stream as the engine sees it. The streams of the bridge make them.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

// Bytes that stay where they are as long as somebody holds them.
struct LastingBytes {
    std::span<const uint8_t> bytes;
    std::shared_ptr<const void> owner;
};

struct IoCallbacks {
    int (*getChar)(void* context);                                          // -1 at the end
    size_t (*read)(void* buffer, size_t size, size_t count, void* context); // gives whole items
    size_t (*write)(const void* buffer, size_t size, size_t count, void* context);
    int (*isEnd)(void* context), (*isFull)(void* context);
    void* context;
    // All that is left to read, where a stream has it in memory anyway; without an owner where it has not. May be null.
    LastingBytes (*rest)(void* context) = nullptr;
};

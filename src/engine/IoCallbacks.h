#pragma once

// A byte stream as the engine sees it. The streams of the bridge make them.

#include <cstddef>

struct IoCallbacks {
    int (*getChar)(void* context);                                          // -1 at the end
    size_t (*read)(void* buffer, size_t size, size_t count, void* context); // gives whole items
    size_t (*write)(const void* buffer, size_t size, size_t count, void* context);
    int (*isEnd)(void* context), (*isFull)(void* context);
    void* context;
};

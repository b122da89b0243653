#pragma once

// Memory for data that stays: large regions, carved first-fit, that all go back at once.

#include <cstddef>

class ArenaHeap {
public:
    void* take(size_t bytes); // null without memory
    void give(void*);
    void releaseAll();
    size_t heldBytes() const { return held; }

private:
    // Free memory in runs of units, each with such a header; the runs form a ring in the order of their addresses.
    struct alignas(16) Run {
        Run* next;
        size_t units;
    };
    struct alignas(16) Arena {
        Arena* next;
    };

    bool addArena(size_t bytes);
    void insert(Run*);

    Run closing{&closing, 0};
    Run* searchFrom = &closing;
    Arena* arenas = nullptr;
    size_t held = 0;
};

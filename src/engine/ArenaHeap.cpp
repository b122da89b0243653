#include "engine/ArenaHeap.h"

#include <algorithm>
#include <new>

namespace {
constexpr size_t smallestArenaBytes = 118784;
}

void* ArenaHeap::take(size_t bytes) {
    const size_t units = (bytes + sizeof(Run) - 1) / sizeof(Run) + 1;
    for (;;) {
        Run* before = searchFrom;
        do {
            Run* run = before->next;
            if (run->units >= units) {
                searchFrom = before;
                if (run->units == units) {
                    before->next = run->next;
                } else {
                    run->units -= units;
                    run += run->units;
                    run->units = units;
                }
                return run + 1;
            }
            before = run;
        } while (before != searchFrom);
        if (!addArena(std::max(units * sizeof(Run), smallestArenaBytes))) return nullptr;
    }
}

void ArenaHeap::give(void* block) { insert(static_cast<Run*>(block) - 1); }

bool ArenaHeap::addArena(size_t bytes) {
    const size_t units = (bytes + sizeof(Run) - 1) / sizeof(Run);
    const size_t size = sizeof(Arena) + units * sizeof(Run);
    void* memory = ::operator new(size, std::nothrow);
    if (!memory) return false;
    arenas = new (memory) Arena{arenas};
    held += size;
    insert(new (arenas + 1) Run{nullptr, units});
    return true;
}

void ArenaHeap::releaseAll() {
    while (arenas) {
        Arena* next = arenas->next;
        ::operator delete(arenas);
        arenas = next;
    }
    closing = {&closing, 0};
    searchFrom = &closing;
    held = 0;
}

void ArenaHeap::insert(Run* run) {
    // The ring closes at its highest address; "closing" stands anywhere and has no size, so it never joins.
    Run* before = searchFrom;
    while (!(before < run && run < before->next)) {
        const bool lastBeforeWrap = before >= before->next;
        if (lastBeforeWrap && (run > before || run < before->next)) break;
        before = before->next;
    }
    Run* after = before->next;
    if (run + run->units == after && after != &closing) {
        run->units += after->units;
        run->next = after->next;
    } else {
        run->next = after;
    }
    if (before + before->units == run && before != &closing) {
        before->units += run->units;
        before->next = run->next;
    } else {
        before->next = run;
    }
    searchFrom = before;
}

#pragma once

// Cells that hold one run of ink each, and the pool that they come from.

#include <type_traits>

// One run of ink.
struct SpanCell {
    SpanCell *prev, *next;
    int row, first, last;
};

struct SpanPool {
    SpanCell* take();
    void give(SpanCell*);
    void giveChain(SpanCell* first, SpanCell* last);
    int freeCells();
};

SpanPool& spanPool();

static_assert(std::is_trivially_copyable_v<SpanCell>);

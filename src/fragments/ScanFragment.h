#pragma once

// A connected piece of ink as the line code sees it. Its word owns it.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <type_traits>

struct SpanCell;

namespace FragFlag {
enum {
    Cut = 0x1,
    Stray = 0x2,
    TallInitial = 0x4,
    Unfinished = 0x8, // may go on beyond its region
    FourConnected = 0x10,
    CellParity = 0x20,
    TextSized = 0x40,
    FreedFromStroke = 0x80,
    InLeader = 0x100,
    CutAtRow = 0x10000
};
}

// Cells run from the top row down, with no row missing. An endCode below 0 makes it an end mark.
struct ScanFragment {
    Box box;
    ScanFragment* next;
    SpanCell *firstCell, *lastCell;
    int ink, region, loops;
    uint32_t flags;
    int endCode;
};

static_assert(std::is_trivially_copyable_v<ScanFragment>);

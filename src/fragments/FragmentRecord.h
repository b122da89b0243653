#pragma once

// A connected piece of ink, shared by the containers that list it.

#include "imaging/rects/Box.h"
#include "imaging/runs/RunList.h"

#include <memory>

struct SpanAllocator;

// Where ink is looked for: beneath a mask, or else in a window of the image.
struct FragmentSource {
    SpanAllocator* allocator;
    Box window;
    std::shared_ptr<const RunList> mask;
    int columnShift, rowShift, columnOffset, rowOffset;
    bool eightConnected, inverted;
};

// Without runs it counts as no ink.
struct FragmentRecord {
    Box box;
    int rowOffset; // deskewed row - row
    int ink, runCount;
    int holes = -1; // not counted yet
    RunList runs;
    int sizeClass, mark, clusterRight;
    bool cellParity;
    bool eightConnected; // how it was found, and is taken apart
};

namespace OCR {
using SmartFragmentPointer = std::shared_ptr<FragmentRecord>;
}

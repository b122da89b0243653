#pragma once

// A connected piece of ink, shared by the containers that list it.

#include "imaging/Box.h"
#include "imaging/RunList.h"

#include <memory>

struct SpanAllocator;

struct FragmentSource {
    FragmentSource* parent;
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
    FragmentSource* source;
    RunList runs;
    int sizeClass, mark, clusterRight;
    bool cellParity;
};

namespace OCR {
using SmartFragmentPointer = std::shared_ptr<FragmentRecord>;
}

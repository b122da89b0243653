#pragma once

// The connected components of an image, or of the part of it that lies in a region, kept with their measures.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/Box.h"
#include "imaging/runs/RunList.h"

#include <cstdint>
#include <deque>
#include <functional>

struct CcrComponent {
    int id; // 0, 1, 2, ... in the order of their ends
    int left, top, width, height;
    int64_t pixels;
    int runCount;
    int seedColumn, seedRow; // its leftmost pixel in the top row
    RunList runs;            // of an object with runs
};

struct CcrObject {
    std::deque<CcrComponent> components; // stay where they are
};

// True keeps the component. It may also just measure it.
using ComponentFilter = std::function<bool(const FoundComponent&)>;

struct CcrOptions {
    int connectivity = Connectivity::Four;
    bool keepsRuns = false; // without them, the filter sees no runs either
    ComponentFilter filter = {};
    int minWidth = 1, minHeight = 1;
    bool ofGaps = false; // components of blank pixels
};

// (Region column + columnOffset) * 2^columnShift is an image column, rows alike.
struct RegionPlacement {
    int columnShift = 0, rowShift = 0, columnOffset = 0, rowOffset = 0;
};

CcrObject Ccr_CreateFromBitmap(const Bitmap&, const CcrOptions&);
CcrObject Ccr_CreateFromPart(const Bitmap&, const Box& part, const CcrOptions&); // in the bitmap's coordinates

// Only pixels inside the region count. With runs, this is for lines: components that have more than 16 runs to a row of
// the image are noise, whose runs would take much memory, and left out. Asks the library state from time to time
// whether to stop; the object then keeps what was found.
CcrObject Ccr_CreateWithContext(const Bitmap&, const RunList& region, const RegionPlacement&, const CcrOptions&);
CcrObject Ccr_CreateForBitmap(const Bitmap&, const Bitmap& mask, const RegionPlacement&, const CcrOptions&);

namespace PaintAt {
enum { OwnPlace = 0, Corner = 1 }; // Corner: the component's box starts at the image's first pixel
}

// Paints a component that was kept with runs; -1 without them.
int Ccr_PaintComponent(const CcrComponent&, Bitmap&, int place);

#pragma once

// Connected components of ink, in one pass from the top row to the bottom row.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/runs/RunExtraction.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>

// One run of ink of a component.
struct IpRun {
    IpRun* next;
    int first, last, row;
};

struct FoundComponent {
    int left, top, width, height;
    int64_t pixels;
    int runCount;
    int seedColumn, seedRow; // its leftmost pixel in the top row
    // Its runs from the bottom row up, in a row from right to left. They last as long as the report.
    // Null when only boxes are asked for.
    const IpRun* runs;
};

// Around a component, or whatever else has a place and a size
template<class Piece> Box boxOf(const Piece& piece) {
    return {.left = piece.left,
            .top = piece.top,
            .right = piece.left + piece.width - 1,
            .bottom = piece.top + piece.height - 1};
}

// Appends the runs of the next row to the empty list that it gets. 0, or a code that stops the extraction.
using RunSupply = std::function<int(RowRuns&)>;

// Gets every component once its last row is past, those that end in the same row from left to right (by their
// rightmost run there). 0, or a code that stops the extraction.
using ComponentReport = std::function<int(const FoundComponent&)>;

namespace Connectivity {
enum { Four = 0, Eight = 1 }; // Eight: diagonal neighbours belong together
}

// The extractors return an IpResult: StoppedByCallback when a call-back ended the work (its code is then in the code
// argument), BadArgument for another connectivity.

// Working memory that one extraction after the other can use. Calls may nest: a report may start an extraction
// with the same context.
struct IpCcContext {
    struct Storage;
    std::unique_ptr<Storage> storage;
    IpCcContext();
    ~IpCcContext();
};

// Which pixels hang together, and which components are reported.
struct ComponentChoice {
    int connectivity;
    int minWidth = 1, minHeight = 1;
    int mostRuns = std::numeric_limits<int>::max();
};

// Components of the rows that the supply gives.
int Ip_CcRuns2(IpCcContext&, int firstRow, int rows, const ComponentChoice&, const RunSupply&, int& supplyCode,
               const ComponentReport&, int& reportCode);
int Ip_BoundBoxes2(IpCcContext&, int firstRow, int rows, const ComponentChoice&, const RunSupply&, int& supplyCode,
                   const ComponentReport&, int& reportCode);

// Components of a part of an image, in the image's coordinates. What lies beyond the image is blank.
int Ip_CcRuns1(const ImagePart&, const ComponentChoice&, const ComponentReport&, int& reportCode);
int Ip_BoundBoxes1(const ImagePart&, const ComponentChoice&, const ComponentReport&, int& reportCode);

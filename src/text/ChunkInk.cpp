#include "text/SegmentChunk.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkRuns.h"

#include <algorithm>
#include <cstdint>
#include <vector>

int Sc_InkCentroidX(SChunk* chunk) {
    const Box& box = chunk->box;
    int64_t ink = 0, offsets = 0;
    forEachInkRun(*chunk, [&](int, int first, int last) {
        ink += last - first + 1;
        offsets += int64_t(first + last - 2 * box.left) * (last - first + 1); // twice the sum of the offsets
    });
    chunk->ink = int(ink);
    if (ink == 0) return 0;
    const int centroid = int((ink + offsets) * 5 / ink);
    return chunk->combs && chunk->combs->next ? -centroid : centroid;
}

namespace {

struct RunLengths {
    std::vector<int> counts; // by length
    int total = 0;
    void add(int length) {
        ++counts[length];
        ++total;
    }
};

// The length that about half of the runs do not reach.
int usualLength(const RunLengths& lengths) {
    int target = (lengths.total + 1) / 2;
    if (target == lengths.total) --target;
    int length = 0, shorterRuns = 0;
    while (shorterRuns + lengths.counts[length] <= target) shorterRuns += lengths.counts[length++];

    const int reached = shorterRuns + lengths.counts[length];
    const bool isNearerBelow = reached - target > target - shorterRuns && shorterRuns > target - target / 4;
    return isNearerBelow ? std::max(length - 1, 0) : length;
}

}

void Sc_EstimateStrokeWidth(SChunk* chunk) {
    const Box& box = chunk->box;
    const int width = Box_Width(box), height = Box_Height(box), smaller = std::min(width, height);
    const int top = box.top + height / 8, bottom = box.bottom - height / 8;
    const int longestStroke = smaller / 16 + smaller / 2;

    RunLengths all{std::vector<int>(width + 1)}, strokes = all;
    forEachInkRun(*chunk, [&](int row, int first, int last) {
        const int length = last - first + 1;
        if (row < top || row > bottom) return;
        all.add(length);
        if (length <= longestStroke) strokes.add(length);
    });
    const bool hasStrokes = strokes.total > std::max(all.total / 16, 1);
    chunk->strokeWidth = std::min(usualLength(hasStrokes ? strokes : all), smaller);
}

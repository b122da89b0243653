/*
 * Counts runs by length within a part of an image, along the rows or down the columns. Both
 * directions check the options first, select runs by colour and by whether they are cut, and pass
 * the lengths to addLength. They add to the caller's histogram without clearing it, so several
 * parts can be gathered in one.
 */
#include "imaging/runs/RunHistograms.h"

#include "imaging/runs/RunExtraction.h"
#include "imaging/runs/VerticalRuns.h"

#include <vector>

namespace {

bool isValid(const RunHistogramOptions& options) {
    if (options.colour < RunColour::Blank || options.colour > RunColour::Both || options.step < 1) return false;
    return !(options.colour == RunColour::Both && options.countsCutRuns);
}

void addLength(std::span<uint32_t> histogram, int length, const RunHistogramOptions& options) {
    const uint32_t amount = options.countsPixels ? length : 1;
    // A histogram of 10 entries takes lengths up to 9; a run of 12 goes to entry 9 or is left out.
    // The test for an empty histogram must come before back().
    if (size_t(length) < histogram.size())
        histogram[length] += amount;
    else if (options.gathersLongRuns && !histogram.empty())
        histogram.back() += amount;
}

bool isWanted(bool isInk, const RunHistogramOptions& options) {
    return options.colour == RunColour::Both || options.colour == (isInk ? RunColour::Ink : RunColour::Blank);
}

// The columns of the box, in every step-th byte column.
std::vector<uint64_t> sampledColumns(const ImageRows& image, const Box& box, int step) {
    // Column 0 is the highest bit of the first word, so column 70 is bit 57 of the second. Byte
    // columns are counted from the one that holds the left edge: from column 10 with step 2,
    // columns 10 to 15 are taken, then 24 to 31.
    std::vector<uint64_t> mask(wordsForPixels(image.width));
    for (int column = box.left; column <= box.right; column++)
        if ((column / 8 - box.left / 8) % step == 0)
            mask[column / pixelsPerWord] |= uint64_t(1) << 63 >> column % pixelsPerWord;
    return mask;
}

}

int Ip_RunHistogram(const ImagePart& part, std::span<uint32_t> histogram, const RunHistogramOptions& options) {
    if (!isValid(options)) return IpResult::BadArgument;
    const auto& [image, box] = part;
    RowRuns runs;
    for (int y = box.top; y <= box.bottom; y += options.step) {
        const uint8_t* row = image.first + y * image.bytesPerRow;
        runs.clear();
        if (isWanted(true, options)) Ip_AllRuns2(row, box.left, box.right, 0, runs);
        if (isWanted(false, options)) appendBlankRuns(row, box.left, box.right, 0, runs);
        // A run that touches an edge of the box may go on outside, so it counts as cut even if it
        // happens to end there.
        for (const ColumnSpan& run : runs)
            if (options.countsCutRuns || (run.first > box.left && run.last < box.right))
                addLength(histogram, run.last - run.first + 1, options);
    }
    return IpResult::Done;
}

int Ip_RunHistogram2(const ImagePart& part, std::span<uint32_t> histogram, const RunHistogramOptions& options) {
    if (!isValid(options)) return IpResult::BadArgument;
    const auto& [image, box] = part;
    const auto columns = sampledColumns(image, box, options.step);
    forEachVerticalRun(image, columns, box.top, box.bottom, [&](const VerticalRun& run) {
        // The first and last row of the box play the part that its left and right edges play for
        // horizontal runs.
        const bool isWhole = run.firstRow > box.top && run.lastRow < box.bottom;
        if (isWanted(run.isInk, options) && (options.countsCutRuns || isWhole))
            addLength(histogram, run.lastRow - run.firstRow + 1, options);
    });
    return IpResult::Done;
}

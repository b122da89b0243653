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
    if (size_t(length) < histogram.size())
        histogram[length] += amount;
    else if (options.gathersLongRuns && !histogram.empty())
        histogram.back() += amount;
}

bool isWanted(bool isInk, const RunHistogramOptions& options) {
    return options.colour == RunColour::Both || options.colour == (isInk ? RunColour::Ink : RunColour::Blank);
}

// The columns from x on, in every step-th byte column.
std::vector<uint64_t> sampledColumns(const ImageRows& image, int x, int width, int step) {
    std::vector<uint64_t> mask(wordsForPixels(image.width));
    for (int column = x; column < x + width; column++)
        if ((column / 8 - x / 8) % step == 0)
            mask[column / pixelsPerWord] |= uint64_t(1) << 63 >> column % pixelsPerWord;
    return mask;
}

}

int Ip_RunHistogram(IpState&, const ImageRows& image, int x, int y, int width, int height,
                    std::span<uint32_t> histogram, const RunHistogramOptions& options) {
    if (!isValid(options)) return IpResult::BadArgument;
    RowRuns runs;
    for (int rowNumber = y; rowNumber < y + height; rowNumber += options.step) {
        const uint8_t* row = image.first + rowNumber * image.bytesPerRow;
        runs.clear();
        if (isWanted(true, options)) appendInkRuns(row, x, x + width - 1, 0, runs);
        if (isWanted(false, options)) appendBlankRuns(row, x, x + width - 1, 0, runs);
        for (const ColumnSpan& run : runs)
            if (options.countsCutRuns || (run.first > x && run.last < x + width - 1))
                addLength(histogram, run.last - run.first + 1, options);
    }
    return IpResult::Done;
}

int Ip_RunHistogram2(IpState&, const ImageRows& image, int x, int y, int width, int height,
                     std::span<uint32_t> histogram, const RunHistogramOptions& options) {
    if (!isValid(options)) return IpResult::BadArgument;
    const auto columns = sampledColumns(image, x, width, options.step);
    forEachVerticalRun(image, columns, y, y + height - 1, [&](const VerticalRun& run) {
        const bool isWhole = run.firstRow > y && run.lastRow < y + height - 1;
        if (isWanted(run.isInk, options) && (options.countsCutRuns || isWhole))
            addLength(histogram, run.lastRow - run.firstRow + 1, options);
    });
    return IpResult::Done;
}

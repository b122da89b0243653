/*
 * Keeps those components of a bitmap that have long enough ink runs in a mask of twice the
 * resolution. The component search hands each find to a callback, which sums the mask's runs under
 * it and, if they pass, paints the component into the result.
 */
#include "imaging/runs/RunWidthSelection.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/runs/RunPainting.h"

#include <algorithm>

namespace {

// Sums over the mask's runs under a component.
struct RunSums {
    int64_t lengths = 0, squares = 0;

    void add(int length) {
        lengths += length;
        squares += int64_t(length) * length;
    }
};

RunSums sumsUnder(const IpRun* runs, const Bitmap& mask, int longestRun) {
    RunSums sums;
    RowRuns maskRuns;
    for (const IpRun* run = runs; run; run = run->next)
        for (int y = run->row * 2; y < std::min(run->row * 2 + 2, mask.height); y++) {
            maskRuns.clear();
            Ip_AllRuns2(mask.row(y), run->first * 2, std::min(run->last * 2 + 1, mask.width - 1), 0, maskRuns);
            for (const ColumnSpan& found : maskRuns) sums.add(std::min(found.last - found.first + 1, longestRun));
        }
    return sums;
}

}

Bitmap Bm_SelectComponentsByRunWidth(const Bitmap& source, const Bitmap& mask, const RunWidthSelection& selection) {
    Bitmap selected = Bm_Clone(source, false);
    if (!selected) return selected;
    const auto select = [&](const FoundComponent& found) {
        if (found.width > selection.maxWidth) return 0;
        const RunSums sums = sumsUnder(found.runs, mask, selection.longestRun);
        // Runs of 2 and 6 give lengths 8 and squares 40, a mean of 5, which just passes a
        // smallestMean of 500. Components without mask ink fail.
        if (sums.lengths > 0 && sums.squares * 100 >= selection.smallestMean * sums.lengths)
            Bm_PaintRunChain(found.runs, selected, 0, 0, 0, 0);
        return 0;
    };
    int code;
    Ip_CcRuns1(imageRows(source), {selection.connectivity, 0, selection.minHeight}, select, code);
    return selected;
}

/*
 * Turns histograms of slopes and of end widths into verdicts on slant and serifs. Both weigh the
 * sum of one range of bins against another and leave a gap between the ranges that counts for
 * neither. The slant verdict comes first, as it decides which end widths are compared and how wide
 * they may be.
 */
#include "lines/fonts/StyleCounts.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int firstSlopeBin = 32, lastSlopeBin = 73;

// Of the bins from first up to, not with, end.
int sumOf(const Counts& counts, int first, int end) {
    return first < end ? std::accumulate(counts.begin() + first, counts.begin() + end, 0) : 0;
}

int pixels(int width) { return std::clamp((width + 512) >> 10, 0, int(Counts{}.size()) - 1); }

// From which width on an end is a serif.
int serifWidth(int strokeWidth) {
    constexpr int wideStroke = 6144;
    if (strokeWidth >= wideStroke) return pixels(13 * strokeWidth / 10);
    // The factor falls by 25 percent for each pixel, to 130 just below wideStroke: 3072 gives 205
    // percent, 6297, so 6 pixels.
    return pixels((205 - 25 * ((strokeWidth - 2560) >> 10)) * strokeWidth / 100);
}

} // namespace

void addSlope(Counts& counts, int slope, int weight) {
    // A bin spans 16 slopes, with upright in the middle of bin 64: slopes -8 to 7 fall there.
    // Slopes outside the kept bins are dropped.
    const int bin = (slope + 1032) >> 4;
    if (bin >= firstSlopeBin && bin <= lastSlopeBin) counts[size_t(bin)] += weight;
}

Verdict Font_SlantFromHistogram(const Counts& slopes) {
    const int slanted = sumOf(slopes, firstSlopeBin, 55), upright = sumOf(slopes, 61, lastSlopeBin + 1);
    if (slanted < 2 && !upright) return Verdict::Undecided; // a single letter of worn print may lean
    return upright <= slanted ? Verdict::Yes : Verdict::No;
}

Verdict Font_ClassFromHistograms(const EndWidths& ends, int strokeWidth, Verdict isSlanted) {
    if (strokeWidth < 1) return Verdict::Undecided;
    const bool slanted = isSlanted == Verdict::Yes;
    // For an upright stroke of 3072 this gives 2, 12 and 4: widths 2 and 3 are plain, 6 to 11 are
    // serifs.
    const int narrowest = pixels(3 * strokeWidth / 4), widest = pixels((slanted ? 6 : 4) * strokeWidth),
              plain = std::min(pixels(11 * strokeWidth / 10) + 1, int(Counts{}.size()) - 1);
    Counts counts{};
    for (size_t width = size_t(narrowest); width < size_t(widest); ++width)
        counts[width] =
            slanted ? ends.upperWithBranch[width] + ends.lowerWithBranch[width] : ends.upper[width] + ends.lower[width];
    if (isSlanted != Verdict::No)
        for (size_t width = size_t(narrowest); width < size_t(plain); ++width) counts[width] -= ends.lowerCurled[width];

    const int plainEnds = sumOf(counts, narrowest, plain), serifs = sumOf(counts, serifWidth(strokeWidth), widest);
    if (plainEnds == serifs) return Verdict::Undecided;
    return serifs > plainEnds ? Verdict::Yes : Verdict::No;
}

#include "pipeline/text/PrintSpacing.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <numeric>

namespace {

std::vector<int> runCounts(int (*countRuns)(const Bitmap&, std::span<uint32_t>, const RunHistogramOptions&),
                           const Bitmap& image, int longest) {
    std::vector<uint32_t> counts(longest + 1);
    countRuns(image, counts, {});
    return {counts.begin(), counts.end()};
}

// The last of equal ones
int placeOfLargest(const std::vector<int>& values, int first) {
    return int(values.rend() - std::max_element(values.rbegin(), values.rend() - first)) - 1;
}

int Pg_PeakRunH(const Bitmap& image) {
    // Wider white than letters are high parts words, of which small pages have too few to tell a peak from chance.
    const int letterHeight = Eng_Page().letterHeight >> Pg_ScaleLevelX(1);
    const int longest = letterHeight ? std::clamp(letterHeight + 3, 5, 15) : 15;
    std::vector<int> counts = runCounts(Bm_RunHistogram, image, longest), sums(longest + 1);
    counts[1] = counts[3]; // single pixels and the longest runs are as frequent as chance has it
    counts[longest] = counts[longest - 2];
    for (int i = 2; i < longest - 1; i++) sums[i] = counts[i - 1] + counts[i] + counts[i + 1];
    return placeOfLargest(sums, 2);
}

int Pg_PeakRunV(const Bitmap& image) {
    constexpr int longest = 18;
    std::vector<int> counts = runCounts(Bm_RunHistogram2, image, longest);
    const std::vector<int> found = counts;
    counts[2] += counts[1] / 10;
    counts[1] = counts[3];
    counts[longest] = counts[longest - 2];
    std::vector<int> peaks = Bm_LocalPeakHeights(std::span(counts).subspan(1));
    peaks.insert(peaks.begin(), 0);
    // White up to this length lies within letters, as in an e, and parts no lines.
    const int withinLetters = std::clamp((Eng_Page().yDpi >> Pg_ScaleLevelY(1)) / 25, 1, 3);
    peaks[withinLetters + 1] = 2 * peaks[withinLetters + 1] / 3;
    std::fill_n(peaks.begin(), withinLetters + 1, 0);
    peaks[longest] = 0;
    const int peak = placeOfLargest(peaks, 2);
    // On a coarse image the white between the lines of small print is a pixel high: the peak lies between paragraphs.
    return withinLetters == 1 && found[1] > 3 * found[peak] ? 2 : peak;
}

// In hundredths of a pixel, as small print has strokes of four or five. Those of one length are taken to lie evenly
// between half a pixel less and half a pixel more.
int Pg_RunPercentileV(const Bitmap& image) {
    constexpr int longest = 15;
    const std::vector<int> counts = runCounts(Bm_RunHistogram2, image, longest);
    const int64_t wanted = std::accumulate(counts.begin() + 1, counts.end(), int64_t(0)) * 92 / 100;
    if (!wanted) return 100;
    int length = 1;
    int64_t shorter = 0;
    while (shorter + counts[length] < wanted) shorter += counts[length++];
    return int(100 * length - 50 + 100 * (wanted - shorter) / counts[length]);
}

} // namespace

PrintSpacing measuredSpacing(const Bitmap& white, const Bitmap& large) {
    return {Pg_PeakRunH(white), Pg_PeakRunV(white), Pg_RunPercentileV(large)};
}

std::vector<int> Bm_LocalPeakHeights(std::span<const int> values) {
    const auto lowestFrom = [&](int i, int step) {
        int lowest = values[i];
        for (int next = i + step; next >= 0 && next < int(values.size()); i = next, next += step) {
            if (8 * int64_t(values[next]) > 10 * int64_t(values[i])) break;
            lowest = std::min(lowest, values[next]);
        }
        return lowest;
    };
    std::vector<int> heights;
    for (int i = 0; i < int(values.size()); i++)
        heights.push_back(values[i] - std::min(lowestFrom(i, -1), lowestFrom(i, 1)));
    return heights;
}

/*
 * Recounts and reads histograms of small numbers. The readers go no higher than top and trust
 * total, so bins that were filled directly need Frag_HistRecount first.
 */
#include "fragments/FragmentHistogram.h"

#include <algorithm>
#include <numeric>

void Frag_HistRecount(FragHistogram& histogram) {
    const auto& bins = histogram.bins;
    histogram.total = std::accumulate(bins.begin(), bins.end(), int64_t(0));
    const auto highest = std::find_if(bins.rbegin(), bins.rend(), [](int64_t count) { return count != 0; });
    // For bins 3, 0, 2, 0 the distance to rend is 3, which makes top 2. With all bins zero it is
    // 0.
    histogram.top = highest == bins.rend() ? 0 : int(bins.rend() - highest) - 1;
}

int64_t Frag_HistRangeSum(const FragHistogram& histogram, int first, int last) {
    last = std::min(last, histogram.top);
    if (first > last) return 0;
    return std::accumulate(histogram.bins.begin() + first, histogram.bins.begin() + last + 1, int64_t(0));
}

int64_t Frag_HistRangeMoment(const FragHistogram& histogram, int first, int last) {
    int64_t moment = 0;
    for (int bin = first; bin <= std::min(last, histogram.top); ++bin) moment += histogram.bins[size_t(bin)] * bin;
    return moment;
}

int Frag_HistPercentileIndex(const FragHistogram& histogram, int p) {
    int64_t sum = histogram.bins[0];
    int index = 0;
    while (index < histogram.top && 100 * sum < p * histogram.total) sum += histogram.bins[++index];
    return index;
}

// Mostly one more than Frag_HistPercentileIndex: bins 0, 0, 4, 0, 1 at 50 percent give 3 here and
// 2 there. For bins 0, 0, 4 the stop at top makes both 2.
int Frag_HistPercentileCount(const FragHistogram& histogram, int p) {
    int64_t sum = 0;
    int count = 0;
    while (count < histogram.top && 100 * sum < p * histogram.total) sum += histogram.bins[count++];
    return count;
}

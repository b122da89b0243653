#pragma once

// Counts of small whole numbers, and the percentiles read off them. Percentiles are in percent of all counts.

#include <algorithm>
#include <cstdint>
#include <vector>

struct FragHistogram {
    std::vector<int64_t> bins;
    int64_t total = 0;
    int top = 0; // highest bin in use

    explicit FragHistogram(int binCount) : bins(binCount > 1 ? binCount : 1) {}
    // Values beyond either end fall into the first or the last bin.
    int clampedBin(int value) const { return std::clamp(value, 0, int(bins.size()) - 1); }
    void add(int value, int64_t times = 1) {
        const int bin = clampedBin(value);
        bins[bin] += times;
        total += times;
        if (times > 0) top = std::max(top, bin);
    }
};

// Sets total and top after the bins were filled directly.
void Frag_HistRecount(FragHistogram&);
int64_t Frag_HistRangeSum(const FragHistogram&, int first, int last); // inclusive
// The sum of all counted values of the range: over its count, their mean.
int64_t Frag_HistRangeMoment(const FragHistogram&, int first, int last);

// The smallest value that at least p percent of the counts do not exceed.
int Frag_HistPercentileIndex(const FragHistogram&, int p);

// How many of the lowest bins it takes to hold p percent of the counts; the top bin is never among them.
int Frag_HistPercentileCount(const FragHistogram&, int p);

#pragma once

// How much ink each row holds. Lines of text are its peaks.

#include "fragments/FragmentContainers.h"
#include "imaging/rects/RowRange.h"

#include <span>
#include <vector>

using RowProfile = std::vector<int>;

// Places in a profile: from the first row of a peak to the blank row or the valley after it.
struct ProfileSegment {
    int startRow, endRow, peakValue, startValue, endValue; // values of the valleys before and after it
};

// A peak ends below half its height, and the next one begins at twice the valley.
std::vector<ProfileSegment> Prof_Segment(std::span<const int> profile);

struct SegmentStats {
    int64_t peaks = 0, valleys = 0; // sums
};
SegmentStats Prof_SegmentStats(const std::vector<ProfileSegment>&);

// The ink of some fragments in deskewed rows.
struct RowInk {
    explicit RowInk(const OCR::FragmentVector&);
    int median() const;

    struct Minimum {
        int value, row;
    };
    Minimum minimumBetween(int row, int otherRow) const; // the first one; beyond the profile its end counts

    RowRange rows;
    RowProfile profile;
};

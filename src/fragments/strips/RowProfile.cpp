/*
 * Splits a profile into its peaks and counts the ink of fragments row by row. A segment starts at
 * the first ink or just after a valley, and keeps the values on both sides of its peak for the
 * stats to sum. RowInk fills its profile once, and its median and its search for a thin row both
 * read that.
 */
#include "fragments/strips/RowProfile.h"

#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/WorkingGroupRecord.h"
#include "imaging/Median.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>

std::vector<ProfileSegment> Prof_Segment(std::span<const int> profile) {
    // For 0 4 10 4 3 7 8 0, row 3 falls below half of 10, row 4 is the valley and row 5 exceeds
    // twice its 3, so the segments are rows 1 to 4 and 5 to 7.
    enum { Gap, Rise, Fall } state = Gap;
    std::vector<ProfileSegment> segments;
    ProfileSegment segment{};
    int valley = 0, valleyRow = 0;
    const auto close = [&](int row, int value) {
        segment.endRow = row;
        segment.endValue = value;
        segments.push_back(segment);
    };
    for (int row = 0; row < int(profile.size()); ++row) {
        const int value = profile[size_t(row)];
        if (state == Gap) {
            if (value == 0) continue;
            segment = {row, 0, value, 0, 0};
            state = Rise;
        } else if (state == Rise) {
            segment.peakValue = std::max(segment.peakValue, value);
            if (2 * value >= segment.peakValue) continue;
            state = Fall;
            valley = value;
            valleyRow = row;
        }
        // A row that has just left Rise is tested here too, so a peak that drops straight to 0
        // closes in that same row.
        if (state != Fall) continue;
        if (value < valley) {
            valley = value;
            valleyRow = row;
        }
        if (value == 0) {
            close(row, 0);
            state = Gap;
        } else if (value > 2 * valley) {
            close(valleyRow, valley);
            segment = {valleyRow + 1, 0, value, valley, 0};
            state = Rise;
        }
    }
    // Ink in the last row leaves a segment open; it ends one row past the profile.
    if (state != Gap) close(int(profile.size()), 0);
    return segments;
}

SegmentStats Prof_SegmentStats(const std::vector<ProfileSegment>& segments) {
    SegmentStats stats;
    for (const ProfileSegment& segment : segments) {
        stats.peaks += segment.peakValue;
        // A valley between two peaks counts half for each of them.
        stats.valleys += (segment.startValue + segment.endValue) / 2;
    }
    return stats;
}

RowInk::RowInk(const OCR::FragmentVector& fragments)
    : rows(deskewedRows(fragments)), profile(size_t(std::max(rows.bottom - rows.top + 1, 1))) {
    for (const auto& fragment : fragments)
        for (int row = fragment->box.top; row <= fragment->box.bottom; ++row)
            for (const ColumnSpan& run : runsOfRow(fragment->runs, row))
                profile[size_t(row + fragment->rowOffset - rows.top)] += run.last - run.first + 1;
}

int RowInk::median() const { return medianOf(profile); }

RowInk::Minimum RowInk::minimumBetween(int row, int otherRow) const {
    const auto place = [&](int of) { return std::clamp(of - rows.top, 0, int(profile.size()) - 1); };
    const auto first = profile.begin() + place(std::min(row, otherRow));
    const auto lowest = std::min_element(first, profile.begin() + place(std::max(row, otherRow)) + 1);
    return {*lowest, int(lowest - profile.begin()) + rows.top};
}

/*
 * Measures the fragments of a zone, cuts it into strips and makes the first line pieces in them.
 * The constructor derives typical letter sizes, and from these the strip width and the columns to
 * cut at. BuildStripProfiles then sums the ink by row for each strip, and SeedGroups turns each
 * peak of a profile into a line one strip long. MeasureAlignment compares the same profiles with
 * their sum. The remaining methods keep the strips' sorted lists in step with the paths of the
 * lines, which must be set before a line is inserted.
 */
#include "fragments/strips/StripZone.h"

#include "fragments/FragmentHistogram.h"
#include "fragments/bands/DeskewedRows.h"

#include <algorithm>

namespace {

// How many strokes stand on each column of the zone, smoothed over the width of a letter.
std::vector<int> columnWeights(const StripZone& zone) {
    const int width = zone.right - zone.left + 1;
    // An odd width, so that the window has a middle column: at 300 dpi and a median width of 20 it
    // is min(75, 41) = 41, with 20 columns on either side.
    int kernel = std::min(2 * (zone.xDpi / 8) + 1, 2 * zone.medianWidth + 1);
    if (kernel < 4) kernel = 3;
    const int half = kernel / 2;

    // The entries are shifted by half a window, so the window that starts at index x is centred on
    // column x and needs no checks at the edges.
    std::vector<int> strokes(size_t(width + kernel + 1)); // first as changes from one column to the next
    for (const auto& fragment : zone.fragments) {
        const int height = std::max(Box_Height(fragment->box), 1);
        // Runs per row, rounded and at most 4: 30 runs in 20 rows count as 2.
        const int value = std::min(4, (height / 2 + fragment->runCount) / height);
        strokes[size_t(half + std::max(fragment->box.left - zone.left, 0))] += value;
        strokes[size_t(half + std::min(fragment->box.right - zone.left, width) + 1)] -= value;
    }
    for (size_t i = 1; i < strokes.size(); ++i) strokes[i] += strokes[i - 1];

    std::vector<float> weights(size_t(2 * half + 1), 1);
    for (int k = 1; k <= half; ++k) {
        // The weight falls from 1 in the middle to 0 at the edge; halfway it is a quarter.
        const float part = float(half - k) / float(half);
        weights[size_t(half - k)] = weights[size_t(half + k)] = part * part;
    }
    std::vector<int> smooth(static_cast<size_t>(width));
    for (size_t x = 0; x < smooth.size(); ++x) {
        float sum = 0;
        for (size_t k = 0; k < weights.size(); ++k) sum += float(strokes[x + k]) * weights[k];
        smooth[x] = int(sum + 0.5F);
    }
    return smooth;
}

struct Cut {
    int column, weight;
};

// About one cut for each stripWidth columns, where the zone holds least ink.
std::vector<Cut> ChooseStripCuts(const std::vector<int>& weights, int stripWidth, int stripCount) {
    std::vector<Cut> cuts{{0, 0}};
    for (int i = 1; i < stripCount; ++i) {
        const auto first = weights.begin() + ptrdiff_t(i) * stripWidth;
        const auto lowest = std::min_element(first, std::min(first + stripWidth, weights.end()));
        const Cut cut{int(lowest - weights.begin()), *lowest};
        // Cuts closer than 80% of a strip compete, and the lighter one stays. With a width of 100,
        // a cut at 210 can replace one at 190. That leaves 210 columns after the cut at 0, so the
        // loop below adds one at 105.
        if (5 * (cut.column - cuts.back().column) >= 4 * stripWidth)
            cuts.push_back(cut);
        else if (cut.weight <= cuts.back().weight)
            cuts.back() = cut;
    }
    // After an insertion i stays put, so the new left half is checked again before moving on.
    for (size_t i = 1; i < cuts.size();) {
        const int before = cuts[i - 1].column, own = cuts[i].column;
        if (own - before <= 2 * stripWidth) {
            ++i;
            continue;
        }
        const int middle = (before + own) / 2;
        cuts.insert(cuts.begin() + ptrdiff_t(i), {middle, weights[size_t(middle)]});
    }
    return cuts;
}

}

StripZone::StripZone(OCR::FragmentList& zoneFragments, const GroupLimits& limits, const ZoneMeasures& zoneMeasures,
                     bool speckled)
    : fragments(zoneFragments), xDpi(limits.xDpi), yDpi(limits.yDpi), measures(zoneMeasures),
      minLineHeight(limits.smallHeight), maxLineHeight(limits.tallestLine), isSpeckled(speckled) {
    FragHistogram heights(2 * yDpi), widths(2 * xDpi), rowInk(2 * xDpi);
    size_t smallFragments = 0;
    for (const auto& fragment : fragments) {
        const int height = Box_Height(fragment->box);
        const bool isSmall = height * 25 < yDpi;
        smallFragments += isSmall;
        (isSmall ? smallInk : largeInk) += fragment->ink;
        if (!isSmall) heights.add(height);
    }
    // The median height comes first because it can lower minLineHeight, which decides what the
    // second loop measures.
    medianHeight = Frag_HistPercentileIndex(heights, 50);
    isSpeckled |= 3 * smallFragments > fragments.size();
    if (!isSpeckled) minLineHeight = std::min(minLineHeight, medianHeight * 3 / 4);

    for (const auto& fragment : fragments) {
        const int height = Box_Height(fragment->box);
        // The 1 also keeps a height of 0 out of the division below.
        if (height < std::max(minLineHeight, 1)) continue;
        widths.add(Box_Width(fragment->box));
        rowInk.add((fragment->ink + fragment->ink / 2) / height);
    }
    medianWidth = Frag_HistPercentileIndex(widths, 50);
    medianRowInk = Frag_HistPercentileIndex(rowInk, 50);

    const Box box = fragments.getBoundingBox();
    int stripWidth = std::max({xDpi / 4, 10 * medianWidth, isSpeckled ? xDpi : 1});
    const int count = (box.right - box.left) / stripWidth + 1;
    // Spreads the strips evenly, rounding up: a width of 1000 with strips of 300 becomes 4 strips
    // of 250.
    stripWidth = (Box_Width(box) + count - 1) / count;
    // Both edges must be set before columnWeights reads them.
    left = box.left;
    right = left + count * stripWidth;
    for (const Cut& cut : ChooseStripCuts(columnWeights(*this), stripWidth, count)) {
        if (!strips.empty()) strips.back().end = left + cut.column - 1;
        strips.push_back({left + cut.column, right, {}});
    }
}

// The last strip that starts at or before the column. Columns outside the zone go to the first or
// the last strip.
int StripZone::StripOf(int column) const {
    const auto after = std::ranges::upper_bound(strips, column, {}, &StripRecord::start);
    return std::max(int(after - strips.begin()) - 1, 0);
}

void StripZone::insert(WorkingGroupRecord& line, int strip) {
    auto& lines = strips[size_t(strip)].groups;
    if (std::ranges::find(lines, &line) != lines.end()) return;
    const int column = (strips[size_t(strip)].start + strips[size_t(strip)].end) / 2;
    const int top = line.PointNear(column).top;
    // Lines are compared by their top at the middle of the strip; with equal tops the new one goes
    // after the others.
    const auto isBelow = [=](const WorkingGroupRecord* other) { return other->PointNear(column).top > top; };
    lines.insert(std::ranges::find_if(lines, isBelow), &line);
}

void StripZone::LinkIntoStrips(WorkingGroupRecord& line) {
    for (int strip = StripOfFirstPoint(line); strip <= StripOfLastPoint(line); ++strip) insert(line, strip);
}

void StripZone::remove(const WorkingGroupRecord& line, int strip) { std::erase(strips[size_t(strip)].groups, &line); }

void StripZone::UnlinkFromStrips(WorkingGroupRecord& line) {
    for (int strip = StripOfFirstPoint(line); strip <= StripOfLastPoint(line); ++strip) remove(line, strip);
}

void StripZone::merge(WorkingGroupRecord& into, WorkingGroupRecord& gone) {
    // Unlinking finds the strips through the path of the line, so it must come before Absorb.
    // Linking comes after it, when the path of the remaining line may reach into more strips. The
    // absorbed record is marked, not erased.
    UnlinkFromStrips(gone);
    into.Absorb(gone);
    gone.isGone = true;
    LinkIntoStrips(into);
}

std::vector<RowProfile> BuildStripProfiles(const StripZone& zone) {
    const int64_t usualInk = int64_t(zone.medianRowInk) * zone.yDpi / zone.xDpi * (zone.isSpeckled ? 5 : 1);
    const int rows = zone.measures.rowBottom - zone.measures.rowTop + 1;
    std::vector<RowProfile> profiles(zone.strips.size(), RowProfile(static_cast<size_t>(rows)));
    for (const auto& fragment : zone.fragments) {
        const int height = std::max(Box_Height(fragment->box), 1), width = Box_Width(fragment->box);
        if (height < zone.minLineHeight || height > zone.maxLineHeight) continue;
        // Limits what wide, flat ink adds. A solid bar of 100 by 5 has 100 pixels per row, but
        // with a usual ink of 12 and a median height of 30 it counts as 40.
        const int64_t most = width * usualInk / std::max(height, std::min(width, zone.medianHeight));
        const int ink = int(std::min<int64_t>((height / 2 + fragment->ink) / height, most));
        // Letters have most of their ink in the middle, where those of one line agree.
        const int third = 2 * height > zone.medianHeight ? height / 3 : height;
        // This indexes the profile directly, so the measured rows must cover those of the
        // fragments.
        const int top = deskewedRows(*fragment).top - zone.measures.rowTop;
        for (int strip = zone.StripOf(fragment->box.left); strip <= zone.StripOf(fragment->box.right); ++strip) {
            const auto first = profiles[size_t(strip)].begin() + top;
            for (int row = 0; row < height; ++row) first[row] += row >= third && row < height - third ? 2 * ink : ink;
        }
    }
    return profiles;
}

double MeasureAlignment(const std::vector<RowProfile>& strips) {
    RowProfile zone(strips.front().size());
    SegmentStats single;
    for (const RowProfile& strip : strips) {
        std::ranges::transform(zone, strip, zone.begin(), std::plus());
        const SegmentStats own = Prof_SegmentStats(Prof_Segment(strip));
        single.peaks += own.peaks;
        single.valleys += own.valleys;
    }
    const SegmentStats whole = Prof_SegmentStats(Prof_Segment(zone));
    // Added to both sums of valleys, so that the ratio neither divides by 0 nor swings on a few
    // pixels.
    const double floor = 1 + double(whole.peaks) / 10;
    // Peaks in the same rows add up in full and give 1; shifted ones spread out, lower the sum's
    // peaks and fill its valleys. Peaks of 900 against 1000 give 0.9, and valleys of 109 against 9
    // give 100 / 200, so the result is 0.45.
    const double peaks = single.peaks == 0 ? 1 : double(whole.peaks) / double(single.peaks);
    const double valleys = (double(single.valleys) + floor) / (double(whole.valleys) + floor);
    return valleys > 0.8 || (valleys > 0.75 && peaks > 0.98) ? peaks : peaks * valleys;
}

void SeedGroups(StripZone& zone, const std::vector<RowProfile>& profiles) {
    for (size_t i = 0; i < profiles.size(); ++i) {
        StripRecord& strip = zone.strips[i];
        for (const ProfileSegment& segment : Prof_Segment(profiles[i])) {
            const RowRange rows{segment.startRow + zone.measures.rowTop, segment.endRow + zone.measures.rowTop};
            // A deque does not move its elements when it grows at the end, so the pointers kept in
            // the strips stay valid.
            WorkingGroupRecord& line = zone.groups.emplace_back();
            line.path = {{strip.start, rows}, {strip.end, rows}};
            line.peak = segment.peakValue;
            // Segments come from top to bottom, which gives the list its order without a search.
            strip.groups.push_back(&line);
        }
    }
}

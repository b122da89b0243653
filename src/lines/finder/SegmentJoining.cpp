/*
 * Merges segments that belong to one piece of a text line: neighbours in the same bucket, a small
 * mark with the line above or below it, and pieces on both sides of a bucket's border. The size
 * tests at the top keep a large initial out of the lines beside it. The bucket lists are read from
 * the lowest segment upwards, so the entry before a segment lies below it and the one after it
 * above.
 */
#include "lines/finder/LineSegments.h"

#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <climits>

namespace {

int slackRows() { return Eng_Page().yDpi / 100; }

// A large first letter stands beside several lines and belongs to none of them.
bool isInitialBeside(const Box& initial, const Box& other) {
    const int x = Eng_Page().xDpi, y = Eng_Page().yDpi;
    // Heights are turned into horizontal pixels so that they compare with widths: 40 rows at 200
    // by 100 dpi count as 80.
    const auto height = [=](const Box& box) { return (Box_Height(box) * x + y / 2) / y; };
    return leftToRight(initial) < 2 * height(initial) && height(initial) > height(other) + height(other) / 4 &&
           height(other) > pageLimits().smallestTextHeight;
}

bool Ln_InitialSizeClash(const LineSegment& a, const LineSegment& b) {
    if ((!a.isInitial && !b.isInitial) || sharedRows(a.box, b.box) < 0) return false;
    return isInitialBeside(a.box, b.box) || isInitialBeside(b.box, a.box);
}

// Whether one may be an accent, a dot or a comma of the other.
bool fitHeights(const Box& a, const Box& b) {
    const bool aIsBig = topToBottom(a) > topToBottom(b);
    const Box &big = aIsBig ? a : b, &small = aIsBig ? b : a;
    if (topToBottom(small) > topToBottom(big) / 2) return false;
    // For a line of 100 rows or more at 300 dpi, the mark may not start below it, and one wholly
    // above it may have a third of its height at most.
    return topToBottom(big) < Eng_Page().yDpi / 3 ||
           (small.top <= big.bottom && (big.top <= small.bottom || 3 * topToBottom(small) <= topToBottom(big)));
}

} // namespace

void LineSegments::Ln_JoinWithinBucket(LineSegment& segment, int bucket) {
    const Bucket all = living(bucket, INT_MAX);
    const auto place = std::ranges::find(all, &segment);
    if (place == all.end()) return;
    if (place != all.begin()) {
        LineSegment& below = **(place - 1);
        // What juts out below may be no more than the rows shared, or the slack: with the segment
        // ending at row 120, one from 110 to 128 joins, one from 110 to 135 doesn't.
        const int reach = std::max(segment.box.bottom - below.box.top, slackRows());
        if (!below.standsApart && below.box.bottom - segment.box.bottom <= reach &&
            segment.box.bottom >= below.box.top) {
            // A clash here ends the joining upwards too, while one in the loop further down passes
            // over a single neighbour.
            if (Ln_InitialSizeClash(segment, below)) return;
            Ln_MergeLineSegments(below, segment);
        }
    }
    for (auto next = place + 1; next != all.end(); ++next) {
        LineSegment& above = **next;
        if (above.box.bottom < segment.box.top) return;
        if (above.standsApart || Ln_InitialSizeClash(segment, above)) continue;
        if (segment.box.top - above.box.top <= std::max(above.box.bottom - segment.box.top, slackRows()))
            Ln_MergeLineSegments(above, segment);
    }
}

// True tells the caller that the mark is dealt with, false sends it on to joinAcross.
bool LineSegments::Ln_AttachSmallSegment(LineSegment& segment, int bucket) {
    const Bucket all = living(bucket, INT_MAX);
    const auto place = std::ranges::find(all, &segment);
    LineSegment* above = place + 1 == all.end() ? nullptr : *(place + 1);
    LineSegment* below = place == all.begin() ? nullptr : *(place - 1);
    const int middle = centreRow(segment.box), height = topToBottom(segment.box);
    constexpr int none = 100000;
    // The mean over the letters keeps one descender from deciding: bottoms of 100, 100, 100 and
    // 108 lie 2 rows above a middle of 104.
    const auto meanDistance = [](const LineSegment& line, auto distance) {
        int64_t sum = 0;
        for (const ScanFragment* fragment : line.fragments) sum += distance(fragment->box);
        return int(sum / int64_t(line.fragments.size()));
    };

    // toBelow starts one higher, so that with nothing measured the comparison further down picks
    // the branch for above, which then gives up.
    int toAbove = none, toBelow = none + 1;
    if (above && topToBottom(above->box) > height)
        toAbove = meanDistance(*above, [=](const Box& box) { return middle - box.bottom; });
    if (below && topToBottom(below->box) > height && sharedColumns(below->box, segment.box) > 0)
        toBelow = meanDistance(*below, [=](const Box& box) { return box.top - middle; });
    else if (!below && above && toAbove > std::max(Box_Height(above->box), height + 1) / 3)
        return false;

    const auto mayJoin = [&](const LineSegment& line) {
        return fitHeights(segment.box, line.box) && !Ln_InitialSizeClash(segment, line);
    };
    if (toAbove >= toBelow) {
        if (!mayJoin(*below) || topToBottom(below->box) / 2 <= toBelow) return false;
        Ln_MergeLineSegments(segment, *below);
        return true;
    }
    if (toAbove >= none || !mayJoin(*above)) return false;
    const int lineHeight = Box_Height(above->box);
    if ((lineHeight + 1) / 2 <= toAbove) return false;
    if (toAbove <= lineHeight / 16 + lineHeight / 4) Ln_MergeLineSegments(segment, *above);
    return true;
}

void LineSegments::joinAcross(LineSegment& segment, int bucket) {
    const int width = pageLimits().bucketWidth, start = bucket * width;
    if (segment.box.right < start + width / 4 && bucket > 0 && !segment.left)
        Ln_JoinToNeighbourBucket(segment, bucket, bucket - 1);
    else if (segment.box.left > start + width - width / 4 && bucket + 1 < int(buckets.size()) && !segment.right)
        Ln_JoinToNeighbourBucket(segment, bucket, bucket + 1);
}

void LineSegments::Ln_JoinToNeighbourBucket(LineSegment& segment, int bucket, int neighbour) {
    for (LineSegment* other : living(neighbour, INT_MAX)) {
        // The tail of a comma hangs below a line without descenders.
        const int below = std::max(slackRows(), segment.isTextLike ? 0 : topToBottom(other->box) / 4);
        const bool holdsIt =
            other->box.top - slackRows() <= segment.box.top && segment.box.bottom <= other->box.bottom + below;
        if (other->standsApart || !holdsIt) continue;
        Box both = segment.box;
        Box_Union(both, other->box);
        // The box of both decides which of the two lives on, so that the result stands in the
        // bucket it belongs to.
        if (bucketOf(both) == bucket)
            Ln_MergeLineSegments(*other, segment);
        else
            Ln_MergeLineSegments(segment, *other);
        return;
    }
}

/*
 * Links finished segments of neighbouring buckets into chains from left to right and emits a chain
 * at its last segment. Ln_EmitFinishedLines drives it: it asks Ln_BestNeighbourSegment for a
 * partner on either side, sets the left and right pointers in pairs, and hands scraps that don't
 * look like text to Ln_MergeIntoChainSuccessor. The buckets must be taken in rising order, since a
 * link made from one bucket is read when the loop reaches the next.
 */
#include "lines/finder/LineSegments.h"

#include "fragments/PageLimits.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

LineSegment* LineSegments::Ln_BestNeighbourSegment(const LineSegment& segment, int bucket, bool leftwards) const {
    if (segment.standsApart || bucket < 0 || bucket >= int(buckets.size())) return nullptr;
    const int least = pageLimits().smallestTextHeight;
    // A line of text doesn't go on in something far taller than its own letters.
    const auto isTooTall = [](const LineSegment& tall, const LineSegment& line, const ScanFragment& facing) {
        return topToBottom(tall.box) > 3 * topToBottom(line.box) && tall.isTextLike &&
               topToBottom(line.box) < topToBottom(facing.box);
    };
    LineSegment* best = nullptr;
    int mostShared = INT_MIN;
    for (LineSegment* other : buckets[bucket]) {
        if (other->isGone || other->standsApart || (leftwards ? other->right : other->left)) continue;
        const LineSegment &left = leftwards ? *other : segment, &right = leftwards ? segment : *other;
        const ScanFragment &leftEnd = *left.fragments.back(), &rightEnd = *right.fragments.front();
        if (isTooTall(left, right, leftEnd) || isTooTall(right, left, rightEnd)) continue;
        const int leftHeight = topToBottom(left.box), rightHeight = topToBottom(right.box);
        // An initial of one fragment isn't chained to the small line at its right: with a right
        // height of 16, left heights from 29 to 63 are refused.
        const bool isInitial = left.fragments.size() == 1 && leftHeight < 4 * rightHeight &&
                               leftHeight >= 2 * rightHeight - rightHeight / 8 - 1 && rightHeight > least &&
                               left.box.right < right.box.left;
        const int shared = sharedRows(segment.box, other->box);
        if (isInitial || shared <= mostShared) continue;
        mostShared = shared;
        best = other;
    }
    if (!best) return nullptr;
    const int smaller = std::min(topToBottom(segment.box), topToBottom(best->box));
    // If the smaller one is below the smallest text height, a count of zero will do. Otherwise
    // half its height must be shared, 15 rows of 30.
    return mostShared < (smaller < least ? 0 : smaller / 2) ? nullptr : best;
}

// A scrap without a left neighbour may belong to a link already made past it: one whose left end
// covers its rows, or has its centre in them while nothing else in the bucket shares them. True
// means that the segment was merged and the caller must drop it.
bool LineSegments::Ln_MergeIntoChainSuccessor(LineSegment& segment, int bucket) {
    const int middle = centreRow(segment.box);
    for (LineSegment* other : living(bucket - 1, INT_MAX)) {
        LineSegment* successor = other->right;
        if (!successor || successor == &segment) continue;
        const bool spansIt = other->box.top <= segment.box.top && segment.box.bottom <= other->box.bottom;
        const int line = centreRow(other->box);
        const bool isAlone = std::ranges::none_of(living(bucket, INT_MAX), [&](const LineSegment* beside) {
            return beside != &segment && beside != successor && sharedRows(beside->box, segment.box) >= 0;
        });
        if (!spansIt && !(line > segment.box.top && line < segment.box.bottom && isAlone)) continue;
        if (std::abs(middle - centreRow(successor->box)) > topToBottom(successor->box)) continue;
        Ln_MergeLineSegments(segment, *successor);
        return true;
    }
    return false;
}

int LineSegments::Ln_EmitFinishedLines(int row) {
    int lines = 0;
    const int count = int(buckets.size());
    for (int bucket = 0; bucket < count; ++bucket) {
        for (LineSegment* segment : living(bucket, INT_MAX)) {
            if (segment->isGone || segment->box.bottom > row) continue;
            segment->hasOpenLeft = false;
            if (bucket > 0 && !segment->left) {
                segment->hasOpenLeft = Ln_BestNeighbourSegment(*segment, bucket - 1, true);
                if (!segment->hasOpenLeft && !segment->isTextLike && Ln_MergeIntoChainSuccessor(*segment, bucket))
                    continue;
            }
            // A segment with a successor is inside a chain, which is emitted from its last
            // segment.
            if (segment->right) continue;
            LineSegment* next = Ln_BestNeighbourSegment(*segment, bucket + 1, false);
            if (!next && Box_Height(segment->box) >= pageLimits().bucketWidth)
                next = Ln_BestNeighbourSegment(*segment, bucket + 2, false);
            // A neighbour that reaches below the row isn't finished: neither link nor line is
            // made, and the segment is left to a later call.
            if (!next) {
                lines += Ln_EmitLine(*segment);
            } else if (next->box.bottom <= row) {
                segment->right = next;
                next->left = segment;
            }
        }
    }
    return lines;
}

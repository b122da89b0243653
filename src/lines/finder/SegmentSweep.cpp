/*
 * Prepares the segments down to a given row for being chained into lines. Ln_SweepSegments runs
 * the passes in order: it marks what looks like text, takes out underlines, then goes through the
 * buckets to drop specks, cut letters off the next line and join what belongs together. Text marks
 * and underlines are done for all buckets beforehand, because later steps also look into the
 * neighbouring buckets. The sweep sets isTextLike and standsApart but doesn't clear them, so a
 * mark from an earlier sweep lasts.
 */
#include "lines/finder/LineSegments.h"

#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "text/StrokeRemoval.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

bool isFlat(const ScanFragment* piece) { return 4 * Box_Height(piece->box) < Box_Width(piece->box); }

bool looksLikeText(const LineSegment& segment) {
    const Box& box = segment.box;
    if (100 * segment.ink <= 9 * int64_t(Box_Width(box)) * Box_Height(box)) return false;
    const int bucket = pageLimits().bucketWidth, least = pageLimits().smallestTextHeight;
    const ScanFragment& first = *segment.fragments.front();
    // Signs of text are counted until there are more than four. A first piece with a loop gives 2,
    // a second of full height 1 more, and 2 again if it begins less than its own width after the
    // first, which makes 5 and ends the count.
    int signs = first.loops ? 2 : 1, wide = leftToRight(first.box), flat = 0;
    for (size_t i = 1; i < segment.fragments.size() && signs <= 4; ++i) {
        const ScanFragment& piece = *segment.fragments[i];
        const int width = leftToRight(piece.box);
        if (Box_Height(piece.box) < least) {
            flat += width + 1;
        } else {
            wide += width + 1;
            ++signs;
        }
        if (piece.box.left - first.box.right < width) signs += 2;
        signs += piece.loops != 0;
    }
    return signs > 4 || flat > bucket / 8 + bucket / 4 || wide > bucket / 2;
}

} // namespace

void LineSegments::Ln_SweepSegments(int row) {
    // INT_MAX is passed on as it is, since adding to it would overflow.
    const int lowestTop = row == INT_MAX ? row : row + Eng_Page().yDpi / 16;
    const int count = int(buckets.size());
    for (int bucket = 0; bucket < count; ++bucket) {
        for (LineSegment* segment : living(bucket, lowestTop)) segment->isTextLike |= looksLikeText(*segment);
    }
    for (int bucket = 0; bucket < count; ++bucket) takeOutUnderlines(bucket, lowestTop);
    for (int bucket = 0; bucket < count; ++bucket) {
        Ln_CleanCrowdedBucket(bucket, lowestTop);
        for (LineSegment* segment : living(bucket, lowestTop)) {
            if (topToBottom(segment->box) <= pageLimits().largestCharacterHeight)
                segment->standsApart |= Ln_HasTextNeighbours(*segment, bucket);
            if (!segment->isGone) giveToLines(*segment, bucket);
        }
        // The list is asked for afresh, since giveToLines may have freed segments and placed their
        // pieces anew.
        for (LineSegment* segment : living(bucket, lowestTop)) {
            if (!segment->isGone && !segment->standsApart) Ln_JoinWithinBucket(*segment, bucket);
        }
        for (LineSegment* segment : living(bucket, lowestTop)) {
            if (segment->isGone) continue;
            if (segment->standsApart)
                joinWithFigureBefore(*segment, bucket);
            else if (segment->isTextLike || !Ln_AttachSmallSegment(*segment, bucket))
                joinAcross(*segment, bucket);
        }
    }
}

// Strokes with letters close above them. They would make a line of their own, or join the one below.
bool LineSegments::isUnderline(const LineSegment& segment, int bucket) const {
    if (!std::ranges::all_of(segment.fragments, isFlat)) return false;
    const auto standsOver = [&](const ScanFragment* piece) {
        // For a letter 30 high, the stroke may begin from 14 rows above its bottom to 9 below it.
        const int height = Box_Height(piece->box), below = segment.box.top - piece->box.bottom;
        return !isFlat(piece) && height >= pageLimits().smallestTextHeight && 3 * below < height &&
               2 * below > -height && sharedColumns(piece->box, segment.box) > 0;
    };
    const auto isOverlined = [&](const LineSegment* other) {
        return !other->isGone && other != &segment && std::ranges::any_of(other->fragments, standsOver);
    };
    const int last = std::min(bucket + 1, int(buckets.size()) - 1);
    for (int beside = std::max(bucket - 1, 0); beside <= last; ++beside)
        if (std::ranges::any_of(buckets[size_t(beside)], isOverlined)) return true;
    return false;
}

void LineSegments::takeOutUnderlines(int bucket, int lowestTop) {
    for (LineSegment* segment : living(bucket, lowestTop)) {
        if (!isUnderline(*segment, bucket)) continue;
        // The strokes are taken out first, as they are still needed once the segment is freed.
        FragmentRow strokes = std::exchange(segment->fragments, {});
        Ln_FreeLineSegment(*segment);
        for (ScanFragment* stroke : strokes) takeOutStroke(stroke);
    }
}

void LineSegments::takeOutStroke(ScanFragment* stroke) {
    ScanFragment* touching = nullptr; // commas, tails of letters
    if (!Ln_ScanRegionForRules(stroke, StrokeCourse::Level, touching)) Ln_FragmentToRule(stroke, StrokeCourse::Level);
    while (ScanFragment* piece = touching) {
        // The link is read and cleared before the piece is placed, so the rest of the chain is
        // kept whatever happens to the piece.
        touching = std::exchange(piece->next, nullptr);
        place(piece);
    }
}

// Dozens of specks among a few lines are dirt.
void LineSegments::Ln_CleanCrowdedBucket(int bucket, int lowestTop) {
    constexpr int fewestSpecks = 30;
    const int y = Eng_Page().yDpi;
    const Bucket all = living(bucket, lowestTop);
    if (all.size() < 2) return;
    std::vector<bool> isMarked(all.size());
    for (size_t i = 0; i + 1 < all.size(); ++i) {
        const LineSegment& segment = *all[i];
        const int above = all[i + 1]->box.bottom;
        const bool mayBeDirt = Box_Height(segment.box) < pageLimits().smallestTextHeight || !segment.isTextLike;
        isMarked[i] = mayBeDirt && (segment.box.bottom - above < y / 16 || centreRow(segment.box) < above);
    }
    // The topmost segment has none above it to be measured against, so it stays unmarked and
    // counts among the others. Of 40 segments at least 30 must be marked.
    const int marked = int(std::ranges::count(isMarked, true)), others = int(all.size()) - marked;
    if (marked < fewestSpecks || others > int(all.size()) / 4) return;
    for (size_t i = 0; i + 1 < all.size(); ++i) {
        const int height = topToBottom(all[i]->box);
        // At 300 dpi this frees segments under 9 rows high even when unmarked, and marked ones
        // under 18.
        if (height < y / 32 || (isMarked[i] && height < y / 16)) Ln_FreeLineSegment(*all[i]);
    }
}

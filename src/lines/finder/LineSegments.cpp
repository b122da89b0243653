/*
 * Owns the segments of a region and the fragments in them. A fragment is assigned to a bucket by
 * the centre column of its box, where it joins a segment at its height or starts a new one.
 * deliverUpTo then sweeps, emits the finished lines and clears away what is gone. Segments live in
 * a deque and are reached by pointers from the buckets and from each other, so a freed one is only
 * marked and stays until forgetGone.
 */
#include "lines/finder/LineSegments.h"

#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <climits>
#include <iterator>
#include <utility>

namespace {

bool isByLeft(const ScanFragment* a, const ScanFragment* b) { return a->box.left < b->box.left; }

} // namespace

LineSegments::LineSegments(int handle) : regionBox(Obj_At(handle)->outline.box) {
    buckets.resize(std::max(Eng_Page().width, regionBox.right + 1) / pageLimits().bucketWidth + 1);
}

LineSegments::~LineSegments() {
    // Segments that are gone hold no fragments or links any more, so freeing them again does
    // nothing.
    for (LineSegment& segment : segments) Ln_FreeLineSegment(segment);
}

int LineSegments::bucketOf(const Box& box) const {
    return std::clamp(centreColumn(box) / pageLimits().bucketWidth, 0, int(buckets.size()) - 1);
}

LineSegments::Bucket LineSegments::living(int bucket, int lowestTop) const {
    Bucket all;
    std::ranges::copy_if(buckets[bucket], std::back_inserter(all),
                         [=](const LineSegment* segment) { return !segment->isGone && segment->box.top <= lowestTop; });
    return all;
}

void LineSegments::forgetGone() {
    // The buckets let go first, while the pointers are still valid. Segments go only from the
    // front, which leaves the addresses of the others unchanged; gone ones behind a living one
    // wait.
    for (Bucket& bucket : buckets) std::erase_if(bucket, [](const LineSegment* segment) { return segment->isGone; });
    while (!segments.empty() && segments.front().isGone) segments.pop_front();
}

int LineSegments::firstWaitingRow(int none) const {
    for (const LineSegment& segment : segments)
        if (!segment.isGone) none = std::min(none, segment.box.top);
    return none;
}

void LineSegments::place(ScanFragment* fragment) {
    if (LineSegment* segment = Ln_FindLineSegment(*fragment))
        Ln_AddToLineSegment(*segment, fragment);
    else
        Ln_NewLineSegment(fragment);
}

LineSegment* LineSegments::Ln_FindLineSegment(const ScanFragment& fragment) const {
    const Box& box = fragment.box;
    const int height = topToBottom(box);
    for (LineSegment* segment : buckets[bucketOf(box)]) {
        if (segment->isGone) continue;
        const Box& line = segment->box;
        const int lineHeight = topToBottom(line), slack = lineHeight - lineHeight / 4;
        // A fragment 32 high, if above the smallest text height, passes by an initial segment
        // higher than 50, which could otherwise draw in the small letters beside it.
        if (segment->isInitial && height > pageLimits().smallestTextHeight &&
            lineHeight > height + height / 2 + height / 16)
            continue;
        // Relies on the bucket's order: the segments after this one are taken to end higher still.
        if (box.top > line.bottom) return nullptr;
        const int shared = box.bottom < line.bottom ? box.bottom - line.top : line.bottom - box.top;
        // With a line height of 40 the fragment must share 10 rows, stick out by no more than 30
        // above or below and be at least 15 high.
        if (box.bottom >= line.top && shared >= lineHeight / 4 && box.top >= line.top - slack &&
            box.bottom <= line.bottom + slack && height >= slack / 2)
            return segment;
    }
    return nullptr;
}

void LineSegments::Ln_NewLineSegment(ScanFragment* fragment) {
    const Box& box = fragment->box;
    LineSegment& segment = segments.emplace_back();
    segment.box = box;
    segment.fragments = {fragment};
    segment.ink = fragment->ink;
    const int height = Box_Height(box);
    segment.isInitial = box.left - regionBox.left <= (height + 1) / 2 && box.top - regionBox.top <= height;
    Bucket& bucket = buckets[bucketOf(box)];
    const auto below = [&](const LineSegment* other) { return other->box.bottom < box.bottom; };
    bucket.insert(std::ranges::find_if(bucket, below), &segment);
}

void LineSegments::Ln_AddToLineSegment(LineSegment& segment, ScanFragment* fragment) {
    FragmentRow& row = segment.fragments;
    row.insert(std::upper_bound(row.begin(), row.end(), fragment, isByLeft), fragment);
    segment.ink += fragment->ink;
    // The segment stays in its bucket and at its place there, even if its box grows.
    Box_Union(segment.box, fragment->box);
}

void LineSegments::Ln_FreeLineSegment(LineSegment& segment) {
    for (ScanFragment* fragment : segment.fragments) Frag_DestroyFragment(fragment);
    segment.fragments.clear();
    if (segment.left) segment.left->right = nullptr;
    if (segment.right) segment.right->left = nullptr;
    segment.left = segment.right = nullptr;
    segment.isGone = true;
}

void LineSegments::Ln_MergeLineSegments(LineSegment& absorbed, LineSegment& survivor) {
    FragmentRow all;
    std::ranges::merge(survivor.fragments, absorbed.fragments, std::back_inserter(all), isByLeft);
    survivor.fragments = std::move(all);
    // Otherwise freeing the absorbed segment would destroy fragments that the survivor now holds.
    absorbed.fragments.clear();
    Box_Union(survivor.box, absorbed.box);
    survivor.ink += absorbed.ink;
    survivor.isInitial |= absorbed.isInitial;
    survivor.isTextLike |= absorbed.isTextLike;
    Ln_FreeLineSegment(absorbed);
}

int LineSegments::deliverUpTo(int row) {
    Ln_SweepSegments(row);
    int lines = Ln_EmitFinishedLines(row);
    // INT_MAX stands for the region's end.
    if (row == INT_MAX) lines += deliverWaiting();
    forgetGone();
    return lines;
}

#include "lines/finder/LineSegments.h"

#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "engine/RuleLists.h"
#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/LineLook.h"
#include "lines/RecognitionRun.h"
#include "lines/SizeChanges.h"
#include "lines/WordFeed.h"
#include "lines/finder/SharedInk.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace {

int middleRow(const Box& box) { return (box.top + box.bottom) / 2; }
int sharedRows(const Box& a, const Box& b) { return std::min(a.bottom, b.bottom) - std::max(a.top, b.top); }
int slackRows() { return Eng_Page().yDpi / 100; }
bool isByLeft(const ScanFragment* a, const ScanFragment* b) { return a->box.left < b->box.left; }

// A large first letter stands beside several lines and belongs to none of them.
bool isInitialBeside(const Box& initial, const Box& other) {
    const int x = Eng_Page().xDpi, y = Eng_Page().yDpi;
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
    return topToBottom(big) < Eng_Page().yDpi / 3 ||
           (small.top <= big.bottom && (big.top <= small.bottom || 3 * topToBottom(small) <= topToBottom(big)));
}

bool isFlat(const ScanFragment* piece) { return 4 * Box_Height(piece->box) < Box_Width(piece->box); }

bool looksLikeText(const LineSegment& segment) {
    const Box& box = segment.box;
    if (100 * segment.ink <= 9 * int64_t(Box_Width(box)) * Box_Height(box)) return false;
    const int bucket = pageLimits().bucketWidth, least = pageLimits().smallestTextHeight;
    const ScanFragment& first = *segment.fragments.front();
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

LineSegments::LineSegments(int handle) : region(handle), regionBox(Obj_At(handle)->outline.box) {
    buckets.resize(std::max(Eng_Page().width, regionBox.right + 1) / pageLimits().bucketWidth + 1);
}

LineSegments::~LineSegments() {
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
        if (segment->isInitial && height > pageLimits().smallestTextHeight &&
            lineHeight > height + height / 2 + height / 16)
            continue;
        if (box.top > line.bottom) return nullptr;
        const int shared = box.bottom < line.bottom ? box.bottom - line.top : line.bottom - box.top;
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
    absorbed.fragments.clear();
    Box_Union(survivor.box, absorbed.box);
    survivor.ink += absorbed.ink;
    survivor.isInitial |= absorbed.isInitial;
    survivor.isTextLike |= absorbed.isTextLike;
    Ln_FreeLineSegment(absorbed);
}

void LineSegments::Ln_SweepSegments(int row) {
    const int lowestTop = row == INT_MAX ? row : row + Eng_Page().yDpi / 16;
    const int count = int(buckets.size());
    for (int bucket = 0; bucket < count; ++bucket) {
        for (LineSegment* segment : living(bucket, lowestTop)) segment->isTextLike |= looksLikeText(*segment);
    }
    for (int bucket = 0; bucket < count; ++bucket) {
        for (LineSegment* segment : living(bucket, lowestTop)) {
            if (!isUnderline(*segment, bucket)) continue;
            FragmentRow strokes = std::exchange(segment->fragments, {});
            Ln_FreeLineSegment(*segment);
            for (ScanFragment* stroke : strokes) takeOutStroke(stroke);
        }
    }
    for (int bucket = 0; bucket < count; ++bucket) {
        Ln_CleanCrowdedBucket(bucket, lowestTop);
        for (LineSegment* segment : living(bucket, lowestTop)) {
            if (topToBottom(segment->box) <= pageLimits().largestCharacterHeight)
                segment->standsApart |= Ln_HasTextNeighbours(*segment, bucket);
            if (!segment->isGone) giveToLines(*segment, bucket);
        }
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

void LineSegments::takeOutStroke(ScanFragment* stroke) {
    ScanFragment* touching = nullptr; // commas, tails of letters
    if (!Ln_ScanRegionForRules(stroke, 0, touching)) Ln_FragmentToRule(stroke, 0);
    while (ScanFragment* piece = touching) {
        touching = std::exchange(piece->next, nullptr);
        place(piece);
    }
}

// Dozens of specks among a few lines are dirt.
void LineSegments::Ln_CleanCrowdedBucket(int bucket, int lowestTop) {
    const int y = Eng_Page().yDpi;
    const Bucket all = living(bucket, lowestTop);
    if (all.size() < 2) return;
    std::vector<bool> isMarked(all.size());
    for (size_t i = 0; i + 1 < all.size(); ++i) {
        const LineSegment& segment = *all[i];
        const int above = all[i + 1]->box.bottom;
        const bool mayBeDirt = Box_Height(segment.box) < pageLimits().smallestTextHeight || !segment.isTextLike;
        isMarked[i] = mayBeDirt && (segment.box.bottom - above < y / 16 || middleRow(segment.box) < above);
    }
    const int marked = int(std::ranges::count(isMarked, true)), others = int(all.size()) - marked;
    if (marked <= 29 || others > int(all.size()) / 4) return;
    for (size_t i = 0; i + 1 < all.size(); ++i) {
        const int height = topToBottom(all[i]->box);
        if (height < y / 32 || (isMarked[i] && height < y / 16)) Ln_FreeLineSegment(*all[i]);
    }
}

// Pieces of the text lines that the segment lies across: from top to bottom, one of each line.
std::vector<LineSegment*> LineSegments::textLinesWithin(const LineSegment& segment, int bucket) const {
    const auto isWithin = [&](const LineSegment& other) {
        const int middle = middleRow(other.box);
        return middle > segment.box.top && middle < segment.box.bottom;
    };
    std::vector<LineSegment*> lines;
    for (int beside = std::max(bucket - 1, 0); beside <= std::min(bucket + 1, int(buckets.size()) - 1); ++beside)
        for (LineSegment* other : buckets[beside])
            if (other != &segment && !other->isGone && other->isTextLike && !other->standsApart && isWithin(*other))
                lines.push_back(other);
    std::ranges::sort(lines, {}, [](const LineSegment* line) { return middleRow(line->box); });
    const auto isSameLine = [](const LineSegment* a, const LineSegment* b) {
        return middleRow(b->box) - middleRow(a->box) < Box_Height(a->box) / 2;
    };
    const auto doubles = std::ranges::unique(lines, isSameLine);
    lines.erase(doubles.begin(), doubles.end());
    return lines;
}

bool LineSegments::Ln_HasTextNeighbours(const LineSegment& segment, int bucket) const {
    return textLinesWithin(segment, bucket).size() >= 2;
}

// Large letters or figures beside all lines. They start above small letters, where one that reaches down does not.
bool standsBeside(const LineSegment& segment, const std::vector<LineSegment*>& lines) {
    const LetterRows first = letterRowsOf(lines[0]->fragments);
    const auto areBeside = [&](auto isBeside) {
        return std::ranges::all_of(lines, [&](const LineSegment* line) { return isBeside(line->box); });
    };
    return 8 * (first.top - segment.box.top) > first.height() &&
           (areBeside([&](const Box& line) { return line.left > segment.box.right; }) ||
            areBeside([&](const Box& line) { return line.right < segment.box.left; }));
}

// The segment may be a piece of a line itself, but for a letter that joins it with the next one.
void addOwnLine(const LineSegment& segment, std::vector<LetterRows>& rows) {
    constexpr size_t fewestLetters = 3;
    if (segment.fragments.size() < fewestLetters) return;
    const LetterRows own = letterRowsOf(segment.fragments);
    const auto next = std::ranges::find_if(rows, [&](const LetterRows& line) { return line.base >= own.top; });
    if (next == rows.end() || next->top > own.base) rows.insert(next, own);
}

// Letters that touch those of the next line are cut off them, and each goes to its own line.
void LineSegments::giveToLines(LineSegment& segment, int bucket) {
    const std::vector<LineSegment*> lines = textLinesWithin(segment, bucket);
    std::vector<LetterRows> rows;
    for (const LineSegment* line : lines) rows.push_back(letterRowsOf(line->fragments));
    addOwnLine(segment, rows);
    const auto joinsLines = [&](const ScanFragment* piece) {
        return std::ranges::adjacent_find(rows, [&](const LetterRows& upper, const LetterRows& lower) {
                   return areJoinedBy(*piece, upper, lower);
               }) != rows.end();
    };
    const auto joined = std::ranges::count_if(segment.fragments, joinsLines);
    if (!joined || (joined == std::ssize(segment.fragments) && standsBeside(segment, lines))) return;

    FragmentRow pieces = std::exchange(segment.fragments, {});
    Ln_FreeLineSegment(segment);
    for (size_t i = 0; i + 1 < rows.size(); ++i) {
        FragmentRow parted;
        for (ScanFragment* piece : pieces)
            std::ranges::copy(Ln_PartBetweenLines(piece, rows[i], rows[i + 1]), std::back_inserter(parted));
        pieces = std::move(parted);
    }
    for (ScanFragment* piece : pieces) place(piece);
}

void LineSegments::Ln_JoinWithinBucket(LineSegment& segment, int bucket) {
    const Bucket all = living(bucket, INT_MAX);
    const auto place = std::ranges::find(all, &segment);
    if (place == all.end()) return;
    if (place != all.begin()) {
        LineSegment& below = **(place - 1);
        const int reach = std::max(segment.box.bottom - below.box.top, slackRows());
        if (!below.standsApart && below.box.bottom - segment.box.bottom <= reach &&
            segment.box.bottom >= below.box.top) {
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

bool LineSegments::Ln_AttachSmallSegment(LineSegment& segment, int bucket) {
    const Bucket all = living(bucket, INT_MAX);
    const auto place = std::ranges::find(all, &segment);
    LineSegment* above = place + 1 == all.end() ? nullptr : *(place + 1);
    LineSegment* below = place == all.begin() ? nullptr : *(place - 1);
    const int middle = middleRow(segment.box), height = topToBottom(segment.box);
    constexpr int none = 100000;
    const auto meanDistance = [](const LineSegment& line, auto distance) {
        int64_t sum = 0;
        for (const ScanFragment* fragment : line.fragments) sum += distance(fragment->box);
        return int(sum / int64_t(line.fragments.size()));
    };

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

// The figures of a large number stand in the same rows.
void LineSegments::joinWithFigureBefore(LineSegment& segment, int bucket) {
    const int height = Box_Height(segment.box);
    for (int beside = std::max(bucket - 1, 0); beside <= bucket; ++beside)
        for (LineSegment* other : living(beside, INT_MAX)) {
            const int gap = segment.box.left - other->box.right;
            const bool areLevel = 8 * std::abs(other->box.top - segment.box.top) < height &&
                                  8 * std::abs(other->box.bottom - segment.box.bottom) < height;
            if (other->standsApart && areLevel && gap > 0 && 3 * gap < height) {
                Ln_MergeLineSegments(*other, segment);
                return;
            }
        }
}

void LineSegments::Ln_JoinToNeighbourBucket(LineSegment& segment, int bucket, int neighbour) {
    for (LineSegment* other : living(neighbour, INT_MAX)) {
        const bool holdsIt =
            other->box.top - slackRows() <= segment.box.top && segment.box.bottom <= other->box.bottom + slackRows();
        if (other->standsApart || !holdsIt) continue;
        Box both = segment.box;
        Box_Union(both, other->box);
        if (bucketOf(both) == bucket)
            Ln_MergeLineSegments(*other, segment);
        else
            Ln_MergeLineSegments(segment, *other);
        return;
    }
}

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
    return mostShared < (smaller < least ? 0 : smaller / 2) ? nullptr : best;
}

bool LineSegments::Ln_MergeIntoChainSuccessor(LineSegment& segment, int bucket) {
    const int middle = middleRow(segment.box);
    for (LineSegment* other : living(bucket - 1, INT_MAX)) {
        LineSegment* successor = other->right;
        if (!successor || successor == &segment) continue;
        const bool spansIt = other->box.top <= segment.box.top && segment.box.bottom <= other->box.bottom;
        const int line = middleRow(other->box);
        const bool isAlone = std::ranges::none_of(living(bucket, INT_MAX), [&](const LineSegment* beside) {
            return beside != &segment && beside != successor && sharedRows(beside->box, segment.box) >= 0;
        });
        if (!spansIt && !(line > segment.box.top && line < segment.box.bottom && isAlone)) continue;
        if (std::abs(middle - middleRow(successor->box)) > topToBottom(successor->box)) continue;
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
            if (segment->right) continue;
            LineSegment* next = Ln_BestNeighbourSegment(*segment, bucket + 1, false);
            if (!next && Box_Height(segment->box) >= pageLimits().bucketWidth)
                next = Ln_BestNeighbourSegment(*segment, bucket + 2, false);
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

std::vector<Box> boxesOf(const FragmentRow& line) {
    std::vector<Box> boxes;
    for (const ScanFragment* piece : line) boxes.push_back(piece->box);
    return boxes;
}

// Tall pieces leave, and with them the few letters that stand between them. False: nothing stays.
bool LineSegments::dropTallPieces(FragmentRow& line) {
    constexpr size_t fewLetters = 5;
    const auto isTall = [](const ScanFragment* piece) {
        return topToBottom(piece->box) > pageLimits().largestCharacterHeight;
    };
    if (std::ranges::none_of(line, isTall)) return true;
    FragmentRow kept, letters;
    bool isFirst = true;
    for (ScanFragment* piece : line) {
        if (!isTall(piece)) {
            letters.push_back(piece);
            continue;
        }
        if (isFirst || letters.size() > fewLetters)
            kept.insert(kept.end(), letters.begin(), letters.end());
        else
            setAside.Ln_AddToSegmentList(letters);
        letters.clear();
        setAside.Ln_AddToSegmentList({piece});
        isFirst = false;
    }
    if (letters.size() > fewLetters)
        kept.insert(kept.end(), letters.begin(), letters.end());
    else
        setAside.Ln_AddToSegmentList(letters);
    line = std::move(kept);
    return !line.empty();
}

void deliver(const FragmentRow& line, bool isWhole) {
    std::vector<size_t> ends = Ln_FindSizeChanges(boxesOf(line));
    const int number = ends.empty() ? 0 : ++currentRun().feed.linesInParts;
    ends.push_back(line.size());
    for (size_t first = 0; const size_t end : ends) {
        for (size_t i = first; i < end; ++i) line[i]->next = i + 1 < end ? line[i + 1] : nullptr;
        Ln_NewLineWithWordchunk(line[first], isWhole, nullptr, number);
        first = end;
    }
}

bool LineSegments::Ln_EmitLine(LineSegment& last) {
    LineSegment* first = &last;
    while (first->left) first = first->left;
    if (first->hasOpenLeft) return false;
    const bool isWhole = first->standsApart;
    FragmentRow line;
    for (LineSegment* segment = first; segment;) {
        LineSegment* next = segment->right;
        line.insert(line.end(), segment->fragments.begin(), segment->fragments.end());
        segment->fragments.clear();
        Ln_FreeLineSegment(*segment);
        segment = next;
    }
    std::ranges::stable_sort(line, isByLeft);
    const PageLimits& limits = pageLimits();
    if (line.size() == 1 && (topToBottom(line[0]->box) < limits.smallestTextHeight ||
                             leftToRight(line[0]->box) < limits.smallestRuleWidth)) {
        Frag_DestroyFragment(line[0]);
        return false;
    }
    int signsOfText = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        const Box& box = line[i]->box;
        if (i + 1 < line.size()) signsOfText += 2 * (line[i + 1]->box.left - box.right) < leftToRight(box);
        signsOfText += line[i]->loops == 1 || line[i]->loops == 2;
    }
    if (!dropTallPieces(line)) return false;
    if (looksLikeNoise(boxesOf(line))) {
        for (ScanFragment* piece : line) Frag_DestroyFragment(piece);
        return false;
    }
    if (signsOfText <= 9 && setAside.Ln_IsNearSegment(line)) {
        setAside.Ln_AddToSegmentList(line);
        return false;
    }
    deliver(line, isWhole);
    return true;
}

int LineSegments::deliverUpTo(int row) {
    Ln_SweepSegments(row);
    int lines = Ln_EmitFinishedLines(row);
    // Nothing may wait for a partner that never comes.
    if (row == INT_MAX) {
        for (int bucket = 0; bucket < int(buckets.size()); ++bucket) {
            for (LineSegment* segment : living(bucket, row)) {
                if (segment->isGone || segment->right) continue;
                LineSegment* first = segment;
                while (first->left) first = first->left;
                first->hasOpenLeft = false;
                lines += Ln_EmitLine(*segment);
            }
        }
    }
    forgetGone();
    return lines;
}

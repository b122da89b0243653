/*
 * Takes finished chains of segments apart and passes their pieces on as lines, or gets rid of
 * them. The pieces of all columns are gathered into one row ordered by left edge, then specks,
 * tall pieces, noise and pieces near set-aside ink are sorted out in that order. What is left is
 * linked through next and delivered, in several parts where the letter size changes. Once a chain
 * is taken, its segments are gone whatever the result.
 */
#include "lines/finder/LineSegments.h"

#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "imaging/rects/BoxSize.h"
#include "lines/cutting/SizeChanges.h"
#include "lines/flow/LineLook.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/WordFeed.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

std::vector<Box> boxesOf(const FragmentRow& line) {
    std::vector<Box> boxes;
    for (const ScanFragment* piece : line) boxes.push_back(piece->box);
    return boxes;
}

void deliver(const FragmentRow& line, bool isWhole) {
    std::vector<size_t> ends = Ln_FindSizeChanges(boxesOf(line));
    // The parts of a divided line share one number from a running count; 0 marks a line in one
    // piece.
    const int number = ends.empty() ? 0 : ++currentRun().feed.linesInParts;
    ends.push_back(line.size());
    for (size_t first = 0; const size_t end : ends) {
        // Nine pieces with a change at 4 give the parts 0 to 3 and 4 to 8, each closed by a null
        // next.
        for (size_t i = first; i < end; ++i) line[i]->next = i + 1 < end ? line[i + 1] : nullptr;
        Ln_NewLineWithWordchunk(line[first], isWhole, nullptr, number);
        first = end;
    }
}

LineSegment& startOfLine(LineSegment& segment) {
    LineSegment* first = &segment;
    while (first->left) first = first->left;
    return *first;
}

// Letters stand close to the next one, and some have a hole or two.
int countSignsOfText(const FragmentRow& line) {
    int signs = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        const Box& box = line[i]->box;
        // For a box 20 wide a gap of 9 counts and one of 10 doesn't; overlapping neighbours count
        // too.
        if (i + 1 < line.size()) signs += 2 * (line[i + 1]->box.left - box.right) < leftToRight(box);
        signs += line[i]->loops == 1 || line[i]->loops == 2;
    }
    return signs;
}

bool isSpeck(const FragmentRow& line) {
    const PageLimits& limits = pageLimits();
    return line.size() == 1 && (topToBottom(line[0]->box) < limits.smallestTextHeight ||
                                leftToRight(line[0]->box) < limits.smallestRuleWidth);
}

void drop(const FragmentRow& line, const char* as) {
    // The box is read before the pieces are destroyed.
    currentRun().lost(boxOf(line), as);
    for (ScanFragment* piece : line) Frag_DestroyFragment(piece);
}

} // namespace

// Tall pieces leave, and with them the few letters that stand between them. False: nothing stays.
bool LineSegments::dropTallPieces(FragmentRow& line) {
    constexpr size_t fewLetters = 5;
    const auto isTall = [](const ScanFragment* piece) {
        return topToBottom(piece->box) > pageLimits().largestCharacterHeight;
    };
    if (std::ranges::none_of(line, isTall)) return true;
    FragmentRow kept, letters;
    const auto sortOut = [&](bool areKept) {
        if (areKept)
            kept.insert(kept.end(), letters.begin(), letters.end());
        else
            currentRun().feed.setAside.Ln_AddToSegmentList(letters);
        letters.clear();
    };
    bool isFirst = true;
    for (ScanFragment* piece : line) {
        if (!isTall(piece)) {
            letters.push_back(piece);
            continue;
        }
        // Letters before the first tall piece stay whatever their number; later groups need more
        // than five.
        sortOut(isFirst || letters.size() > fewLetters);
        currentRun().feed.setAside.Ln_AddToSegmentList({piece});
        isFirst = false;
    }
    sortOut(letters.size() > fewLetters);
    line = std::move(kept);
    return !line.empty();
}

// The ink of all segments from the first one on, which go.
FragmentRow LineSegments::takeLine(LineSegment& first) {
    FragmentRow line;
    for (LineSegment* segment = &first; segment;) {
        // Freeing the segment clears its links and destroys the fragments it still holds, so the
        // successor is read and the row emptied first.
        LineSegment* next = segment->right;
        line.insert(line.end(), segment->fragments.begin(), segment->fragments.end());
        segment->fragments.clear();
        Ln_FreeLineSegment(*segment);
        segment = next;
    }
    std::ranges::stable_sort(line, {}, [](const ScanFragment* piece) { return piece->box.left; });
    return line;
}

bool LineSegments::Ln_EmitLine(LineSegment& last) {
    constexpr int surelyText = 10; // signs of text, with which a line may stand in a picture
    LineSegment& first = startOfLine(last);
    // Nothing has been taken yet, so the line stays and can be tried again.
    if (first.hasOpenLeft) return false;
    const bool isWhole = first.standsApart;
    FragmentRow line = takeLine(first);
    if (isSpeck(line)) {
        drop(line, "speck");
        return false;
    }
    // Counted while the tall pieces are still there, so their signs help too.
    const int signsOfText = countSignsOfText(line);
    if (!dropTallPieces(line)) return false;
    if (looksLikeNoise(boxesOf(line))) {
        drop(line, "blots");
        return false;
    }
    if (signsOfText < surelyText && currentRun().feed.setAside.Ln_IsNearSegment(line)) {
        currentRun().feed.setAside.Ln_AddToSegmentList(line);
        return false;
    }
    deliver(line, isWhole);
    return true;
}

// At the region's end nothing may wait for a partner that never comes.
int LineSegments::deliverWaiting() {
    int lines = 0;
    for (int bucket = 0; bucket < int(buckets.size()); ++bucket) {
        for (LineSegment* segment : living(bucket, INT_MAX)) {
            // The list is a copy, so a line emitted meanwhile may have taken this segment with it.
            // One with a right neighbour is reached from its line's end.
            if (segment->isGone || segment->right) continue;
            // Ln_EmitLine would otherwise refuse the line.
            startOfLine(*segment).hasOpenLeft = false;
            lines += Ln_EmitLine(*segment);
        }
    }
    return lines;
}

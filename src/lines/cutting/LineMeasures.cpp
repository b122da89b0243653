#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/cutting/WordCutting.h"
#include "text/ValueCounts.h"

#include <algorithm>

namespace {

bool isSmall(const Box& box) { return box.bottom - box.top < pageLimits().smallestTextHeight; }

// What lies side by side in a line. Fragments that overlap count as one piece, as a letter and its accent.
struct LinePieces {
    ValueCounts gaps, smallGaps, pitches, widths, heights;
    int smallCount = 0, smallHeights = 0, negativeGaps = 0;

    void add(const Box& fragment) {
        if (!hasPiece) {
            hasPiece = true;
            piece = fragment;
            noteSmall(fragment);
            return;
        }
        const int gap = fragment.left - piece.right;
        const bool small = isSmall(fragment), besideSmall = isSmall(piece);
        noteSmall(fragment);
        if ((small || besideSmall) && gap < 4) smallGaps.add(gap);
        if (gap <= 0 && -gap >= std::min(Box_Width(fragment), Box_Width(piece)) * 3 / 8) {
            Box_Union(piece, fragment);
            return;
        }
        if (small && besideSmall && gap >= 1 && Box_Height(fragment) * 4 > Box_Width(fragment)) {
            piece.top = fragment.top;
            piece.bottom = fragment.bottom;
            return;
        }
        gaps.add(gap);
        if (gap < 0) ++negativeGaps;
        if (!besideSmall) {
            pitches.add((fragment.left - piece.left + fragment.right - piece.right) / 2);
            finishPiece();
        }
        piece = fragment;
    }

    void end() {
        if (hasPiece && !isSmall(piece)) finishPiece();
    }

private:
    Box piece;
    bool hasPiece = false;

    void noteSmall(const Box& fragment) {
        if (!isSmall(fragment)) return;
        ++smallCount;
        smallHeights += Box_Height(fragment);
    }
    void finishPiece() {
        widths.add(Box_Width(piece));
        heights.add(Box_Height(piece));
    }
};

int typicalWidth(const ValueCounts& widths, int limit) {
    const auto& values = widths.values();
    const int middle = (widths.total() + 1) / 2 + (widths.total() + 1) / 16;
    size_t place = 0;
    for (int passed = 0; place + 1 < values.size(); ++place) {
        passed += values[place].count;
        if (passed > middle || values[place].value > limit) break;
    }
    if (values[place].value <= limit / 2 && place + 1 < values.size()) ++place;
    return values[place].value;
}

int pitchClass(const LinePieces& pieces) {
    int difference = 0;
    if (!pieces.gaps.empty() && !pieces.pitches.empty()) difference = pieces.pitches.peak() - pieces.gaps.peak();
    const bool overlaps = pieces.negativeGaps > pieces.gaps.total() / 4;
    if (difference > (overlaps ? 6 : 1)) return Pitch::Fixed;
    return difference >= -2 ? Pitch::Undecided : Pitch::Proportional;
}

// Letters that touch hide the gaps between them.
void addHiddenGaps(LinePieces& pieces, int widthLimit) {
    if (widthLimit <= 0) return;
    int wideCount = 0, wideSum = 0;
    for (const ValueCount& entry : pieces.widths.values()) {
        if (entry.value < widthLimit) continue;
        wideCount += entry.count;
        wideSum += entry.count * entry.value;
    }
    if (wideCount > 0 && wideCount * 4 >= pieces.widths.total()) pieces.gaps.add(0, wideSum / widthLimit);
}

// Figures are as level, but slimmer.
bool isOfCapitals(const ValueCounts& heights, const LineMetrics& metrics) {
    const int slack = metrics.charHeight / 10 + 1;
    const int level = heights.above(metrics.charHeight - slack - 1) - heights.above(metrics.charHeight + slack);
    return 8 * level >= 7 * heights.total() && 5 * metrics.charWidth > 4 * metrics.charHeight;
}

bool isFullOfSpecks(const LinePieces& pieces, int letterHeight) {
    return pieces.smallCount > 20 && letterHeight >= 11 && letterHeight > pieces.smallHeights * 4 / pieces.smallCount;
}

} // namespace

int Ln_ComputeMetrics(const WordChunk* first, const WordChunk* last, LineMetrics& metrics) {
    LinePieces pieces;
    const ScanFragment* firstFragment = nullptr;
    for (const WordChunk* word = first; word; word = word == last ? nullptr : word->next) {
        if (word->passFlags & Pass::DropCapital) continue;
        for (const ScanFragment* fragment = word->fragments; fragment; fragment = fragment->next) {
            if (!firstFragment) firstFragment = fragment;
            pieces.add(fragment->box);
        }
    }
    if (!firstFragment) return metrics.wordSpace;
    pieces.end();

    metrics = LineMetrics{};
    metrics.charWidth = Box_Width(firstFragment->box);
    const int xDpi = Eng_Page().xDpi, yDpi = std::max(Eng_Page().yDpi, 1);
    if (!pieces.heights.empty()) {
        metrics.charHeight = pieces.heights.median(pieces.heights.largest());
        metrics.charWidth = typicalWidth(pieces.widths, (metrics.charHeight * xDpi + yDpi / 2) / yDpi);
    }
    metrics.pitchClass = pitchClass(pieces);
    metrics.isOfCapitals = isOfCapitals(pieces.heights, metrics);
    addHiddenGaps(pieces, (metrics.charHeight * xDpi * 3 / 2 + yDpi / 2) / yDpi);
    const bool manySpecks = isFullOfSpecks(pieces, metrics.charHeight);
    if (manySpecks) {
        for (const ValueCount& entry : pieces.smallGaps.values()) pieces.gaps.remove(entry.value, entry.count);
    }

    measureSpaces(pieces.gaps, metrics);
    return manySpecks ? (metrics.wordSpace + metrics.upperWordSpace) / 2 : metrics.wordSpace;
}

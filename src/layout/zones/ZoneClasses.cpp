/*
 * Judges from line statistics and the white between words whether a zone holds short entries, a
 * table or running text. The tests build on each other: running text must first be plain text, and
 * plain text is whatever has several lines and is neither tabular nor short entries. The limits
 * are variances, so a low value means a straight edge.
 */
#include "layout/zones/ZoneNode.h"
#include <algorithm>

namespace {

constexpr int even = 799, uneven = 3200; // variances

// White that runs down through nearly all lines, in two places
bool hasWhiteChannels(const ZoneNode& node) {
    constexpr int narrowest = 20;
    const int lines = int(node.lines.size()), width = node.box.right - node.box.left + 1;
    if (lines < 2 || width < 1) return false;
    // A space adds one at its start and takes one away after its end, so the running sum gives the
    // lines that are white at each column. The extra element takes the end of a space that reaches
    // the last column.
    std::vector<int> changes(size_t(width) + 1); // of the number of spaces from column to column
    for (const ZoneLine& line : node.lines)
        for (const Stretch& space : line.spaces) {
            const int start = std::max(space.start - node.box.left, 0), end = space.end - node.box.left;
            if (end < start || end >= width) continue;
            ++changes[start];
            --changes[end + 1];
        }
    // Up to four lines must all be white there; of ten lines, eight are enough.
    const int enough = lines <= 4 ? lines : lines * 8 / 10;
    int channels = 0, spaces = 0, runWidth = 0;
    for (int x = 0; x < width; ++x) {
        spaces += changes[x];
        if (spaces >= enough) {
            ++runWidth;
            continue;
        }
        // A run counts when it ends, so white that lasts to the right edge of the box makes no
        // channel.
        channels += runWidth >= narrowest;
        runWidth = 0;
    }
    return channels >= 2;
}

bool startsOrEndsEvenly(const ZoneLineStats& stats) {
    // One failing clause makes the zone even. With left 900, right 1000 and leftAfterFirst 100,
    // the last clause fails: only the first line is indented. An even centre helps only when both
    // sides vary by more than 3200.
    const bool isUneven =
        (stats.left > even || stats.right >= uneven) && (stats.right > even || stats.left >= uneven) &&
        (stats.centre > even ||
         ((stats.left > even || stats.right > even) && (stats.left <= uneven || stats.right <= uneven))) &&
        (stats.leftAfterFirst > even || stats.right >= uneven);
    return !isUneven;
}

// A negative variance never passes.
bool isWithin(int64_t variance, int64_t limit) { return variance >= 0 && variance < limit; }

} // namespace

bool isShortEntries(ZoneNode& node) {
    const ZoneLineStats& stats = node.stats();
    const int lines = int(node.lines.size());
    if (lines == 1) return stats.words <= 2;
    // Ten lines may hold 12 words here, or 22 below if the word count hardly varies and an edge is
    // even.
    if (stats.words <= lines + 2 && stats.firstSpace <= even && stats.lastSpace <= even) return true;
    return stats.words <= 2 * lines + 2 && stats.wordCount >= 0 && stats.wordCount <= 1 && startsOrEndsEvenly(stats);
}

bool isRagged(ZoneNode& node) {
    return node.lines.size() > 1 && (node.stats().left > even + 1 || node.stats().right > even + 1);
}

bool looksTabular(ZoneNode& node) {
    // Tabular from more than 35 percent white.
    return node.stats().white * 20 > node.stats().extent * 7 || hasWhiteChannels(node);
}

bool isIrregularTable(ZoneNode& node) {
    return node.lines.size() > 1 && looksTabular(node) && node.stats().lastSpace > even + 1;
}

bool isPlainText(ZoneNode& node) { return node.lines.size() > 1 && !looksTabular(node) && !isShortEntries(node); }

bool isRunningText(ZoneNode& node) {
    constexpr int straight = 400;
    if (!isPlainText(node)) return false;
    const ZoneLineStats& stats = node.stats();
    const int lines = int(node.lines.size());
    // Ten lines with 70 words are running text and with 30 are not; between these the edges
    // decide.
    if (stats.words >= 7 * lines) return true;
    if (stats.words <= 3 * lines) return false;
    const bool isBroken = isWithin(stats.continuationLeft, straight) && isWithin(stats.breakRight, straight);
    const bool startsStraight = isWithin(stats.left, straight) || isWithin(stats.leftAfterFirst, straight);
    return isBroken || (startsStraight && lines > 2 && stats.fitting * 10 < 2 * lines);
}

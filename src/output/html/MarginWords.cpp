/*
 * Finds the left edge of running text whose lines were read together with words from the margin,
 * and tells for a line where the white between the two lies. The constructor settles the edge once
 * for the block; without an edge, gapIn gives null and the text starts at the line's own left.
 */
#include "output/html/MarginWords.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "output/plain/TextCells.h"
#include "text/ActiveChars.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

MarginWords::MarginWords(const TextBlockRecord& block) {
    constexpr int narrowestMargin = 32 /*quarters of a character*/, fewestLines = 5;
    std::vector<const PageLine*> lines;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) lines.push_back(line);
    if (lines.size() < fewestLines) return;
    const auto count = [&](auto test) { return std::ranges::count_if(lines, test); };
    const PageLine& middle = *lines[lines.size() / 2];
    slight_ = quarters(3, middle);

    std::vector<int> starts;
    for (const PageLine* line : lines) starts.push_back(line->left);
    std::ranges::sort(starts);
    const auto linesFrom = [&](int left) {
        return std::ranges::lower_bound(starts, left + slight_) - std::ranges::lower_bound(starts, left);
    };
    // The start from which the most lines begin within slight_ to its right. Among equal counts
    // the leftmost wins, as the starts are sorted.
    const int edge = std::ranges::max(starts, {}, linesFrom);
    if (linesFrom(edge) < fewestLines || edge - starts.front() < quarters(narrowestMargin, middle)) return;
    const auto parted = count([&](const PageLine* line) { return gapAt(edge, *line); });
    const auto across = count([&](const PageLine* line) { return line->left < edge - slight_ && line->right > edge; });
    // Three parted lines are needed for every four that run across the edge: 3 of 4 pass (12 >=
    // 12), 2 of 3 don't (8 < 9).
    if (parted >= 2 && 4 * parted >= 3 * across) edge_ = edge;
}

const WhiteMarkup* MarginWords::gapAt(int edge, const PageLine& line) const {
    // The gaps have to come from left to right, as the search ends at the first one that begins at
    // the edge.
    for (const WhiteMarkup* gap = line.markup.first; gap && gap->gapLeft < edge - slight_; gap = gap->next)
        if (gap->gapRight > edge - slight_)
            return gap->leader[0] || gap->gapRight - gap->gapLeft < leastCellGap(line) / 2 ? nullptr : gap;
    return nullptr;
}

const WhiteMarkup* MarginWords::gapIn(const PageLine& line) const { return edge_ ? gapAt(*edge_, line) : nullptr; }

int MarginWords::startOfText(const PageLine& line) const {
    const WhiteMarkup* gap = gapIn(line);
    return gap ? gap->gapRight : line.left;
}

bool MarginWords::interruptSentenceAfter(const PageLine& line) const {
    const PageLine* next = Fa_NextLine(&line);
    // Past this check one of the two lines has a gap, so edge_ is set and can be read below.
    if (!next || next->formatFlags & FormatFlag::NotText || (!gapIn(line) && !gapIn(*next))) return false;
    if (Lang_CharHasFlags(lastCharacter(line), Char::EndsSentence)) return false;
    const WhiteMarkup* gap = gapIn(*next);
    const bool goesOnSmall = Lang_CharHasFlags(Fa_CharAt(*next, gap ? gap->charIndex : next->firstChar), Char::Small);
    const int right = lineExtent(*line.block).right;
    return goesOnSmall && right - line.right < (right - *edge_) / 5 && std::abs(startOfText(*next) - *edge_) < slight_;
}

/*
 * Walks the lines of a block and takes a line apart into words. The line walkers share one search
 * that differs in direction and test, and give null when no line passes. Words are not stored:
 * each is put together from the gaps on its two sides, so firstWordOf and moveToNextWord step
 * through the gap list. Character indexes count within the block, not within the line.
 */
#include "format/LineWalkers.h"

namespace {

bool hasContent(const PageLine& line) { return line.firstChar >= 0; }
bool isText(const PageLine& line) { return hasContent(line) && !(line.formatFlags & FormatFlag::NotText); }

template<class Test> PageLine* find(PageLine* line, PageLine* PageLine::*neighbour, Test test) {
    while (line && !test(*line)) line = line->*neighbour;
    return line;
}

} // namespace

PageLine* Fa_FirstLine(const TextBlockRecord* block) {
    return block ? find(block->lines.first, &PageLine::next, hasContent) : nullptr;
}
PageLine* Fa_LastLine(const TextBlockRecord* block) {
    return block ? find(block->lines.last, &PageLine::prev, hasContent) : nullptr;
}
PageLine* Fa_NextLine(const PageLine* line) { return line ? find(line->next, &PageLine::next, hasContent) : nullptr; }
PageLine* Fa_PrevLine(const PageLine* line) { return line ? find(line->prev, &PageLine::prev, hasContent) : nullptr; }

PageLine* Fa_FirstTextLine(const TextBlockRecord* block) {
    return block ? find(block->lines.first, &PageLine::next, isText) : nullptr;
}
PageLine* Fa_LastTextLine(const TextBlockRecord* block) {
    return block ? find(block->lines.last, &PageLine::prev, isText) : nullptr;
}
PageLine* Fa_NextTextLine(const PageLine* line) { return line ? find(line->next, &PageLine::next, isText) : nullptr; }
PageLine* Fa_PrevTextLine(const PageLine* line) { return line ? find(line->prev, &PageLine::prev, isText) : nullptr; }

// Searches from the line's first gap, so the gap must hang in the list of the line it names;
// otherwise the walk runs off the end.
WhiteMarkup* Fa_PrevGap(const WhiteMarkup* gap) {
    if (!gap) return nullptr;
    WhiteMarkup* before = gap->line->markup.first;
    if (before == gap) return nullptr;
    while (before->next != gap) before = before->next;
    return before;
}

WhiteMarkup* Fa_FirstGapEndingAfter(const PageLine& line, int x) {
    WhiteMarkup* gap = line.markup.first;
    while (gap && gap->gapRight <= x) gap = gap->next;
    return gap;
}

// A firstChar below 0 marks a line without characters, where no index is inside.
bool Fa_IndexOutsideLine(const PageLine& line, int index) {
    return line.firstChar < 0 || index < line.firstChar || index > line.lastChar;
}

uint8_t Fa_CharAt(const PageLine& line, int index) {
    return Fa_IndexOutsideLine(line, index) ? 0 : line.block->chars[size_t(index)].code;
}

std::span<const PageChar> charsOf(const PageLine& line) {
    if (line.firstChar < 0) return {};
    return std::span(line.block->chars).subspan(size_t(line.firstChar), size_t(line.lastChar - line.firstChar + 1));
}

namespace {

// A gap's charIndex is the first character behind it, so the word in front ends at charIndex - 1.
// The first word starts at textLeft and not at left, which may have been moved to the block's
// edge.
LineWord wordBehind(const PageLine& line, WhiteMarkup* gap) {
    WhiteMarkup* after = gap ? gap->next : line.markup.first;
    return {gap,
            after,
            gap ? gap->charIndex : line.firstChar,
            after ? after->charIndex - 1 : line.lastChar,
            gap ? gap->gapRight : line.textLeft,
            after ? after->gapLeft : line.right};
}

} // namespace

LineWord firstWordOf(const PageLine& line) { return wordBehind(line, nullptr); }

bool moveToNextWord(const PageLine& line, LineWord& word) {
    if (!word.gapAfter) return false;
    word = wordBehind(line, word.gapAfter);
    return true;
}

bool joinsDropCapital(const WhiteMarkup* gap) {
    const LineBox* capital = gap && gap == gap->line->markup.first ? gap->line->lineBox : nullptr;
    return capital && capital->kind == LineBoxKind::WordGoesOn;
}

// Edges that merely touch do not count: a word from 10 to 20 does not overlap a range from 20 to
// 30.
int Fa_CountWordsOverlapping(const PageLine& line, int left, int right) {
    int count = 0;
    LineWord word = firstWordOf(line);
    do count += word.left < right && word.right > left;
    while (moveToNextWord(line, word));
    return count;
}

WordPlace Fa_FindWordWithin(const PageLine& line, int left, int right) {
    LineWord word = firstWordOf(line);
    do {
        // Here continue goes to the loop's condition, so the next word is still fetched. An empty
        // word at the line's end has its firstChar one past lastChar and is passed over.
        if (word.left < left || word.right > right || Fa_IndexOutsideLine(line, word.firstChar)) continue;
        return {&line.block->chars[size_t(word.firstChar)], word.gapAfter};
    } while (moveToNextWord(line, word));
    return {};
}

bool Fa_FirstFontIsOne(const TextBlockRecord* block) { return block && block->firstFont == 1; }

// Sequence 0 means that there is nothing to take. A match is set to 0 so that a later call cannot
// find it. The search runs to the end of the list, so the last of several matches is returned.
PageLine* Fa_TakeContinuation(PageLine& line, const WhiteMarkup* gap) {
    const int sequence = gap ? gap->sequence : line.sequence;
    if (sequence == 0) return nullptr;
    PageLine* found = nullptr;
    for (PageLine* other = line.block->insertedLines.first; other; other = other->next) {
        if (other->sequence != sequence) continue;
        other->sequence = 0;
        found = other;
    }
    return found;
}

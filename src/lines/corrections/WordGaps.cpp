#include "lines/corrections/WordGaps.h"

#include "classify/referencelines/ReferenceLines.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

#include <algorithm>

namespace {

// One side of a gap.
struct Shore {
    const WordChunk& word;
    const SChunk& chunk;
    bool slanted;
};

Shore shoreOf(const WordChunk& word, const SChunk& chunk) { return {word, chunk, isSlanted(word)}; }

// A slanted letter leans over the gap behind it, unless its stem stands there.
int rightEdge(const Shore& left) {
    const int right = left.chunk.box.right, above = left.word.baseRow - left.chunk.box.top;
    const uint8_t last = lastCharacter(&left.chunk);
    const bool leans = left.slanted && left.word.baseRow > 0 && last && !isOneOf("hkb", last);
    return leans && above > 0 ? right - (above + 2) / 4 : right;
}

// What reaches below the line leans into the gap before it.
int leftEdge(const Shore& right) {
    const int left = right.chunk.box.left, base = right.word.baseRow;
    const uint8_t first = firstCharacter(&right.chunk);
    if (!right.slanted || base <= 0 || !first || first == 'q') return left;
    const int above = base - right.chunk.box.top, below = right.chunk.box.bottom - base;
    if (first == 't') return above > 0 ? left - (above + 3) / 6 : left;
    return below > 0 ? left + (below + 2) / 4 : left;
}

bool overhangs(const SChunk& left, const SChunk& right) {
    constexpr int likely = 400;
    const Guess* second = left.guesses ? left.guesses->next : nullptr;
    const uint8_t next = firstCharacter(&right);
    return Lang_CharHasAttr(lastCharacter(&left), Look::OverhangsRight) ||
           (second && second->score > likely && Lang_CharHasAttr(lastCharacter(second), Look::OverhangsRight)) ||
           next == 'j' || next == 'W' || next == 'V';
}

int gapBetween(const Shore& left, const Shore& right, const WordChunk& owner) {
    const int gap = leftEdge(right) - rightEdge(left) - 1;
    if (owner.baseRow <= 0 || !overhangs(left.chunk, right.chunk)) return gap;
    return gap + 2 * (((Box_Height(left.chunk.box) + 8) / 8 + 1) / 2);
}

// From the letters alone: half a usual one, or somewhat more than the usual gap.
int spaceOfLetters(const WordChunk& word) {
    struct {
        int count = 0, width = 0;
        void add(const SChunk& chunk) {
            ++count;
            width += Box_Width(chunk.box);
        }
        int mean() const { return count ? width / count : 0; }
    } normal, wide, strokes;
    int gaps = 0, chunks = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        ++chunks;
        if (isCharacterOf(chunk, Look::NormalWidth))
            normal.add(chunk);
        else if (isCharacterOf(chunk, Look::Wide))
            wide.add(chunk);
        else if (isCharacterOf(chunk, Look::SingleStroke))
            strokes.add(chunk);
        if (chunk.next) gaps += chunk.next->box.left - chunk.box.right - 1;
    }
    const int gap = chunks > 1 ? gaps / (chunks - 1) : 0;
    int space = std::max({strokes.mean(), normal.mean() / 2, wide.mean() / 3, gap + gap / 4});
    if (normal.count + wide.count + strokes.count > 20) space = std::max(space, word.line->metrics.lowerGap);
    return space;
}

} // namespace

int gapBetweenWords(const WordChunk& left, const WordChunk& right) {
    return gapBetween(shoreOf(left, *lastChunk(left)), shoreOf(right, *right.schunks), left);
}

WordGaps Wd_FillGapTable(const WordChunk& word) {
    WordGaps gaps;
    if (!word.schunks) return gaps;
    Shore left = shoreOf(word, *word.schunks);
    if (const SChunk* chunk = word.prev ? lastChunk(*word.prev) : nullptr)
        gaps.before = gapBetween(shoreOf(*word.prev, *chunk), left, *word.prev);
    const SChunk* last = word.schunks;
    for (; last->next; last = last->next)
        gaps.inside.push_back(gapBetween({word, *last, left.slanted}, {word, *last->next, left.slanted}, word));
    if (word.next && word.next->schunks)
        gaps.after = gapBetween({word, *last, left.slanted}, shoreOf(*word.next, *word.next->schunks), *word.next);
    return gaps;
}

int Wd_SpaceWidth(const WordChunk& word) {
    const LineMetrics& metrics = word.line->metrics;
    const bool slanted = isSlanted(word);
    // Lines whose spaces differ have a threshold that only the widest ones pass; the lexicon finds the others.
    int space = std::min(metrics.wordSpace, metrics.lowerGap + metrics.lowerGap / 2 + 1);
    // In a line without any, as one of an address, letters stand at different distances, too.
    space = std::max(space, metrics.charWidth * 2 / 5);
    const EstEntry* wordGap = word.line->estimate ? word.line->estimate->lines[RefLine::WordGap] : nullptr;
    if (wordGap && wordGap->conf >= EntryTrust::Sure && 2 * space < wordGap->value) space = wordGap->value / 2;
    if (slanted) space = std::max(space - (space + 2) / 4, metrics.wordSpace);
    space = std::max(space, Eng_Page().xDpi / 44 - 1);
    if (word.prev || word.next || Eng_Page().isDottedPrint) return space;
    int ofLetters = spaceOfLetters(word);
    if (slanted) ofLetters -= (ofLetters + 2) / 4;
    return ofLetters == 0 ? space : std::min(space, ofLetters);
}

#pragma once

// Walking the lines of a block and the words of a line. Lines without characters or leader are never met. Null in,
// null out.

#include "pagetext/PageTextModel.h"

#include <span>

PageLine* Fa_FirstLine(const TextBlockRecord*);
PageLine* Fa_LastLine(const TextBlockRecord*);
PageLine* Fa_NextLine(const PageLine*);
PageLine* Fa_PrevLine(const PageLine*);

// Of tables and whatever else has a first and a last line
template<class Stretch, class Visit> void forLinesOf(const Stretch& stretch, Visit visit) {
    for (PageLine* line = stretch.firstLine; line && line->index <= stretch.lastLine->index; line = Fa_NextLine(line))
        visit(*line);
}

// The same without lines of tables
PageLine* Fa_FirstTextLine(const TextBlockRecord*);
PageLine* Fa_LastTextLine(const TextBlockRecord*);
PageLine* Fa_NextTextLine(const PageLine*);
PageLine* Fa_PrevTextLine(const PageLine*);

WhiteMarkup* Fa_PrevGap(const WhiteMarkup*);
WhiteMarkup* Fa_FirstGapEndingAfter(const PageLine&, int x);

inline int baselineOnPage(const PageLine& line) { return line.block->originY + line.baseline; }

uint8_t Fa_CharAt(const PageLine&, int index); // 0 outside the line
inline uint8_t firstCharacter(const PageLine& line) { return Fa_CharAt(line, line.firstChar); }
inline uint8_t lastCharacter(const PageLine& line) { return Fa_CharAt(line, line.lastChar); }
std::span<const PageChar> charsOf(const PageLine&);

// A word of a line: its characters and its place. The gap in front of the first word is null.
struct LineWord {
    WhiteMarkup *gapBefore, *gapAfter;
    int firstChar, lastChar, left, right;
};
// One more than there are gaps. A word may be empty: beside a leader at an end of the line.
LineWord firstWordOf(const PageLine&);
bool moveToNextWord(const PageLine&, LineWord&); // false after the last

inline const WordValues& valuesOf(const LineWord& word, const PageLine& line) {
    return word.gapBefore ? word.gapBefore->word : line.firstWord;
}
bool joinsDropCapital(const WhiteMarkup*); // it is no blank: the word of the capital goes on behind it

int Fa_CountWordsOverlapping(const PageLine&, int left, int right);
struct WordPlace {
    const PageChar* character;
    const WhiteMarkup* gapAfter;
};
WordPlace Fa_FindWordWithin(const PageLine&, int left, int right); // nulls: none

bool Fa_IndexOutsideLine(const PageLine&, int index);

bool Fa_FirstFontIsOne(const TextBlockRecord*);

// A line that was read apart from the line it belongs to, and stands in for the word behind the gap or, without a gap,
// for the first word. Each is given once.
PageLine* Fa_TakeContinuation(PageLine&, const WhiteMarkup*);

#pragma once

// Parts a word that is several at the gaps that stand out.

#include "text/WordChunk.h"

#include <vector>

struct SChunk;

// True: the word is only the first part now; the others follow it in the line and among the pending words.
bool Wd_SplitLongWord(WordChunk&, Visit);
bool Wd_SplitAtBrackets(WordChunk&, Visit);    // the same, only there
bool Wd_HidesSpaceAtBracket(const WordChunk&); // whether that would split it

struct SplitPoints {
    std::vector<SChunk*> ends; // the last chunk of each part but the last one
    bool areClear = false;     // the gaps are wider than those to the word's neighbours
    bool isLikely = false;     // an overhanging letter hides how wide the gap is
    bool areSure = false;      // whatever the parts are
};

// Splits the word when its parts make more sense than the whole.
bool Wd_TrySplit(WordChunk&, const SplitPoints&, Visit);

#include "classify/LetterHeight.h"

#include "lines/PageLimits.h"
#include "lines/TextLine.h"
#include "lines/WordChunk.h"

#include <algorithm>

int lowestLetter(const WordChunk* word) {
    const int ofPage = pageLimits().smallestTextHeight;
    const int ofLine = word && word->line ? word->line->metrics.charHeight : 0;
    return ofLine > 0 ? std::min(ofPage, ofLine / 2) : ofPage;
}

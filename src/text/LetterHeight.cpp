/*
 * Takes half the line's measured letter height, but never more than the page's smallest; an
 * unmeasured line changes nothing.
 */
#include "text/LetterHeight.h"

#include "fragments/PageLimits.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>

int lowestLetter(const WordChunk* word) {
    const int ofPage = pageLimits().smallestTextHeight;
    const int ofLine = word && word->line ? word->line->metrics.charHeight : 0;
    return ofLine > 0 ? std::min(ofPage, ofLine / 2) : ofPage;
}

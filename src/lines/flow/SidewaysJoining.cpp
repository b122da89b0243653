#include "lines/cutting/WordCutting.h"

#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/flow/Lines.h"
#include "lines/flow/WordFeed.h"

#include <algorithm>

namespace {

// The word at the end of a line that faces another line; a low one counts with its neighbour.
Box facingBox(const WordChunk& word, const WordChunk* neighbour) {
    Box box = word.box;
    if (neighbour && topToBottom(box) < pageLimits().smallestTextHeight) Box_Union(box, neighbour->box);
    return box;
}

bool faceEachOther(const TextLine& left, const TextLine& right) {
    const Box a = facingBox(*left.lastWord, left.lastWord->prev),
              b = facingBox(*right.firstWord, right.firstWord->next);
    return a.top <= b.bottom && b.top <= a.bottom;
}

bool mayJoin(const TextLine& line, const TextLine& other) {
    if (&line == &other || other.estimate || other.flags & LineFlag::WholeGroup || !other.firstWord ||
        (line.partOf && line.partOf == other.partOf) || other.firstWord->region != line.firstWord->region ||
        other.box.bottom <= line.box.top) {
        return false;
    }
    const int lesser = std::min(topToBottom(line.box), topToBottom(other.box));
    const int greater = std::max(topToBottom(line.box), topToBottom(other.box));
    return lesser <= pageLimits().smallestTextHeight || 2 * lesser >= greater;
}

// A price or a page number may stand at any distance, behind dots that were too fine to be kept.
bool reaches(const TextLine& left, const TextLine& right) {
    const int inch = Eng_Page().xDpi, gap = right.box.left - left.box.right;
    return gap > 0 && (gap < 2 * inch || Box_Width(right.box) < inch);
}

struct Partners {
    TextLine *left = nullptr, *right = nullptr;
};

Partners findPartners(const TextLine& line) {
    Partners found;
    for (TextLine* other = Ln_FirstRawLine(); other; other = other->next) {
        if (other->box.top >= line.box.bottom || !mayJoin(line, *other)) continue;
        if (reaches(*other, line)) {
            const bool isNearer = !found.left || found.left->box.right <= other->box.right;
            if (isNearer && faceEachOther(*other, line)) found.left = other;
        } else if (reaches(line, *other)) {
            const bool isNearer = !found.right || found.right->box.left >= other->box.left;
            if (isNearer && faceEachOther(line, *other)) found.right = other;
        }
    }
    return found;
}

// The partner's words move over; its record goes.
void takeWords(TextLine& line, TextLine* partner, bool toTheLeft) {
    WordChunk* first = toTheLeft ? partner->firstWord : line.firstWord;
    WordChunk* last = toTheLeft ? line.lastWord : partner->lastWord;
    WordChunk* seamLeft = toTheLeft ? partner->lastWord : line.lastWord;
    WordChunk* seamRight = toTheLeft ? line.firstWord : partner->firstWord;
    seamLeft->next = seamRight;
    seamRight->prev = seamLeft;
    line.firstWord = first;
    line.lastWord = last;
    partner->firstWord = partner->lastWord = nullptr;
    if (!line.partOf) line.partOf = partner->partOf;
    Ln_UnlinkRawLine(partner);
    Ln_AdoptWords(&line);
    Ln_FreeLine(partner);
    Ln_CutWords(line);
    Ln_AdoptWords(&line);
}

} // namespace

void Ln_JoinSideways(TextLine& line) {
    for (;;) {
        const Partners partners = findPartners(line);
        if (partners.left) takeWords(line, partners.left, true);
        if (partners.right) takeWords(line, partners.right, false);
        if (!partners.left && !partners.right) return;
    }
}

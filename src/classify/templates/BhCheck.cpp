#include "classify/templates/BhCheck.h"

#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkProfiles.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

// The lowest ink of each column, in rows from the top of the box.
using ColumnEnds = std::vector<int>;

ColumnEnds lowestInk(const SChunk& chunk) {
    ColumnEnds ends;
    for (const InkExtent& column : Blob_ColumnExtremes(chunk))
        ends.push_back(column.hasInk() ? column.max - chunk.box.top : 0);
    return ends;
}

int strokeHeight(int strokeWidth) {
    const PageGeometry& page = Eng_Page();
    const int xDpi = std::max(page.xDpi, 1);
    return (page.yDpi * strokeWidth + xDpi / 2) / xDpi;
}

// h: the bottom is open between the stem and the right leg.
bool Cls_BhTestA(const ColumnEnds& ends, int height, int strokeWidth) {
    const int last = int(ends.size()) - 1, limit = last - strokeWidth / 2, half = (strokeWidth + 1) / 2;
    int stem = 0;
    while (stem < last && ends[size_t(stem)] < height - 1 - (height - 1) / 8) ++stem;
    if (stem >= limit) return false;
    int edge = stem; // the last column before the drop to the right leg
    while (edge < limit && ends[size_t(edge) + 1] - ends[size_t(edge)] <= (height + 3) / 8) ++edge;
    if (edge >= limit || edge == 0) return false;

    const int bottom = height - (strokeHeight(strokeWidth) + 1) / 2 - 1;
    bool isOpen = false;
    for (int column = std::max(stem + 1, edge - half), run = 0; column < std::max(last, edge + 1); ++column) {
        if (ends[size_t(column)] > bottom) {
            run = 0;
            if (column > edge) break;
        } else if (++run >= half) {
            isOpen = true;
            if (column >= edge) break;
        }
    }
    return isOpen;
}

// b: the right side ends above the bottom.
bool Cls_BhTestB(const ColumnEnds& ends, int height, int strokeWidth) {
    const int columns = int(ends.size()), rise = std::max(height / 16, 2);
    const auto rightSide = ends.begin() + std::max(columns - strokeWidth - 1, 0);
    const auto raised = std::count_if(rightSide, ends.end(), [&](int end) { return height - 1 - end >= rise; });
    return raised >= strokeWidth - (strokeWidth + 2) / 4;
}

}

int Cls_ResolveBh(SChunk* chunk) {
    const int score = bestScore(*chunk);
    if (!score || chunk->strokeWidth < 1 || (chunk->guesses->name[0] != 'b' && chunk->guesses->name[0] != 'h'))
        return score;
    const ColumnEnds ends = lowestInk(*chunk);
    const int height = Box_Height(chunk->box);
    Guess *b = Lex_FindGuessByName(chunk, "b"), *h = Lex_FindGuessByName(chunk, "h");
    const bool isOpenBelow = Cls_BhTestA(ends, height, chunk->strokeWidth);
    const bool isRoundedOff = Cls_BhTestB(ends, height, chunk->strokeWidth);
    // A bowl with a gap from thin print shows both signs, and so does a leg that curls: then the readings stay.
    if (isOpenBelow && !isRoundedOff) Sc_PromoteGuess(chunk, h, b, 'h');
    if (isRoundedOff && !isOpenBelow) Sc_PromoteGuess(chunk, b, h, 'b');
    return score;
}

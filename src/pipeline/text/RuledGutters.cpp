/*
 * Finds gutters in the narrow gap between two groups of level rulings, the first ending at one
 * edge and the second beginning at another. Each pair of neighbouring rulings stands for the
 * groups flush with it. These yield a gutter if at least two rulings on either side have no
 * counterpart at their height and no print lies between the groups. Boxes are compared at level 1
 * and brought to the page's scale at the end.
 */
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/PageWhite.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

bool areFlush(int a, int b) { return std::abs(a - b) <= 2; }

std::vector<Box> flushWith(const Box& ruling, int Box::*side, const std::vector<Box>& rulings) {
    std::vector<Box> flush;
    std::ranges::copy_if(rulings, std::back_inserter(flush),
                         [&](const Box& other) { return areFlush(other.*side, ruling.*side); });
    return flush;
}

// The rulings of a table are level in all its columns.
bool haveOwnHeights(const std::vector<Box>& rulings, const std::vector<Box>& others) {
    return std::ranges::count_if(rulings, [&](const Box& ruling) {
               return std::ranges::none_of(others, [&](const Box& other) { return areFlush(other.top, ruling.top); });
           }) > 1;
}

} // namespace

std::vector<WhiteLane> guttersBetweenRulings(const Bitmap& levelRulings, const Bitmap& print) {
    const int inch = Eng_Page().xDpi >> Pg_ScaleLevelX(1);
    std::vector<Box> rulings = piecesOf(levelRulings);
    std::erase_if(rulings, [&](const Box& ruling) { return widthOf(ruling) < inch; }); // as those above sums
    std::vector<WhiteLane> gutters;
    for (const Box& left : rulings)
        for (const Box& right : rulings) {
            constexpr int rim = 2; // of a ruling
            // Rulings that end at 100 and begin at 110 leave 102 to 108, 7 pixels. Where they
            // overlap, or stand in reverse order, left passes right and the pair drops out.
            const Box gap{.left = left.right + rim, .right = right.left - rim};
            if (gap.left > gap.right || 4 * Box_Width(gap) > inch) continue;
            const std::vector<Box> before = flushWith(left, &Box::right, rulings),
                                   behind = flushWith(right, &Box::left, rulings);
            // Each group holds at least the ruling it was sought for, so [0] exists. Going on only
            // from the first of both groups keeps one gutter from being found again for further
            // pairs.
            const bool isSeen = before[0].top != left.top || behind[0].top != right.top;
            if (isSeen || !haveOwnHeights(before, behind) || !haveOwnHeights(behind, before)) continue;
            Box white = boxAround(before);
            Box_Union(white, boxAround(behind));
            white.left = gap.left;
            white.right = gap.right;
            if (Bm_IsEmpty(partOf(print, white))) gutters.push_back(uncrossedLane(Pg_BoxOnPage(white, 1)));
        }
    return gutters;
}

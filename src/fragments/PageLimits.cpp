/*
 * Keeps one set of limits for the current page. Ln_GroupingPageLimits overwrites it in place, so
 * references from pageLimits() show the new values, and it also passes the join gap and the fetch
 * retries on to the run scanner.
 */
#include "fragments/PageLimits.h"

#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "fragments/PageLimitSetup.h"
#include "fragments/RunScanner.h"

#include <algorithm>

namespace {

PageLimits limits;

// Below these resolutions small print is only a few pixels high, and specks are as tall.
int leastTextHeight(int yDpi) { return yDpi <= 150 ? 3 : yDpi <= 200 ? 7 : 1; }

} // namespace

const PageLimits& pageLimits() { return limits; }

void Ln_GroupingPageLimits(int xDpi, int yDpi) {
    const int smallestType = Eng_GetParam(Param::SmallestType), largestType = Eng_GetParam(Param::LargestType);
    int height = smallestType * yDpi / 152, width = smallestType * xDpi / 288;
    // Set before the correction for tiny print, which therefore leaves rules alone.
    limits.smallestRuleWidth = std::max(width, 4);
    // Width shrinks in proportion: height 20, width 10 and ofPage 10 give width 5. As ofPage is
    // positive and below height, the divisor cannot be zero.
    if (const int ofPage = Eng_Page().letterHeight / 2; ofPage > 0 && ofPage < height) { // tiny print
        width = width * ofPage / height;
        height = ofPage;
    }
    limits.smallestTextHeight = std::max(height, leastTextHeight(yDpi));
    limits.smallestLetterWidth = std::max(width, 4);
    limits.largestCharacterHeight = largestType * yDpi * 11 / 720;
    limits.closeGap = xDpi * 3 / 8;
    limits.largeHeight = limits.largestCharacterHeight + limits.largestCharacterHeight / 2;
    limits.longStroke = 4 * largestType * xDpi / 360;
    limits.largeWidth = 2 * limits.longStroke;
    limits.shortRun = float(xDpi) * 0.010833333F;
    // Stays at least 1 even where the division gives 0.
    limits.bucketWidth = std::max(2 * xDpi / 3, 1);
    Frag_SetJoinGap(std::max(yDpi / 2, limits.largestCharacterHeight));
    Frag_SetFetchRetries(yDpi / 64);
}

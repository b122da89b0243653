/*
 * Compares the wide body texts that have no wide text beside them with all wide body texts, by
 * area and by the height they cover.
 */
#include "layout/regions/SingleFlow.h"

#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <limits>

namespace {

bool hasWideTextBeside(LA& la, const LATextRgn& text) {
    constexpr int brushing = 15;
    const Box content = la.stats.content();
    // A text whose space spans the whole content has nothing beside it, which saves the search.
    if (text.space.left <= content.left && text.space.right >= content.right) return false;
    // Neighbours that share only the outer 15 rows do not count; for a low text the range shrinks
    // to one row.
    const int firstRow = text.top + brushing, lastRow = std::max(text.bottom - brushing, firstRow);
    return std::ranges::any_of(la.regions.body(), [&](const LATextRgn* other) {
        const bool isInRows = other->top <= lastRow && other->bottom >= firstRow;
        return isInRows && other->isWide && (other->left < text.left || other->right > text.right);
    });
}

} // namespace

bool isSingleFlow(LA& la) {
    constexpr int leastArea = 75, leastHeight = 50; // percent
    int64_t area = 0, singleArea = 0, singleHeight = 0;
    int top = std::numeric_limits<int>::max(), bottom = 0;
    for (const LATextRgn* text : la.regions.body()) {
        if (!text->isWide) continue;
        top = std::min(top, text->top);
        bottom = std::max(bottom, text->bottom);
        if (text->type == TextType::CellTable) continue;
        area += text->area();
        if (hasWideTextBeside(la, *text)) continue;
        singleArea += text->area();
        singleHeight += text->height();
    }
    // Tables stretch the range from top to bottom but add no height: with 1000 rows in range and
    // 400 of single text, the result is 40 percent and fails.
    return area > 0 && singleArea * 100 / area >= leastArea && singleHeight * 100 / (bottom - top + 1) >= leastHeight;
}

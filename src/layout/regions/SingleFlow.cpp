#include "layout/regions/SingleFlow.h"

#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <limits>

void markSideNeighbours(LA& la) {
    constexpr int brushing = 15;
    const Box content = la.stats.content();
    for (LATextRgn* text : la.regions.body()) {
        text->links.hasTextBeside = text->links.hasWideBeside = false;
        if (!text->isWide || (text->space.left <= content.left && text->space.right >= content.right)) continue;
        const int firstRow = text->top + brushing, lastRow = std::max(text->bottom - brushing, firstRow);
        for (const LATextRgn* other : la.regions.body()) {
            const bool isInRows = other->top <= lastRow && other->bottom >= firstRow;
            if (!isInRows || (other->left >= text->left && other->right <= text->right)) continue;
            text->links.hasTextBeside = true;
            text->links.hasWideBeside |= other->isWide;
        }
    }
}

bool isSingleFlow(LA& la) {
    constexpr int leastArea = 75, leastHeight = 50; // percent
    markSideNeighbours(la);
    int64_t area = 0, singleArea = 0, singleHeight = 0;
    int top = std::numeric_limits<int>::max(), bottom = 0;
    for (const LATextRgn* text : la.regions.body()) {
        if (!text->isWide) continue;
        top = std::min(top, text->top);
        bottom = std::max(bottom, text->bottom);
        if (text->type == TextType::CellTable) continue;
        area += text->area();
        if (text->links.hasWideBeside) continue;
        singleArea += text->area();
        singleHeight += text->height();
    }
    return area > 0 && singleArea * 100 / area >= leastArea && singleHeight * 100 / (bottom - top + 1) >= leastHeight;
}

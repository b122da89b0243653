#include "layout/roles/RegionRoles.h"
void markWideRegions(LA& la) {
    constexpr int wideForPage = 20; // percent of the width of all text
    const int leastWidth = ((la.stats.text.right - la.stats.text.left + 1) * wideForPage + 50) / 100;
    for (LATextRgn* text : la.regions.text) text->isWide |= text->width() >= leastWidth;
}

void markRightMarginRegions(LA& la) {
    constexpr int mostWidth = 125, marginStart = 90; // percent of the page's width
    for (LATextRgn* text : la.regions.text)
        text->atRightMargin |= text->width() <= mostWidth && text->left >= la.stats.pageWidth * marginStart / 100;
}

/*
 * Stores for each band the id of a picture, or 0, that alone or with another nearly fills the
 * content's width between the previous band's bottom and this one's wideTop.
 */
#include "layout/order/ColumnStrips.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

constexpr int overhang = 10, intoText = 240, sideMargins = 150;

// The middle must lie above wideTop: at wideTop 1000, a picture from 900 to 1200 has its middle at
// 1050 and fails.
bool isAtHead(const LAPicRgn& picture, const LAColumn& band, int previousBottom) {
    return picture.top >= previousBottom - overhang && picture.bottom <= band.wideTop + intoText &&
           picture.verticalSum() / 2 < band.wideTop;
}

// Unclamped, the negative share of pictures standing apart would add their gap.
int widthTogether(const LARgn& a, const LARgn& b) { return a.width() + b.width() - std::max(sharedWidth(a, b), 0); }

// The lowest that is wide enough; else the wider of two that are so together.
int headPicture(LA& la, const LAColumn& band, int previousBottom) {
    const int leastWidth = la.stats.contentWidth() - sideMargins;
    const LAPicRgn *head = nullptr, *narrow = nullptr;
    for (const LAPicRgn& picture : la.regions.pictures()) {
        if (!isAtHead(picture, band, previousBottom)) continue;
        if (picture.width() >= leastWidth) {
            if (!head || picture.bottom > head->bottom) head = &picture;
        } else if (!head) {
            // Tested before narrow changes, or the picture would be paired with itself.
            const bool areWide = narrow && widthTogether(*narrow, picture) >= leastWidth;
            if (!narrow || picture.width() > narrow->width()) narrow = &picture;
            if (areWide) head = narrow;
        }
    }
    return head ? head->id : 0;
}

} // namespace

void findHeadPictures(LA& la) {
    int previousBottom = 0;
    for (LAColumn& band : la.bandColumns) {
        band.headPicture = headPicture(la, band, previousBottom);
        // Bounds the next band's search, so bands must run downwards.
        previousBottom = band.bottom;
    }
}

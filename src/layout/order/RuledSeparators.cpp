/*
 * Tells for each band with two or more columns whether upright rulings part them. Rulings that
 * count for the band are gathered into separators by their horizontal position, then the
 * separators that are long enough are counted against the number of gaps. The bands and their
 * columns must be set before; a band with fewer than two columns keeps the isRuled that it had.
 */
#include "layout/order/ColumnStrips.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

constexpr int leastHeight = 64, onePosition = 64;

struct Separator {
    int position, length;
};

bool partsBand(const LARulingRgn& ruling, const LAColumn& band) {
    const Box rows{.top = band.top, .bottom = band.bottom};
    // In a band 400 high, a ruling that is not free must share 200 of it.
    if (!ruling.isFree() && sharedHeight(ruling, rows) * 2 < band.height()) return false;
    return !ruling.inPicture && sharedHeight(ruling, rows) >= 1 && ruling.height() >= leastHeight;
}

// Between the middles of the leftmost and the rightmost text. Pieces of one line count as one.
std::vector<Separator> separators(const LA& la, int band) {
    // Without text in the band the bounds stay crossed, and no ruling lies between them.
    int first = la.stats.pageWidth, last = 0;
    for (const LATextRgn* text : la.regions.text) {
        if (text->band != band || !text->isTextLike()) continue;
        first = std::min(first, text->horizontalSum() / 2);
        last = std::max(last, text->horizontalSum() / 2);
    }
    std::vector<Separator> found;
    for (const LARulingRgn& ruling : la.regions.verticalRulings) {
        if (!partsBand(ruling, la.bandColumns[band]) || ruling.left <= first || ruling.right >= last) continue;
        // A ruling from 500 to 504 joins a separator at 440 to 564. The position stays that of the
        // first piece, only the length grows.
        const auto known = std::ranges::find_if(found, [&](const Separator& separator) {
            return ruling.left + onePosition >= separator.position && ruling.right - onePosition <= separator.position;
        });
        if (known != found.end())
            known->length += ruling.height();
        else
            found.push_back({ruling.horizontalSum() / 2, ruling.height()});
    }
    return found;
}

} // namespace

void findRuledSeparators(LA& la) {
    constexpr int leastPart = 10; // percent of the band's height
    for (int band = 0; band < la.bandCount; ++band) {
        LAColumn& columns = la.bandColumns[band];
        if (columns.columns.size() < 2) continue;
        const auto isLong = [&](const Separator& separator) {
            return separator.length * 100 >= columns.height() * leastPart;
        };
        // Three columns need two long separators.
        columns.isRuled = std::ranges::count_if(separators(la, band), isLong) >= int(columns.columns.size()) - 1;
    }
}

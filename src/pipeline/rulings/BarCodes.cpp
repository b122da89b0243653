/*
 * Gathers slim, filled pieces of the page into rows from left to right, and wipes out those rows
 * that have enough bars and enough black. Each bar is compared with the last bar of a row alone,
 * so the pieces have to be sorted by their left sides first. Rows that fail the test leave the
 * page as it was.
 */
#include "pipeline/rulings/BarCodes.h"

#include "engine/PageGeometry.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/components/PagePieces.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

namespace {

// From left to right
struct BarCode {
    std::vector<Box> bars;

    // Some may be missing, where digits of its number touch them.
    bool goesOnWith(const Box& bar) const {
        const Box& last = bars.back();
        const int height = Box_Height(bar), mostOff = height / 6;
        // A bar 60 high may follow after a gap of up to 60, with its ends up to 10 higher or lower
        // than those of the last bar.
        return bar.left - last.right <= height && std::abs(bar.top - last.top) <= mostOff &&
               std::abs(bar.bottom - last.bottom) <= mostOff;
    }

    // Rulings between columns are thin, and so many letters never are alike.
    bool isWhole() const {
        constexpr size_t fewest = 12;
        int black = 0;
        for (const Box& bar : bars) black += Box_Width(bar);
        // Twelve bars 3 wide make 36 black, enough for a span of up to 180.
        return bars.size() >= fewest && 5 * black >= bars.back().right - bars.front().left;
    }

    // Medians keep a few longer bars from stretching the box.
    Box box() const {
        std::vector<int> tops, bottoms;
        for (const Box& bar : bars) {
            tops.push_back(bar.top);
            bottoms.push_back(bar.bottom);
        }
        return {
            .left = bars.front().left, .top = medianOf(tops), .right = bars.back().right, .bottom = medianOf(bottoms)};
    }
};

}

RectList takeBarCodes(Bitmap& page) {
    const int lowest = Eng_Page().yDpi / 8;
    std::vector<Box> bars;
    forEachPieceOnPage(imageRows(page), [&](const FoundComponent& piece) {
        const bool isFilled = 4 * int64_t(piece.pixels) >= 3 * int64_t(piece.width) * piece.height; // no letter
        if (piece.height >= lowest && 3 * piece.width <= piece.height && isFilled) bars.push_back(boxOf(piece));
        return 0;
    });
    std::ranges::stable_sort(bars, {}, &Box::left);
    std::vector<BarCode> codes;
    for (const Box& bar : bars) {
        // Bars of codes that stand one above the other come mixed in this order, so all rows stay
        // open and the ends of a bar tell where it belongs.
        const auto code = std::ranges::find_if(codes, [&](const BarCode& known) { return known.goesOnWith(bar); });
        if (code != codes.end())
            code->bars.push_back(bar);
        else
            codes.push_back({{bar}});
    }
    std::erase_if(codes, [](const BarCode& code) { return !code.isWhole(); });
    RectList boxes;
    for (const BarCode& code : codes) {
        const Box box = boxes.emplace_back(code.box());
        // Clears the full width, so bars that were missed go as well, as far as they lie in the
        // box.
        for (int y = box.top; y <= box.bottom; y++) Bm_ClearBitRange(page.row(y), box.left, box.right);
    }
    return boxes;
}

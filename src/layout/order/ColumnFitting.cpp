/*
 * Narrows and moves the strips of a band to suit the page's content. While two or more are far too
 * wide together, the narrowest goes and the band's texts are renumbered; a smaller excess shrinks
 * all by one percentage. The first strip is read unchecked, so there has to be one.
 */
#include "layout/order/ColumnStrips.h"
#include <algorithm>
#include <numeric>

namespace {

using Strips = std::vector<ColumnStrip>;

constexpr int gap = 20;

int nextLeft(const Strips& strips, size_t column) { return strips[column - 1].left + strips[column - 1].width + gap; }

// How much narrower the columns have to be to stand side by side
int excessPercent(const LA& la, const Strips& strips) {
    constexpr int most = 75;
    const int total = std::accumulate(strips.begin(), strips.end(), 0,
                                      [](int sum, const ColumnStrip& strip) { return sum + strip.width; });
    // Three columns of 300, the first at 100, with content up to 1000 give 100 + 900 + 40 - 1000 =
    // 40, which is 4 percent of 900.
    const int excess = strips[0].left + total + gap * (int(strips.size()) - 1) - la.stats.content().right;
    return excess < 1 ? 0 : int(std::min<int64_t>((int64_t{excess} * 100 + total / 2) / total, most));
}

void dropNarrowest(LA& la, int band, Strips& strips) {
    const auto narrowest = std::ranges::min_element(strips, {}, &ColumnStrip::width);
    const int column = int(narrowest - strips.begin());
    if (column == 0) strips[1].left = strips[0].left;
    strips.erase(narrowest);
    // Without column 2 its texts go to 1 and those of 3 to 2; without column 0 its texts stay and
    // those of 1 join them.
    for (LATextRgn* text : la.regions.text)
        if (text->band == band && text->column >= column) text->column = std::max(text->column - 1, 0);
}

void separate(Strips& strips) {
    for (size_t column = 1; column < strips.size(); ++column)
        strips[column].left = std::max(strips[column].left, nextLeft(strips, column));
}

void moveInside(const LA& la, Strips& strips) {
    int overrun = strips.back().left + strips.back().width - la.stats.content().right - 1;
    if (overrun < 1) return;
    int moved = 0;
    for (size_t column = 1; column < strips.size(); ++column) {
        // The left neighbour has moved already, so the white it left behind counts as room here.
        moved = std::min(overrun, strips[column].left - nextLeft(strips, column));
        strips[column].left -= moved;
    }
    strips[0].left = std::max(strips[0].left - (overrun - moved), 0);
    separate(strips);
}

} // namespace

void fitColumns(LA& la, int band, Strips& strips) {
    constexpr int mostShrinking = 20; // percent
    while (strips.size() >= 2 && excessPercent(la, strips) > mostShrinking) dropNarrowest(la, band, strips);
    if (const int percent = excessPercent(la, strips))
        for (size_t column = 0; column < strips.size(); ++column) {
            strips[column].width = strips[column].width * (100 - percent) / 100;
            if (column > 0) strips[column].left = nextLeft(strips, column);
        }
    // Has to come before moveInside, where overlapping strips would give negative room and shift a
    // strip to the right.
    separate(strips);
    moveInside(la, strips);
}

/*
 * Takes the page's size from a box, both edges included and never below 1, and looks up band
 * columns with a range check.
 */
#include "layout/LA.h"

#include <algorithm>

LA::LA(PageAccessTable& page) : LA(page, page.GetPageBox()) {}

LA::LA(PageAccessTable& page, const Box& box) : page(page) {
    stats.pageWidth = std::max(box.right - box.left + 1, 1);
    stats.pageHeight = std::max(box.bottom - box.top + 1, 1);
}

const LAColumn* LA::bandColumn(int band) const {
    return band >= 0 && band < int(bandColumns.size()) ? &bandColumns[band] : nullptr;
}

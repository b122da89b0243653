#include "layout/LA.h"

#include <algorithm>

LA::LA(PageAccessTable& page) : page(page) {
    const Box box = page.GetPageBox();
    stats.pageWidth = std::max(box.right - box.left + 1, 1);
    stats.pageHeight = std::max(box.bottom - box.top + 1, 1);
}

const LAColumn* LA::bandColumn(int band) const {
    return band >= 0 && band < int(bandColumns.size()) ? &bandColumns[band] : nullptr;
}

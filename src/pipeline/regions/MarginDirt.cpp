#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>

namespace {

// Shadows and worn edges stand upright along a side of the page.
bool isUprightStripAtSide(int zone) {
    const PageGeometry& page = Eng_Page();
    const Box& box = outlineOf(zone).box;
    const int margin = page.xDpi / 10;
    const bool isAtSide = box.left < margin || box.right >= page.width - margin;
    return isAtSide && widthOf(box) < page.xDpi && heightOf(box) > 2 * widthOf(box) && heightOf(box) > page.yDpi / 2;
}

// Print has lines of one height, or wider than high as sums are that a pen has marked; dirt has not.
bool isPrint(std::vector<PrintLine> lines) {
    const int usual = usualHeight(lines);
    std::erase_if(lines, [&](const PrintLine& line) { return 3 * heightOf(line) < usual; }); // specks
    const auto isLine = [&](const PrintLine& line) {
        return widthOf(line) > heightOf(line) || 4 * std::abs(heightOf(line) - usual) <= usual + 4;
    };
    return 4 * std::ranges::count_if(lines, isLine) >= 3 * ptrdiff_t(lines.size());
}

} // namespace

void dropMarginDirt(RegionMerger& merger) {
    for (const int zone : Obj_Handles(Select::Zone))
        if (isUprightStripAtSide(zone) && !isPrint(merger.printOf(zone).lines)) merger.drop(zone);
}

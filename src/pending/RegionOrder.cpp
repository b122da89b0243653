// Until the layout is analysed: regions are read in the order of the white cuts between them, a white column before a
// white row.

#include "engine/ObjectTable.h"
#include "layout/LayoutAnalysis.h"

#include <algorithm>

namespace {

using Handles = std::vector<int>;
using Side = int Rect::*;

const Rect& boxOf(int handle) { return Obj_At(handle)->outline.box; }

// Sorts the regions and gives the place of the widest white between them; the end when there is none.
Handles::iterator widestCut(Handles& regions, Side start, Side end) {
    std::stable_sort(regions.begin(), regions.end(), [&](int a, int b) { return boxOf(a).*start < boxOf(b).*start; });
    int reached = boxOf(regions.front()).*end, widest = 0;
    auto cut = regions.end();
    for (auto next = regions.begin() + 1; next != regions.end(); ++next) {
        const int white = boxOf(*next).*start - reached;
        if (white > widest) widest = white, cut = next;
        reached = std::max(reached, boxOf(*next).*end);
    }
    return cut;
}

Handles inOrder(Handles regions) {
    if (regions.size() < 2) return regions;
    auto cut = widestCut(regions, &Rect::left, &Rect::right);
    if (cut == regions.end()) cut = widestCut(regions, &Rect::top, &Rect::bottom);
    if (cut == regions.end()) return regions;
    Handles first = inOrder({regions.begin(), cut});
    const Handles rest = inOrder({cut, regions.end()});
    first.insert(first.end(), rest.begin(), rest.end());
    return first;
}

} // namespace

void La_AnalysePage() {
    int order = 0;
    for (const int handle : inOrder(Obj_Handles(Select::Zone))) Obj_SetAttr(handle, ObjectAttribute::Order, ++order);
}

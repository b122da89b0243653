/*
 * Keeps the regions of a page, their reading order and the chains in which texts continue one
 * another. Regions live in deques that only grow at the end here, so the pointers in text, order
 * and links stay valid while regions are added. Removing a text takes its pointers off the lists
 * but leaves the object in its store.
 */
#include "layout/regions/RegionLists.h"

#include "imaging/rects/BoxUnion.h"

#include <algorithm>

namespace {

template<class Regions> auto* regionWithId(Regions& regions, int id) {
    const auto found = std::ranges::find(regions, id, &LARgn::id);
    return found == regions.end() ? nullptr : &*found;
}

} // namespace

TextList fromTop(TextList texts) {
    std::ranges::stable_sort(texts, {}, &LATextRgn::top);
    return texts;
}

Box extentOf(const TextList& texts) {
    Box extent;
    for (const LATextRgn* text : texts) Box_Union(extent, *text);
    return extent;
}

LATextRgn& LaRegionLists::addText(LATextRgn region) {
    return *text.emplace_back(&textStore_.emplace_back(std::move(region)));
}

// The table is stored in tables and only pointed to from text, so tableById still finds it after
// removeText.
LATableRgn& LaRegionLists::addTable(LATableRgn region) {
    LATableRgn& table = tables.emplace_back(std::move(region));
    text.push_back(&table);
    return table;
}

LAPicRgn* LaRegionLists::pictureById(int id) { return regionWithId(allPictures, id); }
LATableRgn* LaRegionLists::tableById(int id) { return regionWithId(tables, id); }

void LaRegionLists::appendToOrder(LATextRgn& region) {
    order.push_back(&region);
    if (!region.isTextLike()) lastBeforeBody_ = &region;
}

bool LaRegionLists::isInOrder(const LATextRgn& region) const {
    return std::ranges::find(order, &region) != order.end();
}

void LaRegionLists::truncateOrder() {
    // When no region other than text was appended, the search fails and the whole order is
    // cleared.
    const auto last = std::ranges::find(order, lastBeforeBody_);
    order.erase(last == order.end() ? order.begin() : last + 1, order.end());
}

// The links of other texts are cleaned as well, but next is left alone, since link calls this for
// a region that has just become part of a chain.
void LaRegionLists::removeFromOrder(LATextRgn& region) {
    std::erase(order, &region);
    for (LATextRgn* other : text)
        for (TextList* list : {&other->links.above, &other->links.visited, &other->links.below})
            std::erase(*list, &region);
}

void LaRegionLists::removeText(LATextRgn& region) {
    removeFromOrder(region);
    // What followed the region is not hooked up again here; a caller that wants to keep it must
    // take the region out of its chain first.
    for (LATextRgn* other : text)
        if (other->links.next == &region) other->links.next = nullptr;
    std::erase(text, &region);
    region.isRemoved = true;
}

LATextRgn& chainHead(LaRegionLists& lists, LATextRgn& region) {
    LATextRgn* head = &region;
    // The walk back takes at most as many steps as there are texts, so a ring cannot hold it
    // forever.
    for (size_t steps = 0; head->links.isContinuation && steps < lists.text.size(); ++steps) {
        const auto before = std::ranges::find_if(lists.text, [&](LATextRgn* one) { return one->links.next == head; });
        if (before == lists.text.end()) break;
        head = *before;
    }
    return *head;
}

LATextRgn& chainTail(LATextRgn& region) {
    LATextRgn* tail = &region;
    while (tail->links.next && tail->links.next != &region) tail = tail->links.next;
    // If the chain leads back to the region it has no end, and the region itself is returned.
    return tail->links.next ? region : *tail;
}

void mergePictures(LAPicRgn& kept, LAPicRgn& gone) {
    kept.unite(gone);
    gone.isMerged = true;
}

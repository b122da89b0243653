/*
 * Keeps the places of ink that is no text and answers whether other fragments lie near one.
 * Fragments are reduced to boxes, close ones are joined along the row, and each box is then merged
 * into the places kept before, of which it may swallow several. The fragments themselves are
 * destroyed on the way, so a caller must not use them afterwards.
 */
#include "lines/finder/InkSetAside.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "fragments/RunScanner.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "lines/flow/RecognitionRun.h"

#include <algorithm>
#include <cstdint>

namespace {

int margin() { return Eng_Page().xDpi / 30; }

Box widened(const Box& box) {
    const int by = margin();
    return {.left = box.left - by, .top = box.top - by, .right = box.right + by, .bottom = box.bottom + by};
}

bool isSmall(const Box& box) { return topToBottom(box) < margin() && leftToRight(box) < margin(); }

int64_t area(const Box& box) { return int64_t(topToBottom(box)) * leftToRight(box); }

// Two large places with little between them are one.
bool fillTheirUnion(const Box& a, const Box& b) {
    Box both = a;
    Box_Union(both, b);
    // With two areas of 10000 each, a union of 25000 passes, since 15000 is less than 30000; a
    // union of 40000 fails.
    return area(both) - area(a) < 3 * area(b) && area(both) - area(b) < 3 * area(a);
}

// Whether a region of the page begins or ends between the two.
bool areKeptApart(const Box& added, const Box& listed) {
    const int slack = Eng_Page().xDpi / 10;
    // Compares columns only; which of the two places lies higher is asked below.
    const auto reachesInto = [slack](const Box& ink, const Box& region) {
        return ink.left < region.right - slack && ink.right > region.left + slack;
    };
    return std::ranges::any_of(Obj_Handles(Select::Any), [&](int handle) {
        const RegionObject* object = Obj_At(handle);
        if (!object || object->objectClass == Select::Internal) return false;
        const Box& region = object->outline.box;
        const bool isBeside = listed.left < region.left || listed.right > region.right;
        return (reachesInto(added, region) && isBeside && listed.top < added.top) ||
               (reachesInto(listed, region) && added.top < listed.top);
    });
}

// Shadows at the page's edges and thin scraps of strokes say nothing about pictures.
bool tellsNothing(const ScanFragment& fragment) {
    const Box& box = fragment.box;
    const int edge = Eng_Page().xDpi / 2;
    if (box.left < edge || box.right > Eng_Page().width - edge) return true;
    // A box area of 5000 with 400 pixels of ink gives 12 and is skipped; the lower bound of 1
    // avoids a division by zero.
    return fragment.flags & FragFlag::FreedFromStroke &&
           int64_t(Box_Height(box)) * Box_Width(box) / std::max(fragment.ink, 1) > 10;
}

// Of ink that its region cuts off, only the cut counts: the rest may stand in the next region and look like letters.
Box placeOf(const ScanFragment& fragment) {
    Box place = fragment.box;
    if (fragment.flags & FragFlag::Unfinished) place.top = place.bottom;
    return place;
}

} // namespace

Box boxOf(const FragmentRow& fragments) {
    Box box;
    Box_SetEmpty(box);
    for (const ScanFragment* fragment : fragments) Box_Union(box, fragment->box);
    return box;
}

void InkSetAside::Ln_AddToSegmentList(const FragmentRow& fragments) {
    if (!fragments.empty()) currentRun().lost(boxOf(fragments), "drawing");
    const int joiningGap = Eng_Page().xDpi / 9;
    std::vector<Box> added;
    for (ScanFragment* fragment : fragments) {
        if (!tellsNothing(*fragment)) {
            const Box place = placeOf(*fragment);
            // The row is ordered by left edge, so it is compared with the last box alone. At 300
            // dpi gaps up to 33 pixels are closed.
            if (!added.empty() && place.left - added.back().right <= joiningGap)
                Box_Union(added.back(), place);
            else
                added.push_back(place);
        }
        // Fragments that tell nothing are destroyed as well, since the whole row was handed over.
        Frag_DestroyFragment(fragment);
    }
    for (const Box& box : added) Ln_MergeIntoSegmentList(box);
}

void InkSetAside::Ln_MergeIntoSegmentList(Box added) {
    Box reach = widened(added);
    for (size_t i = places.size(); i-- > 0;) {
        const Box& listed = places[i];
        if (!Rect_Intersects(listed, reach)) continue;
        if (Box_Contains(listed, added)) return;
        const bool isInside = Box_Contains(added, listed);
        const bool merge = isInside || isSmall(added) || isSmall(listed) ||
                           (fillTheirUnion(added, listed) && !areKeptApart(added, listed));
        if (!merge) continue;
        // The union must come before the erase, because listed refers to the erased element.
        Box_Union(added, listed);
        places.erase(places.begin() + i);
        if (isInside) continue;
        // The grown box may now touch places already passed over, so the walk starts again from
        // the end. A place that was wholly inside changes nothing and needs no restart.
        reach = added;
        i = places.size();
    }
    places.push_back(added);
}

bool InkSetAside::Ln_IsNearSegment(const FragmentRow& fragments) const {
    const Box reach = widened(boxOf(fragments));
    return std::ranges::any_of(places, [&](const Box& place) { return Rect_Intersects(place, reach); });
}

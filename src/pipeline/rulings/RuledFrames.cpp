// What stands between level rulings in a part of the page, as a table or list in its column, is one region with them.

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/RowsOrTexts.h"

#include <algorithm>
#include <cstdlib>

namespace {

const auto& boxOf(int region) { return outlineOf(region).box; }
bool isUpright(int region) { return Obj_At(region)->objectClass == Select::VerticalRuling; }

bool mayPair(const Box& upper, const Box& lower) {
    return std::abs(Box_Width(upper) - Box_Width(lower)) <= Eng_Page().xDpi / 5 &&
           8 * std::abs(lower.left - upper.left) < lower.top - upper.top;
}

// No grid or picture
bool isPrint(int region) {
    return Obj_At(region)->objectClass == Select::Zone && Obj_At(region)->type != ObjectType::TextZone;
}

// White from one entry down to the next
int highestGap(std::vector<Box> entries) {
    std::ranges::stable_sort(entries, {}, &Box::top);
    int highest = 0, reach = entries[0].bottom;
    for (const Box& entry : entries) {
        highest = std::max(highest, entry.top - reach);
        reach = std::max(reach, entry.bottom);
    }
    return highest;
}

// From the frame down to the next ruling there are entries, maybe with uprights between them, and nothing sticks out.
bool goesOn(const Box& frame, const Box& ruling, RegionMerger& merger) {
    const PageGeometry& page = Eng_Page();
    const int down = page.yDpi / 5;
    std::vector<Box> entries;
    int uprights = 0;
    bool hasText = false;
    for (const int region : Obj_Handles({Select::Zone, Select::Picture, Select::VerticalRuling})) {
        const Box& box = boxOf(region);
        const int shared = std::min(box.bottom, ruling.top) - std::max(box.top, frame.top);
        if (shared <= page.yDpi / 20 || sharedColumns(box, frame) <= 0) continue;
        const int across = isUpright(region) ? -page.xDpi / 10 : page.xDpi / 10; // uprights at the sides close a frame
        const Box reach{.left = frame.left - across,
                        .top = frame.top - down,
                        .right = frame.right + across,
                        .bottom = ruling.top + down};
        if (!Box_Contains(reach, box)) return false;
        if (isUpright(region)) {
            uprights++;
            continue;
        }
        if (!isPrint(region)) return false;
        hasText |= merger.printOf(region).isText;
        entries.push_back(box);
    }
    // Long labels look like a text, but have uprights beside them.
    if (entries.empty() || (hasText && uprights < 2)) return false;
    entries.insert(entries.end(), {frame, ruling});
    return 2 * highestGap(entries) <= page.yDpi;
}

// From the ruling to the last one below entries; without any, the ruling itself
Box frameBelow(int ruling, const std::vector<int>& rulings, RegionMerger& merger) {
    Box frame = boxOf(ruling);
    for (const int other : rulings)
        if (Obj_At(other) && mayPair(boxOf(ruling), boxOf(other)) && goesOn(frame, boxOf(other), merger))
            Box_Union(frame, boxOf(other));
    return frame;
}

bool standsBesidePrint(const Box& frame) {
    return std::ranges::any_of(Obj_Handles(Select::Zone), [&](int zone) {
        return sharedRows(boxOf(zone), frame) > 0 && sharedColumns(boxOf(zone), frame) <= 0;
    });
}

// Texts or lists may stand side by side between the same rulings, too. Each line has a vote.
bool holdsRows(const Box& frame, RegionMerger& merger) {
    std::vector<PrintColumn> columns;
    for (const int zone : Obj_Handles(Select::Zone)) {
        if (!hasMiddleIn(boxOf(zone), frame)) continue;
        const ZonePrint& print = merger.printOf(zone);
        if (!print.lines.empty())
            columns.push_back({.lines = print.lines,
                               .box = boxAround(print.lines),
                               .lineHeight = usualHeight(print.lines),
                               .gutters = print.gutters});
    }
    float votes = 0;
    for (const PrintColumn& left : columns)
        for (const PrintColumn& right : columns)
            if (left.box.right < right.box.left && sharedRows(left.box, right.box) > 0)
                votes +=
                    float(std::min(left.lines.size(), right.lines.size())) * oddsOfRows(left, right, {.isEven = true});
    return votes >= 0;
}

} // namespace

void Zone_BuildRuledFrames(RegionMerger& merger) {
    const std::vector<int> rulings = Obj_Handles(Select::HorizontalRuling);
    for (const int ruling : rulings) {
        if (!Obj_At(ruling)) continue;
        const Box frame = frameBelow(ruling, rulings, merger);
        if (2 * topToBottom(frame) < Eng_Page().yDpi) continue; // a field, which stands in a row with others
        std::vector<int> parts = Obj_Handles({Select::Zone, Select::HorizontalRuling, Select::VerticalRuling});
        std::erase_if(parts, [&](int part) { return part == ruling || !hasMiddleIn(boxOf(part), frame); });
        const bool isTable = std::ranges::count_if(parts, isUpright) > 1;
        if ((!isTable && !standsBesidePrint(frame)) || !holdsRows(frame, merger)) continue;
        for (const int part : parts) merger.merge(ruling, part);
        const AttrEntry entries[] = {
            {.id = ObjectAttribute::Class, .value = Select::Zone},
            {.id = ObjectAttribute::Type, .value = isTable ? ObjectType::TextZone : ObjectType::Text}};
        Obj_SetAttrs(ruling, entries);
    }
}

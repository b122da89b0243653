#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"

#include <algorithm>
#include <cstdlib>

namespace {

const auto& boxOf(int region) { return outlineOf(region).box; }
bool isUprightRuling(int region) { return Obj_At(region)->objectClass == Select::VerticalRuling; }

bool mayPair(const Box& upper, const Box& lower) {
    return std::abs(Box_Width(upper) - Box_Width(lower)) <= Eng_Page().xDpi / 5 &&
           8 * std::abs(lower.left - upper.left) < lower.top - upper.top;
}

// From one to the next, across or down
int widestWhite(std::vector<Box> entries, int Box::*begin, int Box::*end) {
    if (entries.empty()) return 0;
    std::ranges::stable_sort(entries, {}, begin);
    int widest = 0, reach = entries[0].*end;
    for (const Box& entry : entries) {
        widest = std::max(widest, entry.*begin - reach);
        reach = std::max(reach, entry.*end);
    }
    return widest;
}

enum class Content { Rows, Part, Other }; // Part: of rows that go on below

Content contentBetween(const Box& upper, const Box& lower, RegionMerger& merger) {
    const PageGeometry& page = Eng_Page();
    const Box between{.left = upper.left, .top = upper.bottom, .right = upper.right, .bottom = lower.top};
    const int down = page.yDpi / 5;
    std::vector<Box> entries, texts;
    int uprights = 0;
    bool goesOn = false;
    for (const int region : regionsAndRulings()) {
        const Box& box = boxOf(region);
        if (sharedRows(box, between) <= page.yDpi / 20 || sharedColumns(box, between) <= 0) continue;
        const bool isUpright = isUprightRuling(region);
        const int across = isUpright ? -page.xDpi / 10 : page.xDpi / 10; // uprights at the sides close a frame
        if ((!isUpright && Obj_At(region)->objectClass != Select::Zone) || box.left < between.left - across ||
            box.right > between.right + across || box.top < between.top - down)
            return Content::Other;
        goesOn |= box.bottom > between.bottom + down;
        if (isUpright)
            uprights++;
        else
            (merger.printOf(region).isText ? texts : entries).push_back(box);
    }
    // Labels with leaders, which end below each other, look like a text.
    const bool areLabels = uprights > 1 && widestWhite(texts, &Box::left, &Box::right) <= 0;
    if (!texts.empty() && !areLabels) return Content::Other;
    entries.insert(entries.end(), texts.begin(), texts.end());
    const bool haveColumns = widestWhite(entries, &Box::left, &Box::right) > page.xDpi / 30;
    entries.insert(entries.end(), {upper, lower});
    if (2 * widestWhite(entries, &Box::top, &Box::bottom) > page.yDpi) return Content::Other;
    return goesOn || !haveColumns ? Content::Part : Content::Rows;
}

// From the ruling to the last one below rows; without any, to the ruling itself
Box frameBelow(int ruling, const std::vector<int>& rulings, RegionMerger& merger) {
    const Box& upper = boxOf(ruling);
    Box frame = upper;
    for (const int other : rulings) {
        if (!Obj_At(other) || !mayPair(upper, boxOf(other))) continue;
        const Content content = contentBetween(upper, boxOf(other), merger);
        if (content == Content::Other) break;
        if (content == Content::Rows) Box_Union(frame, boxOf(other));
    }
    return frame;
}

} // namespace

// Without uprights, rows that nothing stands beside come as well without a frame.
void Zone_BuildRuledFrames(RegionMerger& merger) {
    const std::vector<int> rulings = Obj_Handles(Select::HorizontalRuling);
    for (const int ruling : rulings) {
        if (!Obj_At(ruling)) continue;
        const Box frame = frameBelow(ruling, rulings, merger);
        if (2 * topToBottom(frame) < Eng_Page().yDpi) continue; // a field, which stands in a row with others
        const auto isBeside = [&](int zone) {
            return sharedRows(boxOf(zone), frame) > 0 && sharedColumns(boxOf(zone), frame) <= 0;
        };
        std::vector<int> parts = Obj_Handles({Select::Zone, Select::HorizontalRuling, Select::VerticalRuling});
        std::erase_if(parts, [&](int part) { return part == ruling || !hasMiddleIn(boxOf(part), frame); });
        const bool isTable = std::ranges::count_if(parts, isUprightRuling) > 1;
        if (!isTable && std::ranges::none_of(Obj_Handles(Select::Zone), isBeside)) continue;
        for (const int part : parts) merger.merge(ruling, part);
        const AttrEntry entries[] = {
            {.id = ObjectAttribute::Class, .value = Select::Zone},
            {.id = ObjectAttribute::Type, .value = isTable ? ObjectType::TextZone : ObjectType::Text}};
        Obj_SetAttrs(ruling, entries);
    }
}

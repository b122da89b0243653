#include "pipeline/regions/ZoneParting.h"

#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/outlines/OutlinePainting.h"

namespace {

Bitmap printOf(const RegionObject& zone, const Box& box, const Bitmap& large) {
    RectList rects = zone.outline.rects;
    for (Box& rect : rects) rect = movedBy(Pg_BoxAtLevel(rect, 2), -box.left, -box.top);
    const Bitmap print = partOf(large, box);
    Bitmap area = blankLike(print);
    Pg_PaintRectList(rects, area, 0, 0, 0, 0);
    return common(print, area);
}

std::vector<Box> partsOf(const RegionObject& zone, const PassImages& images) {
    if (zone.mark == ObjectMark::Inverted) return {};
    if (Obj_IsTextType(zone.handle)) return cellsWithTexts(images, zone.outline.box);
    const Box box = Pg_BoxAtLevel(zone.outline.box, 2);
    const Bitmap print = printOf(zone, box, images.page.large);
    std::vector<Box> parts = textsSideBySide(print);
    for (Box& part : parts) {
        constexpr int rim = 2;
        const Box ink = movedBy(Bm_InkBounds(partOf(print, part)), part.left, part.top);
        part = movedBy(clipped(grownBy(ink, rim), part), box.left, box.top);
    }
    return parts;
}

// It has the role of the whole, and its place among the columns of the page. 0: nothing of the zone lies there.
int newPartOf(const RegionObject& whole, const Box& part) {
    Outline outline{.rects = whole.outline.rects};
    Rect_ClipAll(outline.rects, Pg_BoxOnPage(part));
    if (outline.rects.empty()) return 0;
    const int type = Obj_IsTextType(whole.handle) ? ObjectType::Plain : whole.type;
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                 {.id = ObjectAttribute::Type, .value = type},
                                 {.id = ObjectAttribute::OutlineForm, .value = OutlineForm::Rectangles}};
    const int handle = Obj_SetAttrs(Select::NewHandle, entries, &outline);
    RegionObject& object = *Obj_At(handle);
    object.flags = whole.flags;
    if (!whole.layout) return handle;
    object.layout = std::make_shared<LayoutRecord>(*whole.layout);
    object.layout->values.flags &= ~LayoutFlag::Text;
    return handle;
}

} // namespace

void partZones(const PassImages& images) {
    std::vector<int> order;
    bool hasParts = false;
    for (const int zone : Obj_Handles(Select::ZonesInOrder)) {
        const std::vector<Box> parts = partsOf(*Obj_At(zone), images);
        if (parts.empty() || Obj_Handles(Select::Any).size() + parts.size() > highestCallerHandle) {
            order.push_back(zone);
            continue;
        }
        for (const Box& part : parts)
            if (const int handle = newPartOf(*Obj_At(zone), part)) order.push_back(handle);
        Obj_Delete(zone);
        hasParts = true;
    }
    if (!hasParts) return;
    for (const int picture : Obj_Handles(Select::Picture)) order.push_back(picture);
    for (int place = 0; const int handle : order) Obj_SetAttr(handle, ObjectAttribute::Order, ++place);
}

#include "engine/ObjectAttributes.h"

#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"

AttrSlot attributeSlot(RegionObject& object, int id) {
    switch (id) {
    case ObjectAttribute::Class: return &object.objectClass;
    case ObjectAttribute::Type: return &object.type;
    case ObjectAttribute::Stacking: return &object.stacking;
    case ObjectAttribute::CharSetSpec: return &object.charSetSpec;
    case ObjectAttribute::LexiconUse: return &object.lexiconUse;
    case ObjectAttribute::ImageCoding: return &object.imageCoding;
    case ObjectAttribute::Mark: return &object.mark;
    case ObjectAttribute::Order: return &object.order;
    case ObjectAttribute::ImageScale: return &object.imageScale;
    case ObjectAttribute::ImageXDpi: return &object.imageXDpi;
    case ObjectAttribute::ImageYDpi: return &object.imageYDpi;
    case ObjectAttribute::ImageDepth: return &object.imageDepth;
    case ObjectAttribute::StripRows: return &object.stripRows;
    case ObjectAttribute::Name: return &object.name;
    case ObjectAttribute::Label: return &object.label;
    case ObjectAttribute::Remark: return &object.remark;
    case ObjectAttribute::CutsNothing: return &object.cutsNothing;
    case ObjectAttribute::MarginSides: return &object.marginSides;
    case ObjectAttribute::ChainHead: return &object.chainHead;
    case ObjectAttribute::Flags: return &object.flags;
    case ObjectAttribute::ChainNext: return &object.chainNext;
    case ObjectAttribute::OutlineForm: return &object.outlineForm;
    default: return {};
    }
}

void fitBox(Outline& outline) {
    if (outline.rects.empty() && outline.corners.empty()) return;
    Box box;
    for (const Box& rect : outline.rects) Box_Union(box, rect);
    for (const Point& corner : outline.corners)
        Box_Union(box, {.left = corner.x, .top = corner.y, .right = corner.x, .bottom = corner.y});
    outline.box = box;
}

bool isValidOutline(const RegionObject& object) {
    return object.outlineForm != OutlineForm::Rectangles || Rect_AllValid(object.outline.rects);
}

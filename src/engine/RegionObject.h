#pragma once

// A zone, picture, ruling or other region of the page. The object table holds them.

#include "engine/AttrEntry.h"
#include "imaging/rects/Box.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct TextLine;
struct ObjectRunStats;
struct LayoutRecord;
struct ZoneRecord;
struct FragmentGroupList;
struct FragmentSource;
struct RunList;

namespace Select {
enum {
    NewHandle = 2511,
    Any = 3511,
    Excluded,
    Zone,
    Picture,
    VerticalRuling,
    HorizontalRuling,
    Internal,
    ZonesInOrder = 3520,
    ByStacking
};
}

namespace ObjectType {
enum {
    Plain,
    Text,
    TextCaption,
    Headline,
    TimeStamp,
    Drawing,
    Picture,
    Inset,
    Caption,
    Footer,
    Header,
    VerticalRuling,
    HorizontalRuling,
    Excluded,
    AddToMask,
    Undefined,
    ClassMaskZone,
    TextZone,
    Chained,
    Junctions = 20,
    Special
};
}

namespace ObjectFlag {
enum {
    WholePage = 0x100,
    FromCaller = 0x200,
    DropSpecks = 0x1000,
    NumberedItems = 0x2000,
    WordTaken = 0x4000,
    Finished = 0x8000
};
}

namespace OutlineForm {
enum { Corners = 1, Rectangles };
}

namespace ObjectMark {
enum { Plain, Inverted, MayHoldInverted };
}

namespace LexiconUse {
enum { Ordinary = 1, DoubtUnknownWords };
}

// The members of RegionObject that Obj_SetAttrs sets.
namespace ObjectAttribute {
enum {
    Class = 1,
    Type,
    Stacking,
    CharSetSpec = 5,
    LexiconUse,
    ImageCoding = 8,
    Mark,
    Order,
    ImageScale,
    ImageXDpi,
    ImageYDpi,
    ImageDepth,
    StripRows,
    Name,
    Label,
    Remark,
    CutsNothing,
    MarginSides,
    ChainHead,
    Flags = 27,
    ChainNext,
    OutlineForm = 33
};
}

// Either rectangles or corners
struct Outline {
    Box box;
    RectList rects;
    std::vector<Point> corners;
};

inline std::vector<Point> cornersOf(const Box& box) {
    return {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
}

// Sides on which the region reaches into the page's margin.
namespace MarginSide {
enum { Unmeasured = -1, None, Left, Right, Both };
}

struct RegionObject {
    int handle;
    Outline outline;
    int objectClass = Select::Zone, type, stacking = 1, order = 1;
    int charSetSpec = 1, lexiconUse = LexiconUse::Ordinary;
    int imageCoding = 1, imageScale = 100, imageXDpi = -1, imageYDpi = -1, imageDepth = 1, stripRows = 64;
    int mark, cutsNothing, marginSides = MarginSide::Unmeasured, chainHead = -1, chainNext, outlineForm;
    uint32_t flags;
    std::string name, label, remark; // the caller's: they go into the page text as they are
    TextLine* firstLine;
    std::shared_ptr<ObjectRunStats> runStats;
    std::shared_ptr<RunList> runSet; // rows reduced, columns not
    std::shared_ptr<LayoutRecord> layout;
    std::shared_ptr<ZoneRecord> zone;
    std::shared_ptr<FragmentGroupList> groups;
    std::shared_ptr<FragmentSource> components;
};

// Null when there is none. Read members directly; set numbers and the outline through Obj_SetAttrs.
RegionObject* Obj_At(int handle);

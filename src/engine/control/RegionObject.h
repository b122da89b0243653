#pragma once

// A zone, picture, ruling or other region of the page. The object table holds them.

#include "engine/control/AttrEntry.h"
#include "imaging/Rect.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct TextLine;
struct ZoneImageRecord;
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
    MaskArea,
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
enum { WholePage = 0x100, FromCaller = 0x200, DropSpecks = 0x1000, WordTaken = 0x4000, Finished = 0x8000 };
}

// An outline of form 2 has rectangles, one of form 1 corners.
struct Outline {
    Rect box;
    RectList rects;
    std::vector<Point> corners;
};

// The number behind a member is its attribute identifier.
struct RegionObject {
    int handle;
    Outline outline;
    int objectClass = Select::Zone /*1*/, type /*2*/, stacking = 1 /*3*/, charSetSpec = 1 /*5*/;
    int lexiconUse = 1 /*6; 2: doubt unknown words*/, imageCoding = 1 /*8*/,
        mark /*9; 1 inverted, 2 look for inverted areas*/, order = 1 /*10*/;
    int imageScale = 100 /*11*/, imageXDpi = -1 /*12*/, imageYDpi = -1 /*13*/, imageDepth = 1 /*14*/,
        stripRows = 64 /*15*/;
    int cutsNothing /*19*/, value20 = -1, chainHead = -1 /*21*/, chainNext /*28*/, outlineForm /*33*/;
    uint32_t flags /*27*/;
    std::string text16, text17, text18;
    TextLine* firstLine /*26*/;
    std::shared_ptr<ZoneImageRecord> image /*24*/;
    std::shared_ptr<ObjectRunStats> runStats /*29*/;
    std::shared_ptr<RunList> runSet /*30; rows reduced, columns not*/;
    std::shared_ptr<LayoutRecord> layout /*31*/;
    std::shared_ptr<ZoneRecord> zone /*32*/;
    std::shared_ptr<FragmentGroupList> groups /*34*/;
    std::shared_ptr<FragmentSource> components /*35*/;
};

// Null when there is none. Read members directly; set numbers and the outline through Obj_SetAttrs.
RegionObject* Obj_At(int handle);

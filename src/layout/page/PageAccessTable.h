#pragma once

// What layout analysis sees and changes of a page: its blocks, pictures and rulings, each by its number. Lengths are
// tenths of a millimetre. The pages are that of the engine's objects (ObjectTableAccess.h), the recognised one
// (PageModelAccess.h) and those of tests. An operation that a page lacks, or a number that names nothing, changes
// nothing and answers false, none or an empty list; so a table as it stands here is a page with nothing on it.

#include "engine/LayoutRecord.h"
#include "engine/ZoneRecord.h"
#include "imaging/rects/Box.h"
#include "layout/page/ObjectReading.h"

#include <optional>
#include <span>
#include <vector>

struct PageBlock {
    int id, kind = LayoutKind::Text;
    int zone = -1; // the table that it is a cell of; -1: none
};

struct PagePicture {
    int id;
    Box box;
};

// One that may part text: neither double nor in a text. x and y are its middle.
struct PageRule {
    int id;
    bool isHorizontal;
    int x, y, length, thickness;
};

// Unknown sizes are -1.
struct TextLook {
    int size = -1, textHeight = -1, strokeMeasure = -1;
    std::optional<bool> isBold;
    bool isSlanted = false;
    bool hasFixedPitch = true; // also where the pitch is unknown
};

struct LineEnds {
    int left, right;
};

struct PageWord {
    int line; // from 1
    Box box;
};

enum class SplitAt { Line, Column };

struct PageAccessTable {
    virtual ~PageAccessTable() = default;

    virtual Box GetPageBox() { return {}; }
    virtual std::vector<PageBlock> Blocks() { return {}; }
    virtual std::vector<PageRule> Rulings() { return {}; }
    virtual std::vector<PagePicture> Pictures() { return {}; }

    virtual std::optional<Box> GetBlockBox(int block) { return GetRegionBox(block); } // of its text
    virtual std::optional<Box> GetOuterBox(int block) { return GetRegionBox(block); } // with the borders around it
    virtual void SetOuterBox(int /*block*/, const Box&) {}
    virtual void SetBorders(int /*block*/, const Borders&) {}
    virtual std::optional<Box> GetRegionBox(int /*blockOrPicture*/) { return {}; }
    virtual void SetRegionBox(int /*blockOrPicture*/, const Box&) {}

    virtual bool IsMarkedBlock(int /*block*/) { return false; } // light on dark
    virtual bool IsTextBlock(int /*block*/) { return false; }
    virtual void SetTextBlock(int /*block*/, bool) {}
    virtual int GetBlockKind(int /*block*/) { return LayoutKind::Text; } // LayoutKind
    virtual void SetBlockKind(int /*block*/, int /*kind*/) {}
    virtual LayoutValues* GetBlockValues(int /*block*/) { return nullptr; } // kind, text flag and points have setters
    virtual void SetBlockPoints(int /*block*/, std::span<const ColumnSpan>) {}
    virtual int GetBlockAlignment(int /*block*/) { return 0; } // BlockAlignment
    virtual void SetBlockAlignment(int /*block*/, int) {}
    bool TestBlockFlag(int block, uint32_t flag);
    void SetBlockFlag(int block, uint32_t flag, bool on = true);

    virtual int GetBlockFont(int /*block*/) { return 0; } // of most of its lines; 0: no font is known
    virtual TextLook GetFontStyle(int /*font*/) { return {}; }
    virtual TextLook GetBlockFontInfo(int /*block*/) { return {}; }
    virtual int GetBlockLineCount(int /*block*/) { return 0; }
    virtual std::vector<LineEnds> Lines(int /*block*/) { return {}; }
    virtual std::vector<PageWord> Words(int /*block*/) { return {}; }

    virtual bool SetBlockOrderLink(int /*block*/, int /*zone*/) { return false; } // makes it a cell of that table
    virtual int BuildZoneList() { return -1; }                                    // a new table without cells
    virtual void FreeZoneRecord(int /*zone*/) {}                                  // its cells stay, as plain blocks
    virtual std::optional<ZoneRecord> GetZone(int /*zone*/) { return {}; }
    virtual void SetZone(const ZoneRecord&) {}
    int GetZoneFlags(int zone);             // the lowest that is set of 1, 2 and 4, else 8; 0 without a table
    void SetZoneFlags(int zone, int flags); // adds the one that GetZoneFlags would tell of these

    virtual void SetRulingStyle(int /*ruling*/, int /*gap*/, bool /*isInText*/) {}

    // The first takes in the second, or the others.
    virtual bool JoinBlocks(int /*first*/, int /*second*/) { return false; }
    virtual bool JoinBlockList(std::span<const int>) { return false; }

    // What stands behind the line, counted from 0, or right of the column goes to a new block.
    virtual std::optional<int> SplitBlock(int /*block*/, SplitAt, int /*position*/) { return {}; }

    virtual void DeleteBlock(int /*block*/) {}

    // Makes new blocks of words of others, one for each zone: a line for each call, and all blocks at the end.
    virtual bool MakeZoneRecord(int /*block*/, int /*zone*/, int /*firstWord*/, int /*lastWord*/) { return false; }
    virtual void FreeZoneRecords() {}
    virtual void ResetZoneRecords() {} // forgets them instead

    virtual void ExcludeBlock(int /*block*/) {} // it is no zone any more

    virtual std::optional<ObjectReading> QueryObject(int /*block*/) { return {}; } // what reading it alone gives

    // Blocks that are not named, and the pictures, follow.
    virtual void SetReadingOrder(std::span<const int> /*blocks*/) {}
};

#pragma once

// The recognised page: blocks, lines, words and characters. Lengths are tenths of a millimetre.

#include "engine/LayoutRecord.h"
#include "engine/ZoneRecord.h"
#include "pagetext/FontTableEntry.h"

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

struct TabEntry;
struct BlockEntry;
struct TabSetArray;
struct FuzzyAverage;
struct PageLine;
struct TextBlockRecord;

template<class T> struct Chain { T *first, *last; };

namespace GapFlag {
enum {
    NumberAfter = 0x1,
    TokenAfter = 0x2,
    NumberBefore = 0x4,
    TokenBefore = 0x8,
    AfterLabel = 0x10,
    Wide = 0x20,
    Tab = 0x40,
    Ruled = 0x80,
    InTable = 0x100
};
}

namespace FormatFlag {
enum {
    NumberFirst = 0x1,
    TokenFirst = 0x2,
    NotText = 0x4,
    InGroup = 0x8,
    KeptAlone = 0x10,
    Labelled = 0x100,
    Centred = 0x200,
    Underlined = 0x400,
    Italic = 0x800,
    Bold = 0x1000,
    Written = 0x2000,
    BesideLeft = 0x4000,
    BesideRight = 0x8000,
    AboveBox = 0x10000,
    BelowBox = 0x20000,
    EndsParagraph = 0x40000
};
}

namespace BlockState {
enum { Done = 0x2, LeftBox = 0x8, RightBox = 0x10, Interrupted = 0x20, NumberEnds = 0x80 };
}

// Its box is in pixels.
struct PageChar {
    uint8_t code;
    int confidence;
    Rect box;
};

struct WordValues {
    Rect box;
    int baseline, valueW = -1, valueV;
    bool wFlag, vUnset = true;
};

struct WhiteMarkup {
    WhiteMarkup *next, *nextAttached;
    PageLine* line;
    int sequence, charIndex, gapLeft = unset, gapRight = unset, leaderLeft = unset, leaderRight = unset;
    uint8_t leaderChar, leaderChar2;
    uint32_t gapFlags;
    WordValues word /*after the gap*/;
    Rect leaderBox;
};

struct PageMarker {
    PageMarker* next;
    int charIndex;
    uint8_t letter;
    std::string text;
};

struct TextChange {
    TextChange* next;
    int value, charIndex;
    PageLine* line;
};

struct LineBox {
    int kind, linesBeside;
    Rect box;
};

struct SpanCursor {
    const TabEntry* span;
    PageLine* line;
    int first, last, left, right;
    uint32_t flags;
    WhiteMarkup *startGap, *endGap;
};

struct PageLine {
    PageLine *next, *prev;
    TextBlockRecord* block;
    Chain<WhiteMarkup> markup;
    WhiteMarkup *attachedItems, *referenceGap;
    Chain<PageMarker> markers;
    Chain<TextChange> fontChanges;
    LineBox* lineBox;
    int index, sequence, firstChar, lastChar, left, right, left2, right2, baseline;
    WordValues firstWord;
    int font, formatFont = noFont, largestFont = noFont, interruptHeight, markWord, decimalPos, paragraphId;
    bool singleFont;
    uint32_t formatFlags;
    SpanCursor spanCursor;
};

struct TextBlockRecord {
    TextBlockRecord* next;
    int objectId, zoneSequence, codePage = 1252;
    std::vector<int> languages;
    std::string name16, name17, name18;
    std::vector<PageChar> chars;
    Chain<PageLine> lines, lines2;
    Chain<TextChange> fontChanges, zoneChanges;
    int firstFont, currentFont, firstZoneId;
    Rect text{unset, unset, unset, unset} /*textLeft, top, textRight, bottom*/, box;
    Borders borders;
    int minLineLeft = unset, maxLineRight = unset, originX, originY; // the origin was taken off its lines' positions
    LayoutValues layout;
    ZoneRecord* zoneRecord;
    int linkZoneId, alignment /*places 102, 103*/, marked, marked2, groupTop, groupBottom, cellAlignment,
        cellVerticalAlignment, alignClass = unset;
    uint32_t stateWord;
    BlockEntry* paragraphs;
    TabSetArray* tabSets;
    FuzzyAverage *leftMarginAverage, *rightEdgeAverage, *spacingAverage;
};

struct ZoneEntry {
    int objectId, value8, order;
    Rect box, box2;
    std::string name;
};

namespace RulingStyle {
enum { Solid = 1, Double, Dotted };
}

struct PageRuling {
    int sequence, x, y, length, thickness, gap, style;
    bool horizontal, inRegion, regionFlag;
};

namespace PageFlag {
enum { JoinsBlocks = 0x4 };
}

// The stores are memory only: walk the links.
struct PageContext {
    int pageNumber, xResolution, yResolution, skew = 3810, deskew, pageValueB, pageStyle, pageKind, paragraphCounter;
    uint8_t orientation;
    bool fromEngine, isRelative;
    uint32_t pageFlags; // PageFlag
    Rect text, frame, zones;
    int columnLeft, columnRight, blocksTop, blocksBottom, columnsTop, columnsBottom, sideTop, footBottom;
    Chain<TextBlockRecord> blocks;
    std::deque<ZoneEntry> zoneEntries;
    std::deque<PageRuling> rulings;
    std::deque<ZoneRecord> zoneRecords;
    std::deque<TextBlockRecord> blockStore;
    std::deque<PageLine> lineStore;
    std::deque<WhiteMarkup> markupStore;
    std::deque<PageMarker> markerStore;
    std::deque<TextChange> changeStore;
    std::deque<LineBox> boxStore;
};

PageContext& Out_PageModel(); // the page of the session

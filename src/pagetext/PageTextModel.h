#pragma once

// The recognised page: blocks, lines, words and characters. Lengths are tenths of a millimetre.

#include "engine/LayoutRecord.h"
#include "engine/ZoneRecord.h"
#include "pagetext/FontTableEntry.h"

#include <cstdint>
#include <deque>
#include <list>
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
    EndsVerse = 0x20,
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
enum { Done = 0x2, LeftBox = 0x8, RightBox = 0x10, Interrupted = 0x20, NumberEnds = 0x80, Hangs = 0x100 };
}

// Its box is in pixels.
struct PageChar {
    uint8_t code;
    int confidence;
    Box box;
};

namespace WordKind {
enum { Ordinary, Figures, Foreign };
}

// Box and baseline are pixels when the parameter BoxesInPixels was set as the page was read.
struct WordValues {
    Box box;
    int baseline;
    int confidence = -1;
    int kind; // WordKind

    bool isWithheld() const { return confidence == 0; } // as no word list knows it
};

// The white before a word, with what is known of that word.
struct WhiteMarkup {
    WhiteMarkup *next, *nextAttached;
    PageLine* line;
    int sequence, charIndex, gapLeft = unset, gapRight = unset, leaderLeft = unset, leaderRight = unset;
    uint8_t leader[2]; // 0: none
    uint32_t gapFlags;
    WordValues word /*after the gap*/;
    Box leaderBox;
};

// Switches a property of the characters from charIndex on. An 'i' has a text.
struct PageMarker {
    PageMarker* next;
    int charIndex;
    uint8_t letter;
    std::string text;
};

// Another font or zone from charIndex on.
struct TextChange {
    TextChange* next;
    int value, charIndex;
    PageLine* line;
};

namespace LineBoxKind {
enum { WordGoesOn = 1, OwnWord };
}

// The drop capital that opens a line.
struct LineBox {
    int kind, linesBeside;
    Box box;
};

struct SpanCursor {
    const TabEntry* span;
    PageLine* line;
    int first, last, left, right;
    uint32_t flags;
    WhiteMarkup *startGap, *endGap;
};

// The characters of a line are firstChar to lastChar of its block; firstChar is -1 when there are none. Once the
// block's origin is taken off, positions count from it.
struct PageLine {
    PageLine *next, *prev;
    TextBlockRecord* block;
    Chain<WhiteMarkup> markup;
    WhiteMarkup *attachedItems, *referenceGap;
    Chain<PageMarker> markers;
    Chain<TextChange> fontChanges;
    LineBox* lineBox;
    int index;    // in its block
    int sequence; // lines and gaps of a page count together
    int firstChar, lastChar, left, right, baseline;
    int textLeft; // where its first word starts
    WordValues firstWord;
    int font, formatFont = noFont, largestFont = noFont, interruptHeight, decimalPos;
    int scratchMark; // of one step of format analysis, which clears it before use
    bool singleFont;
    uint32_t formatFlags; // FormatFlag
    SpanCursor spanCursor;
};

// What became of a block's lines.
namespace BlockChange {
enum { OthersJoined = 0x1, LinesChanged = 0x4 };
}

// Where the text of a table's cell stands.
namespace CellAlignment {
enum { Left = 0, Centre = 2, Right = 3 };
}

// As layout analysis sees the lines.
namespace BlockAlignment {
enum { Unknown, Unmeasured, Ragged, JustifiedToTheEnd, Justified, JustifiedPerhaps };
}

struct TextBlockRecord {
    TextBlockRecord* next;
    int objectId, zoneSequence, codePage = 1252;
    std::vector<int> languages;
    std::string name, label, remark; // the caller's
    std::vector<PageChar> chars;
    Chain<PageLine> lines;
    Chain<PageLine> insertedLines; // each is written in place of the word with its sequence
    Chain<TextChange> fontChanges, zoneChanges;
    int firstFont, currentFont, firstZoneId;
    Box text{.left = unset, .top = unset, .right = unset, .bottom = unset} /*textLeft, top, textRight, bottom*/, box;
    Borders borders;
    int minLineLeft = unset, maxLineRight = unset, originX, originY; // the origin was taken off its lines' positions
    LayoutValues layout;
    ZoneRecord* zoneRecord;
    int linkZoneId;
    int alignment;        // BlockAlignment
    bool isInverted;      // light on dark: it joins no other block
    uint32_t changeMarks; // BlockChange; an inverted block starts with 1
    int groupTop, groupBottom;
    int cellAlignment, cellVerticalAlignment; // CellAlignment; 0 of the latter: at the top
    int alignClass = unset;
    uint32_t state; // BlockState
    BlockEntry* paragraphs;
    TabSetArray* tabSets;
    FuzzyAverage *leftMarginAverage, *rightEdgeAverage, *spacingAverage;
};

// Captions and insets stand among the columns and begin none, whatever their mark.
inline bool startsColumnSet(const TextBlockRecord& block) {
    return block.layout.flags & LayoutFlag::OrderStart && block.layout.kind != LayoutKind::CaptionOrInset;
}

// A region of the page as it was found. Layout analysis may move layoutBox.
struct ZoneEntry {
    int objectId, imageCoding, order;
    Box box, layoutBox;
    std::string name;
};

namespace RulingStyle {
enum { Solid = 1, Double, Dotted };
}

// x and y are its middle; gap is the white between the strokes of a double one.
struct PageRuling {
    int sequence, x, y, length, thickness, gap, style;
    bool horizontal, inRegion;
    bool inText; // a text zone holds its middle
};

namespace PageFlag {
enum { JoinsBlocks = 0x4 };
}

namespace PageStyle {
enum { Draft = 2, Standard = 'S' };
}

inline constexpr int noSkew = 3810; // or unknown

// The stores are memory only: walk the links.
struct PageContext {
    int pageNumber, xResolution, yResolution, pageStyle;
    int skew = noSkew; // the lines fall or rise by one in so many
    int deskew;        // the corrections that the image took, together
    int senderValue;   // passed on as it came; 0 from this engine
    int paragraphCounter;
    uint8_t orientation; // 'L' or 'P'
    bool fromEngine;
    bool isRelative;        // the blocks' origins were taken off their lines
    bool paragraphIsClosed; // the last one: the next page starts another
    uint32_t pageFlags;     // PageFlag
    Box text, frame, zones;
    int columnLeft, columnRight, blocksTop, blocksBottom, columnsTop, columnsBottom, sideTop, footBottom;
    Chain<TextBlockRecord> blocks;
    std::deque<ZoneEntry> zoneEntries;
    std::deque<PageRuling> rulings;
    std::list<ZoneRecord> zoneRecords; // of tables: their cells point to them
    std::deque<TextBlockRecord> blockStore;
    std::deque<PageLine> lineStore;
    std::deque<WhiteMarkup> markupStore;
    std::deque<PageMarker> markerStore;
    std::deque<TextChange> changeStore;
    std::deque<LineBox> boxStore;
};

PageContext& Out_PageModel(); // the page of the session

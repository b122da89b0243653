#pragma once

// What format analysis knows of paragraphs and tables. Lengths are tenths of a millimetre, -2 means unset.
//
// Descriptions are the page's own, or kept for the whole session: then they are on a chain and other pages may use
// them. A record that is freed only leaves its chain. Its memory stays valid until the page model is emptied, or, for
// kept ones, until the session ends.

#include "pagetext/PageTextModel.h"

#include <array>
#include <list>

// Measures that vary a little from line to line. The first six are the slots of a paragraph.
namespace Measure {
enum { LineDistance, FirstLeft, OtherLeft, AfterLabel, RightEdge, RightGutter, ParagraphDistance, TabPosition, Count };
}
inline constexpr int paragraphSlots = 6, mostTabColumns = 24, mostTabSets = 60;

// The samples of one measure.
struct FuzzyAverage {
    FuzzyAverage* next;
    int keptRefs = -1; // kept descriptions that use it; -1: it is on no chain
    int pageRefs;      // descriptions of the page that use it
    int kind, font = noFont;
    int min = unset, max = unset;
    int extra = unset; // RightGutter: its far side; TabPosition: a key
    int count;
    int64_t sum;
};

namespace ParagraphType {
enum { LeftAligned = 1, Centred, Table };
}

namespace ParagraphMode {
enum { Undecided = unset, OneRightEdge = 1, Ragged = 2 };
}

// A kind of paragraph.
struct PpdRecord {
    PpdRecord *next, *prev;
    std::array<FuzzyAverage*, paragraphSlots> slots;
    int uses, font = noFont;
    int toSecondLine = unset; // from the first baseline
    int id;
    int type, mode = ParagraphMode::Undecided;
    bool isKept;
};

// The widest cells of a column, in characters.
struct ColumnWidths {
    int toStop, whole, afterStop;
    std::array<int, 8> withNext{-1, -1, -1, -1, -1, -1, -1, -1}; // by the count of empty columns between the two
};

struct TpdColumn {
    FuzzyAverage* position;
    int type = unset, left, right;
    uint8_t leader[2];
    ColumnWidths widths, widthsOfRead; // the latter without unread characters
    int farthestNext;
};

// A kind of table.
struct TpdRecord {
    TpdRecord *next, *prev;
    FuzzyAverage* rowDistance;
    std::array<TpdColumn*, mostTabColumns> columns;
    int columnCount, uses, font = unset, id;
    bool isKept;
};

struct BlockEntry;

// What the lines at an end say of it; 200 to 499 are points of an undecided vote.
namespace ParagraphVote {
enum { Ends = -4, GoesOn = -3 };
}

// A paragraph of a block: from the first line of its entry to this line.
struct PpdRef {
    PpdRef* next;
    BlockEntry* entry;
    PageLine* line;
    PpdRecord* description;
    bool isDone;
    bool isOpen;                                          // it goes on behind this line
    int voteOfOneRightEdge = unset, voteOfRagged = unset; // ParagraphVote, as for a paragraph of either mode
};

struct BlockEntry {
    BlockEntry* next;
    PageLine* line;
    PpdRef* references;
};

namespace TabAlignment {
enum { Left = 1, Right, Decimal, Centre };
}

struct TabEntry {
    int left, right, decimal = unset, centre = unset;
    uint32_t gapFlags;
    uint8_t leader[2];
    int alignment, score; // 0 is best
};

// Lines that stand in columns.
struct TabSet {
    PageLine *firstLine, *lastLine;
    int left, right;
    TpdRecord* description;
    std::vector<TabEntry> entries;
    bool isConfirmed; // its layout comes from other lines too, so verification leaves it alone
};

struct ColumnEdges {
    int left, right;
};

// Tables that belong together.
struct ReltRecord {
    std::vector<TpdRecord*> descriptions;
    std::vector<TabSet*> sets;        // none once it has left its block
    std::vector<ColumnEdges> columns; // from left to right
};

struct TabSetArray {
    std::list<ReltRecord> relations;
    std::vector<TabSet*> sets; // in the order of their first lines
};

inline void setFlag(PageLine& line, uint32_t flag, bool isSet) {
    line.formatFlags = isSet ? line.formatFlags | flag : line.formatFlags & ~flag;
}

void Fa_CreatePools();

FuzzyAverage* Fa_NewFuzzyAverage();
PpdRecord* Fa_NewPpd();
TpdRecord* Fa_NewTpd();
TpdColumn* Fa_NewTpdCol();
PpdRef* Fa_NewPpdRef();
BlockEntry* Fa_NewBlockEntry();
TabSet* Fa_NewTabSet();
TabSetArray* Fa_NewTabSetArray();

// Frees the page's own descriptions, entries and tab sets. Nothing of the page model may be used afterwards.
void Fa_FreePageRecords();
// Frees everything, the kept descriptions too.
void Fa_ResetChains();

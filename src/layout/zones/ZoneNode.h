#pragma once

// Text blocks as zone joining sees them: their lines as stretches of words and white, and who stands beside whom. All
// positions are those of the page.

#include "imaging/rects/Box.h"

#include <array>
#include <memory>
#include <optional>
#include <vector>

struct PageContext;

struct Stretch {
    int start, end;
};

struct ZoneLine {
    int left, right, row, topRow; // row is the baseline, topRow where its font ends above
    std::vector<Stretch> words, spaces;
};

// Variances of where lines start and end; -1 without lines to measure.
struct ZoneLineStats {
    int64_t left, leftAfterFirst, right, centre, wordCount;
    int64_t continuationLeft;      // of lines after a full one
    int64_t breakRight;            // of lines before one that starts at the edge
    int64_t firstSpace, lastSpace; // where the first ends and the last starts

    int words, extent, white;
    int fitting; // lines on which the next line's first word had room
    int meanHeight;
};

enum class Side { Left, Right, Above, Below };
inline constexpr std::array allSides{Side::Left, Side::Right, Side::Above, Side::Below};
constexpr Side opposite(Side side) { return Side(int(side) ^ 1); }

struct ZoneNode {
    int index; // of its first block
    Box box;
    bool isEnabled = false, isVisited = false;
    std::vector<ZoneLine> lines;
    std::vector<Stretch> columns;                     // none: one column
    std::array<std::vector<ZoneNode*>, 4> neighbours; // by side, the nearest first

    std::vector<ZoneNode*>& at(Side side) { return neighbours[int(side)]; }
    ZoneNode* nearest(Side side) { return at(side).empty() ? nullptr : at(side).front(); }
    bool hasOneColumn() const { return isEnabled && columns.empty(); }
    const ZoneLineStats& stats();

private:
    std::optional<ZoneLineStats> stats_;
};

using ZoneNodes = std::vector<std::unique_ptr<ZoneNode>>;

// One for each block, in order. Those of other kinds than text, cells and nested blocks are not enabled.
ZoneNodes buildZoneNodes(const PageContext&);

bool liesAt(Side, const Box& a, const Box& b);      // b lies at that side of a, whatever the other direction
bool isNeighbour(Side, const Box& a, const Box& b); // and they share rows or columns

bool overlap(const Stretch&, const Stretch&);

// Two nodes become one, which stands at the end with the index of the first: the left or upper one.
ZoneNode& mergeZones(ZoneNodes&, ZoneNode& first, ZoneNode& second, Side ofSecond);

// What kind of text the lines of a zone look like.
bool isShortEntries(ZoneNode&); // a word or two a line, as in a list
bool isRagged(ZoneNode&);
bool looksTabular(ZoneNode&);
bool isIrregularTable(ZoneNode&);
bool isPlainText(ZoneNode&);
bool isRunningText(ZoneNode&);

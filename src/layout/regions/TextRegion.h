#pragma once

// A region of text: its role, its look and its place among the others.

#include "layout/regions/Axis.h"
#include "layout/regions/Region.h"

#include <optional>
#include <span>
#include <vector>

struct LineEnds;

enum class TextType { Text, Footer, Header, Caption, TimeStamp, Cell, CellTable, Headline, Inset, Undefined };

// What was measured of a region; Unknown where there was nothing to measure.
enum class Measured { No, Unknown, Yes };

using TextList = std::vector<LATextRgn*>;

// Of captions and insets.
struct InsetRecord {
    int owner = 0; // the caption's picture
    bool isAbove = false;
    bool isStrong = false; // stands in the way of the text above and below
};

// How the region hangs together with others. buildNeighbourLists fills above and below.
struct LaLinks {
    TextList above, below;
    TextList visited;          // of those above, while the reading order is being built
    LATextRgn* next = nullptr; // continues this one
    bool isContinuation = false;
};

// Of the lines of ink in the region; updateRegionWithTextSeg measures them.
struct LineStats {
    bool isMeasured = false, isValid = false;
    int pitch = -1; // from line to line; 1: uneven
};

struct RegionNeighbours {
    LARgn *left, *right, *above, *below;

    LARgn* before(const Axis& axis) const { return axis == across ? left : above; }
    LARgn* after(const Axis& axis) const { return axis == across ? right : below; }
};

struct LATextRgn : LARgn {
    LATextRgn(int id, const Box&, TextType = TextType::Text);

    bool isRemoved = false; // joined into another, or gone from the page: it is on no list any more

    TextType type;
    InsetRecord inset;
    int third = 0; // of the page's width, 1 to 3: where a header or footer stands

    int textSize = 0, lineCount = 1;
    bool isSlanted = false, isBold = false, hasFixedPitch = false;
    bool isMarked = false; // light on dark
    Measured bothSidesAligned = Measured::Unknown, lastLineFull = Measured::Unknown;

    bool isWide;                                          // wide enough for a column
    bool atRightMargin = false, hasAboveAndBelow = false; // text close above and close below
    float captionScore = 0;                               // the best so far

    int band = -1, column = 0; // -1: in none
    bool orderStart = false, breakBefore = false, breakAfter = false;
    LaLinks links;

    LineStats lines;
    std::optional<RegionNeighbours> neighbours; // none: not looked for yet

    void setTextType(TextType);

    bool isTextLike() const; // text, headlines, tables of cells, undefined
    bool isBodyText() const { return isTextLike() && !links.isContinuation; }
    bool isPlainType() const { return type == TextType::Text || type == TextType::Headline; }
    bool isPlainText() const { return isPlainType() && !links.isContinuation; }
    bool areLineNumbers() const; // by their shape: too narrow for words
    bool isInsetOrCaption() const { return type == TextType::Caption || type == TextType::Inset; }
    bool standsInBand() const { return isBodyText() || isInsetOrCaption(); }

    // Against the page's typical text size
    bool isBodySize(int typicalSize) const;
    bool isProminent(int typicalSize) const;

    void computeLineAlignment(std::span<const LineEnds>);
    void addLines(const LATextRgn&); // the look becomes that of most lines, and the size their mean
    void merge(const LATextRgn&);
};

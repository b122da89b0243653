#pragma once

// The records of a page. Recognition sends them to the page text model, the tagged texts write them down, and the
// bridge reads those. As text a record is its letter and its fields in this order: a number, a text in quotes, a char
// as it stands. An optional field may be missing at the end.
//
// Lengths are tenths of a millimetre. Items are the lines, spaces and leaders of a page, counted together.

#include "engine/LayoutRecord.h"
#include "imaging/rects/Box.h"

#include <concepts>
#include <optional>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

namespace Record {

// Top, left, right, bottom
struct BoxFromTop {
    Box box;
};
template<class AnyBox>
requires std::same_as<std::remove_const_t<AnyBox>, BoxFromTop>
constexpr auto members(AnyBox& from) { return std::tie(from.box.top, from.box.left, from.box.right, from.box.bottom); }

// Four digits in one field
struct BorderDigits {
    BorderDigits(const Borders& ruled = {}) : borders(ruled) {}
    Borders borders;
};

struct Header {
    static constexpr char letter = 'a';
    std::string version = "TAVO.12.0";
    char form = 'L'; // of the text: 'E' tagged, 'P' formatted, 'L' short
    std::string writer = "QVX12.6f";
};

struct DocumentName {
    static constexpr char letter = 'd';
    std::string name;
};

struct PageStart {
    static constexpr char letter = 'p';
    int number;
    char orientation; // 'L' or 'P'
    bool joinsBlocks;
    char style; // 'S', or 'F' for draft print
    int skewCorrections, senderValue, xDpi, yDpi;
    // Only as text:
    Box text;
    bool hasReducedLayout, hasCallerZones;
    int wordBoxUnit; // 1 tenths of a millimetre, 2 pixels
};

struct PageFormat {
    static constexpr char letter = 'm';
    int zonesTop, zonesBottom, zonesLeft, zonesRight, blocksTop, blocksBottom, columnLeft, columnRight, columnsTop,
        columnsBottom;
};

struct ZoneStart {
    static constexpr char letter = 't';
    int zone, order, top, height; // bottom - top
    char kind;                    // 'T' text, 'c' cell of a table, 'C' other
    std::string label, remark, name;
    BoxFromTop box;
    Borders borders;
    bool isInverted;
};

// Of the zone before
struct Languages {
    static constexpr char letter = 'O';
    int codePage;
    std::vector<int> languages;
};

// Of the zone before. The members are those of LayoutValues.
struct ZoneLayout {
    static constexpr char letter = 'G';
    int linkZone, kind, pointCount, reference, columnValue, startColumn, endColumn, startRow, endRow, columnIndex,
        flags;
    std::vector<int> points; // left and right of each column

    static ZoneLayout of(const LayoutValues& values, int linkZone) {
        ZoneLayout layout{.linkZone = linkZone,
                          .kind = values.kind,
                          .pointCount = values.pointCount,
                          .reference = values.reference,
                          .columnValue = values.columnValue,
                          .startColumn = values.startColumn,
                          .endColumn = values.endColumn,
                          .startRow = values.startRow,
                          .endRow = values.endRow,
                          .columnIndex = values.columnIndex,
                          .flags = int(values.flags),
                          .points = {}};
        for (const ColumnSpan& column : values.points)
            layout.points.insert(layout.points.end(), {column.first, column.last});
        return layout;
    }
};

struct Grid {
    static constexpr char letter = 'j';
    int zone;
    Box box;
    int columnCount, rowCount;
    bool isText;
    std::vector<int> columns, rows; // start and end of each
};

struct GridRow {
    static constexpr char letter = 'o';
    int form; // 0
    std::vector<BorderDigits> cells;
};

struct GridCell {
    static constexpr char letter = 'n';
    int zone, column /*from 1*/, columnSpan, rowsLeft;
    bool isOpen; // not covered by a cell that began before
    int alignment, form = 2, verticalAlignment;
};

struct Region {
    static constexpr char letter = 'x';
    int region, order, imageCoding;
    Box box;
    std::string name;
    Box layoutBox; // only as text
};

struct Ruling {
    static constexpr char letter = 'r';
    int x, y; // its middle
    char direction;
    int length;
    char style; // 's' solid, 'd' double, 't' dotted
    int thickness, gap, sequence;
    char place = 'I'; // 'I' in a region, 'R'
    bool inText;
};

struct Font {
    static constexpr char letter = 'f';
    int number;
    std::string name;
    char style; // 'R' regular, 'B' bold, 'I' italic, 'T' both
    char face;  // 's' without serifs, 'q' with; 't', 'r'
    int width;  // thousandths of a millimetre
    char pitch; // 'F' fixed, 'V'
    int capHeight, descenderHeight, xHeight, pointSize, widthRatio;
};

struct ColumnSet {
    static constexpr char letter = 'k';
    char part; // 'T' text, 'C' caption, 'S' time stamp, 'H' header, 'F' footer
    int columnCount, reference;
    bool isMarked;  // ruled; of a caption: it stands above
    int spaceAbove; // in lines
    bool textFlowsOn, firstColumnIsFull;
    std::vector<int> columns; // left and right of each
};

struct BlockStart {
    static constexpr char letter = 'e';
    int zone;
};

struct BlockFrame {
    static constexpr char letter = 'D';
    int order, left, top, width, height;
    Box box;
    BorderDigits borders;
};

// After a block whose text goes on in the next one
struct FlowBreak {
    static constexpr char letter = 'X';
    int kind; // 1 a break, 2 none
};

struct MarkedLines {
    static constexpr char letter = 'R';
    bool start;
};

struct LineSpacing {
    static constexpr char letter = 'V';
    int pitch, halfLines;
};

struct Paragraph {
    static constexpr char letter = 'P';
    int description;
};

struct CentredParagraph {
    static constexpr char letter = 'C';
    int description, length; // in characters
};

struct TabSetStart {
    static constexpr char letter = 'F';
    int description;
};

struct TabCell {
    static constexpr char letter = 'z';
    int column; // from 1
    std::string leader;
    int widthOfRead, width; // up to the decimal point, in characters; the first without unread ones
};

struct LineStart {
    static constexpr char letter = 's';
    int zone, zoneLeft, indent, item;
    // Only as text:
    std::optional<int> baseline;
    std::optional<char> kind; // 'p' paragraph, 'c' centred, 't' in columns
    std::optional<int> font, indentInCharacters, column /*from 1*/;
};

struct LineEnd {
    static constexpr char letter = 'y';
    int zoneRight, toRight /*from the last word*/, baseline;
    // Only as text:
    std::optional<int> spacing;  // to the next line, in lines
    std::optional<char> endMark; // 'H' ends a paragraph, 'S'
};

struct FormattedLineEnd {
    static constexpr char letter = 'N';
    char endMark; // 'H' ends a paragraph, 'S'
};

// After the start of a line that opens with a drop capital
struct DropCapital {
    static constexpr char letter = 'u';
    BoxFromTop box;
    int kind; // LineBoxKind
    int form = -2;
};

struct Space {
    static constexpr char letter = 'h';
    int left, width, item;
    std::optional<int> widthInCharacters, columnsOn; // of a tab, as text
};

struct Leader {
    static constexpr char letter = 'l';
    std::string text;
    int left, width, item;
};

// The form that it has in tagged text, unless that is short.
struct TabLeader {
    static constexpr char letter = 'l';
    std::string text;
    int left, width;
    std::optional<int> widthInCharacters, columnsOn;
};

// Pixels, when the parameter BoxesInPixels is set
struct WordBox {
    static constexpr char letter = 'b';
    Box box;
    int baseline;
    bool isLeader;
};

struct WordKind {
    static constexpr char letter = 'v';
    int kind;
};

struct WordConfidence {
    static constexpr char letter = 'w';
    int confidence; // 0: withheld
};

struct FontChange {
    static constexpr char letter = 'c';
    int font;
};

// Of the next character, as is its box
struct Confidence {
    static constexpr char letter = 'q';
    int confidence;
};

struct CharacterBox {
    static constexpr char letter = 'Y';
    Box box{.left = 0, .top = 0, .right = 0, .bottom = 0}; // pixels
};

struct PageEnd {
    static constexpr char letter = 'g';
    int skew;
    Box text;
    std::optional<char> endMark; // as text: 'R' the last paragraph is closed, 'O'
};

// These have no text of their own. The block before is a cell of the last grid:
struct InGrid {};
struct UnreadCharacter {};
struct DataEnd {};
// 'U' underlined, 'B' lowered and 'S' raised characters from here on or no longer; 'Q' a weak one follows, 'H' a hyphen
// that the line's end asks for. 'i' has a text.
struct Marker {
    char letter;
    std::string text;
};

} // namespace Record

// What the page text model takes
using PageRecord = std::variant<Record::Header, Record::DocumentName, Record::PageStart, Record::ZoneStart,
                                Record::Languages, Record::ZoneLayout, Record::Grid, Record::Region, Record::Ruling,
                                Record::Font, Record::LineStart, Record::LineEnd, Record::DropCapital, Record::Space,
                                Record::Leader, Record::WordBox, Record::BlockStart, Record::InGrid, Record::FontChange,
                                Record::WordKind, Record::WordConfidence, Record::Confidence, Record::CharacterBox,
                                Record::UnreadCharacter, Record::Marker, Record::PageEnd, Record::DataEnd>;

// What tagged page text consists of, beside the characters and the records without fields. Whoever reads it knows the
// fields of all these.
using TaggedRecords =
    std::tuple<Record::Header, Record::DocumentName, Record::PageStart, Record::PageFormat, Record::ZoneStart,
               Record::Languages, Record::ZoneLayout, Record::Grid, Record::GridRow, Record::GridCell, Record::Region,
               Record::Ruling, Record::Font, Record::ColumnSet, Record::BlockStart, Record::BlockFrame,
               Record::FlowBreak, Record::MarkedLines, Record::LineSpacing, Record::Paragraph, Record::CentredParagraph,
               Record::TabSetStart, Record::TabCell, Record::LineStart, Record::LineEnd, Record::FormattedLineEnd,
               Record::DropCapital, Record::Space, Record::TabLeader, Record::WordBox, Record::WordKind,
               Record::WordConfidence, Record::FontChange, Record::Confidence, Record::CharacterBox, Record::PageEnd>;

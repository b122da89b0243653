#include "pipeline/tables/ColumnGutters.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/text/FixedPitch.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <optional>

namespace {

using Lines = std::vector<PrintLine>; // of the large image

// White rows cut a column into pieces, some of a single line, with the same edges.
bool goesOnWith(const Lines& column, const Lines& piece) {
    const Box above = boxAround(column), below = boxAround(piece);
    const int height = usualHeight(column), gap = below.top - above.bottom;
    return gap > 0 && gap <= 3 * height && std::abs(above.left - below.left) <= height &&
           std::abs(above.right - below.right) <= 2 * height;
}

std::vector<Lines> stacked(std::vector<Lines> pieces) {
    std::ranges::stable_sort(pieces, {}, [](const Lines& piece) { return piece.front().top; });
    std::vector<Lines> columns;
    for (Lines& piece : pieces) {
        const auto column = std::ranges::find_if(columns, [&](const Lines& above) { return goesOnWith(above, piece); });
        if (column == columns.end())
            columns.push_back(std::move(piece));
        else
            column->insert(column->end(), piece.begin(), piece.end());
    }
    return columns;
}

// Pieces of running text, and what they make up: a wider one may stand among them, and leaves less white.
std::vector<Lines> textColumns(RegionMerger& merger) {
    std::vector<Lines> columns;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const ZonePrint& print = merger.printOf(zone);
        if (!print.lines.empty() && !print.hasColumns) columns.push_back(print.lines);
    }
    std::ranges::move(stacked(columns), std::back_inserter(columns));
    constexpr size_t fewestTyped = 8; // fewer lines of a listing are often as long as each other
    std::erase_if(columns, [](const Lines& column) {
        return !isRunningText(column) || (column.size() < fewestTyped && haveFixedPitch(column));
    });
    return columns;
}

struct TextColumn {
    explicit TextColumn(const Lines& lines) : lineHeight(usualHeight(lines) / 2) {
        const Box all = boxAround(lines);
        box = {.left = all.left / 2, .top = all.top / 2, .right = all.right / 2, .bottom = all.bottom / 2};
    }

    Box box; // at the middle scale
    int lineHeight;
};

// As far as both have lines beside the white. Where one has a table or a figure beside the other's text, as far as the
// upper one has.
std::optional<Box> whiteBetween(const TextColumn& left, const TextColumn& right) {
    constexpr int fewestLines = 3, widest = 6; // in heights of lines
    const int height = std::min(left.lineHeight, right.lineHeight);
    Box white{.left = left.box.right + 1,
              .top = std::max(left.box.top, right.box.top),
              .right = right.box.left - 1,
              .bottom = std::min(left.box.bottom, right.box.bottom)};
    if (white.bottom < white.top) white.top = std::min(left.box.top, right.box.top);
    if (white.right < white.left || Box_Width(white) > widest * height || Box_Height(white) < fewestLines * height)
        return std::nullopt;
    return white;
}

// False when print fills the row between the columns. A word that reaches into the white leaves the rest of it.
bool narrowTo(Box& white, const uint8_t* row, int narrowest) {
    int column = white.left;
    Box widest{.left = 0, .top = white.top, .right = -1, .bottom = white.bottom};
    while (column <= white.right && Bm_NextClearBit(row, column, white.right + 1) >= 0) {
        const int first = column, last = Bm_ClearRunEnd(row, column, white.right + 1);
        if (last - first > widest.right - widest.left) widest.left = first, widest.right = last;
    }
    if (widest.right - widest.left + 1 < narrowest) return false;
    white = widest;
    return true;
}

// The white runs on above and below beside single lines and headings, as far as no ruling crosses it. A line across may
// have a word gap there, but that is narrower.
Box grownAlong(Box white, const PassImages& images) {
    const int narrowest = (2 * Box_Width(white) + 2) / 3;
    const auto goesOnAt = [&](int row) {
        if (row < 0 || row >= images.text.height) return false;
        const int ruled = inkInRange(images.rulings.horizontal.row(row), white.left, white.right);
        return ruled < Box_Width(white) && narrowTo(white, images.text.row(row), narrowest);
    };
    while (goesOnAt(white.top - 1)) white.top--;
    while (goesOnAt(white.bottom + 1)) white.bottom++;
    return white;
}

// They may stand below each other and divide a text, too. That white is narrow and soon ends, even if it runs on
// through a table below.
bool areWordGaps(const Box& white, int lineHeight) {
    constexpr int tooManyLines = 12;
    if (Box_Height(white) >= tooManyLines * lineHeight) return 3 * Box_Width(white) < lineHeight;
    return 4 * Box_Width(white) < 3 * lineHeight || Box_Width(white) * Box_Height(white) < 5 * lineHeight * lineHeight;
}

// The upright rulings of a table meet level ones, or are as high as each other. That of a court paper's caption ends
// in a corner.
bool isOfTable(int upright) {
    const int reach = Eng_Page().xDpi / 20;
    const Box& ruling = outlineOf(upright).box;
    const Box around{.left = ruling.left - reach,
                     .top = ruling.top - reach,
                     .right = ruling.right + reach,
                     .bottom = ruling.bottom + reach};
    const auto isLike = [&](int region) {
        const Box& other = outlineOf(region).box;
        return region != upright && std::abs(other.top - ruling.top) <= reach &&
               std::abs(other.bottom - ruling.bottom) <= reach;
    };
    const auto meets = [&](int region) {
        const Box& level = outlineOf(region).box;
        const bool isCorner =
            (level.left >= around.left || level.right <= around.right) && level.bottom >= ruling.bottom - reach;
        return Rect_Intersects(level, around) && !isCorner;
    };
    return std::ranges::any_of(Obj_Handles(Select::VerticalRuling), isLike) ||
           std::ranges::any_of(Obj_Handles(Select::HorizontalRuling), meets);
}

bool isDivider(int region) {
    const RegionObject& object = *Obj_At(region);
    if (object.objectClass == Select::VerticalRuling) return !isOfTable(region);
    return object.objectClass == Select::Picture ||
           (object.objectClass == Select::Zone && object.type != ObjectType::TextZone);
}

bool holdsDivider(const Box& between, const RegionMerger& merger) {
    int known = 0;
    for (int y = between.top; y <= between.bottom; y++)
        for (int x = between.left; x <= between.right; x++) {
            const int region = merger.ownerOf(Pg_LabelMap().plane.wordRow(y)[x]);
            if (region && region != known && isDivider(region)) return true;
            known = region;
        }
    return false;
}

// Contents and indexes in several columns: white that runs down between the leaders of two. No row goes on across it.
std::vector<Box> guttersOfLeaders(const PassImages& images) {
    const int narrowest = 2, lowest = (Eng_Page().yDpi >> Pg_ScaleLevelY(1)) / 2;
    std::vector<Box> leaders = leadersOf(images), gutters;
    for (Box& box : leaders)
        box = Box{.left = box.left / 2, .top = box.top / 2, .right = box.right / 2, .bottom = box.bottom / 2};
    const auto standsBehindLeaders = [&](const Box& white) {
        bool hasLeader = false;
        for (const Box& leader : leaders) {
            if (leader.left > white.right || leader.top > white.bottom || leader.bottom < white.top) continue;
            if (leader.right >= white.left) return false;
            hasLeader = true;
        }
        return hasLeader;
    };
    for (const Box& leader : leaders) {
        const int row = centreRow(leader);
        if (row >= images.text.height) continue; // a pass may find no text
        int end = 0;                             // of the print before
        forEachRun(images.text.row(row), leader.left, [&](int first, int last) {
            const Box white{.left = end, .top = row, .right = first - 1, .bottom = row};
            end = last + 1;
            if (white.left == 0 || Box_Width(white) < narrowest) return;
            const Box gutter = grownAlong(white, images);
            if (Box_Height(gutter) >= lowest && standsBehindLeaders(gutter)) gutters.push_back(gutter);
        });
    }
    return gutters;
}

Box spaceBetween(int a, int b) {
    if (outlineOf(a).box.left > outlineOf(b).box.left) std::swap(a, b);
    const Box left = Pg_BoxAtLevel(outlineOf(a).box, 1), right = Pg_BoxAtLevel(outlineOf(b).box, 1);
    return {.left = left.right + 1,
            .top = std::max(left.top, right.top),
            .right = right.left - 1,
            .bottom = std::min(left.bottom, right.bottom)};
}

bool holdsOne(const Box& space, const std::vector<Box>& gutters) {
    const int middle = centreRow(space);
    return std::ranges::any_of(gutters, [&](const Box& gutter) {
        const int column = centreColumn(gutter);
        return space.left - 1 <= column && column <= space.right + 1 && gutter.top <= middle && middle <= gutter.bottom;
    });
}

} // namespace

ColumnGutters::ColumnGutters(const PassImages& images, RegionMerger& merger)
    : regions(merger), lanes(images.gutters), gutters(guttersOfLeaders(images)) {
    std::vector<TextColumn> columns;
    for (const Lines& lines : textColumns(merger)) columns.emplace_back(lines);
    for (const TextColumn& left : columns)
        for (const TextColumn& right : columns) {
            const std::optional<Box> white = whiteBetween(left, right);
            if (!white || areWordGaps(*white, left.lineHeight)) continue;
            const bool isBeside = sharedRows(left.box, right.box) >= 0;
            const Box start{.left = white->left,
                            .top = white->top,
                            .right = white->right,
                            .bottom = isBeside ? white->bottom : white->top};
            const Box gutter = grownAlong(start, images);
            if (isBeside || gutter.bottom >= std::max(left.box.bottom, right.box.bottom)) gutters.push_back(gutter);
        }
    for (const TextColumn& column : columns) texts.push_back(column.box);
}

bool ColumnGutters::isInColumn(int zone) const {
    const Box box = Pg_BoxAtLevel(outlineOf(zone).box, 1);
    return std::ranges::any_of(texts, [&](const Box& text) {
        return 2 * sharedRows(text, box) >= topToBottom(box) && 2 * sharedColumns(text, box) >= leftToRight(box);
    });
}

bool ColumnGutters::runsThrough(const Box& onPage) const {
    const Box box = Pg_BoxAtLevel(onPage, 1);
    return std::ranges::any_of(gutters, [&](const Box& gutter) {
        return box.left < gutter.left && gutter.right < box.right && 2 * sharedRows(gutter, box) > Box_Height(box);
    });
}

bool ColumnGutters::part(int a, int b) const {
    const Box between = spaceBetween(a, b);
    const auto isBetween = [&](const WhiteLane& lane) { return runsBetween(lane, outlineOf(a).box, outlineOf(b).box); };
    return std::ranges::any_of(lanes, isBetween) || holdsOne(between, gutters) || holdsDivider(between, regions);
}

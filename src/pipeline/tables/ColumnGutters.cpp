#include "pipeline/tables/ColumnGutters.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/text/TypedPrint.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

using Lines = std::vector<PrintLine>; // of the large image

struct ColumnOfText {
    Box box; // on the page, as the height
    int lineHeight;
};

// Pieces of running text
std::vector<Lines> textColumns(RegionMerger& merger) {
    std::vector<Lines> columns;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const ZonePrint& print = merger.printOf(zone);
        if (!print.lines.empty() && print.gutters == 0) columns.push_back(print.lines);
    }
    std::erase_if(columns, [](const Lines& column) {
        return areTyped(column) ? !areTypedText(column) : !isRunningText(column); // lines of a listing are often alike
    });
    return columns;
}

// White between two columns of text. It is wider than their blanks, or there is much evidence for it. Beside the
// columns of a table there is less print.
bool partsTexts(const WhiteLane& lane, const ColumnOfText& left, const ColumnOfText& right) {
    constexpr int widest = 6, fewestLines = 3; // in heights of lines
    constexpr int leastFill = 10, muchEvidence = 4;
    const int height = std::min(left.lineHeight, right.lineHeight), gap = right.box.left - left.box.right;
    if (gap <= 0 || gap > widest * height || Box_Height(lane.box) < fewestLines * height ||
        !runsBetween(lane, left.box, right.box))
        return false;
    if (!lane.isNarrow) return lane.fill >= leastFill;
    // No blanks of a text leave so much white in all its lines.
    return lane.evidence >= muchEvidence || gap > height;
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

bool isDividingRuling(int region) {
    return Obj_At(region)->objectClass == Select::VerticalRuling && !isOfTable(region);
}

// Dots of a leader may be a zone of their own, lower than any letter.
bool isPicture(int region) {
    const RegionObject& object = *Obj_At(region);
    return object.objectClass == Select::Picture ||
           (object.objectClass == Select::Zone && object.type != ObjectType::TextZone &&
            15 * topToBottom(object.outline.box) > Eng_Page().yDpi);
}

bool holdsAny(bool (*isDivider)(int), const Box& between, const RegionMerger& merger) {
    int known = 0;
    for (int y = between.top; y <= between.bottom; y++)
        for (int x = between.left; x <= between.right; x++) {
            const int region = merger.ownerOf(Pg_LabelMap().plane.wordRow(y)[x]);
            if (region && region != known && isDivider(region)) return true;
            known = region;
        }
    return false;
}

// Contents and indexes in several columns: white that runs down between leaders, and through none. Those of a table
// have only numbers behind them.
bool standsBetweenLeaders(const WhiteLane& lane, const std::vector<Box>& leaders) {
    constexpr int fewest = 3;
    int before = 0, behind = 0;
    for (const Box& leader : leaders) {
        const Box box = Pg_BoxOnPage(leader);
        if (sharedRows(box, lane.box) < 0) continue;
        const bool isBefore = box.right < lane.box.left;
        if (!isBefore && box.left <= lane.box.right) return false;
        (isBefore ? before : behind)++;
    }
    return std::min(before, behind) >= fewest;
}

Box spaceBetween(int a, int b) {
    if (outlineOf(a).box.left > outlineOf(b).box.left) std::swap(a, b);
    const Box left = Pg_BoxAtLevel(outlineOf(a).box, 1), right = Pg_BoxAtLevel(outlineOf(b).box, 1);
    return {.left = left.right + 1,
            .top = std::max(left.top, right.top),
            .right = right.left - 1,
            .bottom = std::min(left.bottom, right.bottom)};
}

} // namespace

ColumnGutters::ColumnGutters(const PassImages& images, RegionMerger& merger)
    : regions(merger), gutters(images.gutters) {
    std::vector<ColumnOfText> texts;
    for (const Lines& lines : textColumns(merger))
        texts.push_back({Pg_BoxOnPage(boxAround(lines)), usualHeight(lines) << Pg_ScaleLevelY(2)});
    std::ranges::copy_if(images.lanes, std::back_inserter(gutters), [&](const WhiteLane& lane) {
        const auto standsBefore = [&](const ColumnOfText& right) {
            return std::ranges::any_of(texts, [&](const ColumnOfText& left) { return partsTexts(lane, left, right); });
        };
        return standsBetweenLeaders(lane, images.leaders) || std::ranges::any_of(texts, standsBefore);
    });
}

bool ColumnGutters::cross(const Box& ruling) const {
    const int reach = Eng_Page().yDpi / 5; // a high quotation has a gutter that ends above it, and another one below
    return std::ranges::any_of(gutters, [&](const WhiteLane& lane) {
        return ruling.left < lane.box.left && lane.box.right < ruling.right && lane.box.top < ruling.top + reach &&
               lane.box.bottom > ruling.bottom - reach;
    });
}

bool ColumnGutters::haveWhiteBetween(int a, int b) const {
    return std::ranges::any_of(
        gutters, [&](const WhiteLane& lane) { return runsBetween(lane, outlineOf(a).box, outlineOf(b).box); });
}

bool ColumnGutters::partLists(int a, int b) const {
    return std::ranges::any_of(gutters, [&](const WhiteLane& lane) {
        return lane.partsLists && runsBetween(lane, outlineOf(a).box, outlineOf(b).box);
    });
}

bool ColumnGutters::havePictureBetween(int a, int b) const { return holdsAny(isPicture, spaceBetween(a, b), regions); }

bool ColumnGutters::haveRulingBetween(int a, int b) const {
    return holdsAny(isDividingRuling, spaceBetween(a, b), regions);
}

// "Name ______ Date ______": the lines to write on belong to the text beside them, underlines to that above them.

#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>

namespace {

struct ZoneLine {
    int zone;
    PrintLine line;
    bool isText; // part of running text
};

// The place of a stroke that is too short for a ruling and makes up a zone
std::optional<Box> shortStrokeIn(const ZonePrint& print) {
    const int thickest = (Eng_Page().yDpi >> Pg_ScaleLevelY(2)) / 30; // it may reach into another row
    if (print.lines.size() != 1) return std::nullopt;
    const PrintLine& line = print.lines.front();
    return heightOf(line) <= thickest && widthOf(line) > 4 * heightOf(line) ? std::optional(line) : std::nullopt;
}

std::vector<ZoneLine> linesOfZones(RegionMerger& merger) {
    const int highest = Eng_Page().yDpi >> Pg_ScaleLevelY(2); // more is the shadow of an edge
    std::vector<ZoneLine> lines;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const ZonePrint& print = merger.printOf(zone);
        if (shortStrokeIn(print)) continue;
        for (const PrintLine& line : print.lines)
            if (heightOf(line) < highest) lines.push_back({zone, line, print.isText});
    }
    return lines;
}

// On the large image
Box placeOf(int ruling) { return Pg_BoxAtLevel(outlineOf(ruling).box, 2); }

// The ruling goes on at the foot of the line, on one side of it. It may have taken the foot of the last letter. Short
// entries stand above a ruling between rows.
bool isBeside(const PrintLine& line, const Box& ruling, int widestGap) {
    const int height = heightOf(line), gap = std::max(ruling.left - line.right, line.left - ruling.right);
    const int below = centreRow(ruling) - line.bottom; // lines of charts run at half the height of their numbers
    return -3 * height / 2 <= gap && -4 * gap <= widthOf(ruling) && gap <= widestGap * height && -3 * below <= height &&
           below <= height / 2;
}

// A field that is filled in: the line stands on the ruling, and may begin before it with the field's label.
bool standsOn(const PrintLine& line, const Box& ruling) {
    return sharedColumns(line, ruling) > 0 && std::abs(line.bottom - centreRow(ruling)) <= heightOf(line) / 2;
}
bool hasLabel(const PrintLine& line, const Box& ruling, int widestGap) {
    return line.left + 2 * heightOf(line) < ruling.left && line.right < ruling.right &&
           (standsOn(line, ruling) || isBeside(line, ruling, widestGap));
}

// In heights of a line: in a form, empty ones begin behind its longest label. A ruling below text may be of a list that
// stands beside another.
int widestGapBeside(const Box& ruling, const std::vector<ZoneLine>& lines) {
    const bool isBelowText =
        std::ranges::any_of(lines, [&](const ZoneLine& above) { return standsOn(above.line, ruling); });
    return isBelowText ? 2 : 5;
}

// Thin, and close below words at the end of a zone. Others lie within their zone anyway.
bool isUnderline(const PrintLine& line, const Box& ruling) {
    constexpr int widestGap = 2; // rows; those that end an article lie lower
    constexpr int rims = 4;      // rows that the mask of rulings has beyond their ink
    const int height = heightOf(line);
    return line.left - height / 2 <= ruling.left && ruling.right <= line.right + height / 2 &&
           ruling.top > centreRow(line) && ruling.top - line.bottom <= widestGap &&
           heightOf(ruling) <= rims + height / 4;
}

// As the sides of frames and the rulings of tables do
bool meetsUprightRuling(const Box& ruling, const std::vector<int>& uprights) {
    const int reach = std::max(heightOf(ruling), 4);
    return std::ranges::any_of(uprights, [&](int upright) {
        const Box other = placeOf(upright);
        return other.left <= ruling.right + reach && other.right >= ruling.left - reach &&
               other.top <= ruling.bottom + reach && other.bottom >= ruling.top - reach;
    });
}

} // namespace

void joinLinesToWriteOn(RegionMerger& merger, const ColumnGutters& gutters) {
    std::vector<std::pair<int, Box>> strokes;
    for (const int ruling : Obj_Handles(Select::HorizontalRuling)) strokes.emplace_back(ruling, placeOf(ruling));
    for (const int zone : Obj_Handles(Select::Zone))
        if (const std::optional<Box> stroke = shortStrokeIn(merger.printOf(zone))) strokes.emplace_back(zone, *stroke);
    if (strokes.empty()) return;
    const std::vector<int> uprights = Obj_Handles(Select::VerticalRuling);
    const std::vector<ZoneLine> lines = linesOfZones(merger);
    for (const auto& [ruling, place] : strokes) {
        if (meetsUprightRuling(place, uprights) || gutters.cross(Pg_BoxOnPage(place))) continue;
        const int widestGap = widestGapBeside(place, lines);
        const bool isField = std::ranges::any_of(
            lines, [&](const ZoneLine& label) { return !label.isText && hasLabel(label.line, place, widestGap); });
        int text = 0;
        for (const ZoneLine& beside : lines) {
            const int zone = merger.ownerOf(beside.zone);
            const bool isEntry = isField && !beside.isText && standsOn(beside.line, place);
            if ((!isEntry && !isUnderline(beside.line, place) && !isBeside(beside.line, place, widestGap)) ||
                gutters.part(zone, ruling))
                continue;
            if (text)
                merger.merge(text, zone);
            else
                text = zone;
        }
        if (text) merger.merge(text, ruling);
    }
}

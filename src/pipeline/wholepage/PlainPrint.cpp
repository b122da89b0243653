#include "pipeline/wholepage/PlainPrint.h"

#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>

namespace {

// Lines of one block have much the same height, and begin or end near each other. Wide gaps may part columns.
bool areOneBlock(const std::vector<PrintLine>& lines, const Bitmap& large, int height, const PassSettings& settings) {
    const int widestGap = lines.size() == 1 ? std::min(3 * height, settings.across(30)) : height;
    const auto isWhole = [&](const PrintLine& line) {
        return 2 * heightOf(line) >= height && whiteIn(large, line, widestGap + 1).empty();
    };
    const auto areApart = [&](const PrintLine& above, const PrintLine& line) {
        return 2 * (sharedColumns(above, line) + 1) < std::min(widthOf(above), widthOf(line)) ||
               2 * (line.top - above.bottom) > 3 * height;
    };
    return std::ranges::all_of(lines, isWhole) && std::ranges::adjacent_find(lines, areApart) == lines.end();
}

// White that runs down through many lines parts columns even if it is no wider than a blank.
bool hasGutter(const std::vector<PrintLine>& lines, const Bitmap& large, int height) {
    constexpr size_t many = 8;
    for (size_t last = many - 1; last < lines.size(); ++last) {
        Box box = boxAround(lines);
        box.top = lines[last + 1 - many].top;
        box.bottom = lines[last].bottom;
        if (!whiteIn(large, box, height / 3 + 1).empty()) return true;
    }
    return false;
}

// Of lines on their side each letter is a piece by itself, and many rows have one.
bool areUpright(const std::vector<PrintLine>& lines, const Bitmap& large, int height) {
    if (lines.size() == 1) return widthOf(lines[0]) > 3 * height;
    const auto isWide = [&](const Box& piece) { return widthOf(piece) > 2 * height; };
    return std::ranges::any_of(
        lines, [&](const PrintLine& line) { return std::ranges::any_of(columnsIn(large, line, 1), isWide); });
}

} // namespace

std::optional<PlainPrint> findPlainPrint(const Bitmap& large, const PassSettings& settings) {
    const int highestLine = 2 * settings.down(16) - 1; // higher ink may be a ruling
    if (!Bm_IsEmpty(Bm_DropShortRunsH(large, 16 * settings.across(5)))) return std::nullopt;
    const std::vector<PrintLine> lines = linesOf(large);
    if (lines.empty()) return std::nullopt;
    const int height = heightOf(std::ranges::max(lines, {}, heightOf));
    if (height > highestLine || !areOneBlock(lines, large, height, settings) || hasGutter(lines, large, height))
        return std::nullopt;
    const Box block = boxAround(lines);
    const bool isDarkGround = 4 * Bm_CountPixels(large) > 3 * rectArea(block);
    if (isDarkGround) return std::nullopt;
    return PlainPrint{block, areUpright(lines, large, height)};
}

#include "pipeline/text/GutterMask.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

namespace {

// The last row in a direction before something that is printed across the gutter. Its strokes may be thin, but lie all
// over the width of the gutter; those of an upright ruling do not.
int lastOpenRow(const Bitmap& page, const Box& gutter, int row, int lastRow) {
    const int right = std::min(gutter.right, page.width - 1); // gutters end at whole cells of a grid
    std::vector<uint8_t> next(size_t(right - gutter.left + 1)), seen = next;
    for (const int step = row < lastRow ? 1 : -1; row != lastRow; row += step) {
        unpackPixels(page.row(row + step), gutter.left, right, false, next.data());
        std::ranges::transform(seen, next, seen.begin(), std::bit_or());
        if (2 * std::ranges::count(seen, 1) >= std::ssize(seen)) break;
    }
    return row;
}

// The longest white row near the end of a gutter, if it reaches well into both columns. What is printed across the
// gutter stays whole.
std::optional<Box> whiteRowAt(int end, const Box& gutter) {
    const Bitmap& page = Eng_PageImage();
    const int reach = Box_Height(gutter), least = 5 * reach, column = centreColumn(gutter);
    const int start = std::min(end, page.height - 1);
    const int first = lastOpenRow(page, gutter, start, std::max(end - reach, 0));
    const int last = lastOpenRow(page, gutter, start, std::min(end + reach, page.height - 1));
    std::optional<Box> longest;
    for (int y = first; y <= last; y++) {
        const int left = distanceToInk(page, column, y, -1, column);
        const int right = distanceToInk(page, column, y, 1, page.width - 1 - column);
        const Box row{.left = column - left, .top = y, .right = column + right, .bottom = y};
        if (std::min(left, right) > least && (!longest || Box_Width(row) > Box_Width(*longest))) longest = row;
    }
    return longest;
}

void paint(Bitmap& mask, const Box& onPage) {
    const int across = Pg_ScaleLevelX(1), down = Pg_ScaleLevelY(1);
    const int middle = std::min(centreColumn(onPage) >> across, mask.width - 1); // at least this one
    const int first = std::min((onPage.left + (1 << across) - 1) >> across, middle);
    const int last = std::clamp(((onPage.right + 1) >> across) - 1, middle, mask.width - 1);
    for (int y = onPage.top >> down; y <= std::min(onPage.bottom >> down, mask.height - 1); y++)
        Bm_SetBitRange(mask.row(y), first, last);
}

} // namespace

Bitmap gutterMask(const std::vector<WhiteLane>& gutters) {
    Bitmap mask = Pg_CreateLevelBitmap(1);
    const int overlap = 1 << Pg_ScaleLevelY(1);
    const auto takeWhiteRow = [&](int end, const Box& part) {
        const std::optional<Box> row = whiteRowAt(end, part);
        if (!row) return;
        paint(mask, *row);
        const auto [top, bottom] = std::minmax(row->top, end);
        paint(mask, {.left = part.left, .top = top, .right = part.right, .bottom = bottom});
    };
    for (const WhiteLane& gutter : gutters)
        for (size_t i = 0; i < gutter.parts.size(); i++) {
            Box part = gutter.parts[i];
            const bool isFirst = i == 0 || gutter.parts[i - 1].bottom + 1 < part.top;
            const bool isLast = i + 1 == gutter.parts.size() || part.bottom + 1 < gutter.parts[i + 1].top;
            if (isFirst) takeWhiteRow(part.top, part);
            if (isLast) takeWhiteRow(part.bottom, part);
            part.top = std::max(part.top - overlap, 0);
            paint(mask, part);
        }
    return mask;
}

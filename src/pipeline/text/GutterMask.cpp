#include "pipeline/text/GutterMask.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <optional>

namespace {

// The longest white row near the end of a gutter, if it reaches well into both columns. What is printed across the
// gutter stays whole; an upright ruling or a speck in it is nothing of that kind.
std::optional<Box> whiteRowAt(int end, const Box& gutter) {
    const Bitmap& page = Eng_PageImage();
    const int reach = Box_Height(gutter), least = 5 * reach, column = centreColumn(gutter);
    const int lastColumn = std::min(gutter.right, page.width - 1); // gutters end at whole cells of a grid
    const auto isOpen = [&](int y) { return 2 * inkInRange(page.row(y), gutter.left, lastColumn) < Box_Width(gutter); };
    int first = std::min(end, page.height - 1), last = first;
    while (first > std::max(end - reach, 0) && isOpen(first - 1)) first--;
    while (last < std::min(end + reach, page.height - 1) && isOpen(last + 1)) last++;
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

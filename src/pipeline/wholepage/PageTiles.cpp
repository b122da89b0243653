/*
 * Lays a grid of boxes over the inner part of the page, from its size and resolution alone, and
 * ranks such boxes by the ink that the current page image has in them.
 */
#include "pipeline/wholepage/PageTiles.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapCreation.h"

#include <algorithm>
#include <functional>

std::vector<Box> tilesOfPage(int multiple) {
    const PageGeometry& page = Eng_Page();
    // Rounds up: 300 dpi in multiples of 32 gives 320 pixels.
    const auto sideFor = [&](int dpi) { return (dpi + multiple - 1) / multiple * multiple; };
    const int width = sideFor(page.xDpi), height = sideFor(page.yDpi);
    const int left = page.width > 3 * width ? width : 64, top = page.height > 3 * height ? height : 64;
    std::vector<Box> tiles;
    // Only whole tiles count. With sides and margins of 320, a page 2550 pixels wide has five in a
    // row, and a page too small for one gives an empty list.
    for (int y = top; y + height <= page.height - top; y += height)
        for (int x = left; x + width <= page.width - left; x += width)
            tiles.push_back({.left = x, .top = y, .right = x + width - 1, .bottom = y + height - 1});
    return tiles;
}

std::vector<PageTile> printedTiles(const std::vector<Box>& boxes) {
    const ImageRows page = imageRows(Eng_PageImage());
    std::vector<PageTile> tiles;
    for (const Box& box : boxes) tiles.push_back({box, Ip_CountBits({page, box})});
    std::erase_if(tiles, [](const PageTile& tile) { return tile.ink == 0; });
    std::ranges::stable_sort(tiles, std::greater(), &PageTile::ink);
    return tiles;
}

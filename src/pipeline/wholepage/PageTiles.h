#pragma once

// The page in tiles of about an inch, for tests of how its print looks.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <vector>

struct PageTile {
    Box box;
    int64_t ink;
};

// Without the edges of the page. Sides are multiples of so many pixels.
std::vector<Box> tilesOfPage(int multiple);

// Those with ink, the darkest first
std::vector<PageTile> printedTiles(const std::vector<Box>&);

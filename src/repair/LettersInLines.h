#pragma once

// Whether the page holds print at all, and which way its lines run, before any letter is read.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// Pieces of ink, in an order that soon tells which of them stand in line.
class PiecesOfLines {
public:
    explicit PiecesOfLines(std::vector<Box>);

    // One of like height, on its right and less than `reach` away. Null: there is none.
    const Box* nextOf(const Box&, int reach) const;

    std::vector<Box> boxes;
};

// Pieces that have a neighbour of like height in a line. None when their share of all pieces is less than so many per
// cent, as in a picture.
struct LettersInLines {
    int across = 0, down = 0;
};

enum class Print { Dark, Light };
LettersInLines findLettersInLines(const Bitmap& page, int dpi, Print, int leastShare = 50);

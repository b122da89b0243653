#pragma once

// Regions of the page as layout analysis works on them: pictures, rulings and frames. Texts are in TextRegion.h.
// Lengths are tenths of a millimetre; boxes take in their edges.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <vector>

struct LATextRgn;

enum class RegionClass { Other, Picture, Text, HorizontalRuling, VerticalRuling };

// A region is its box, and has the box of the space around it.
struct LARgn : Box {
    LARgn(RegionClass, int id, const Box&);

    RegionClass kind;
    int id;    // of the block, picture or ruling on the page
    Box space; // it may grow into; its own box until computeFreeExtents measures it

    int width() const { return right - left + 1; }
    int height() const { return bottom - top + 1; }
    int64_t area() const { return int64_t{width()} * height(); }
    int horizontalSum() const { return left + right; } // twice the middle
    int verticalSum() const { return top + bottom; }

    void unite(const LARgn&); // the spaces too, as far as both reach

    // With 3 mm to spare on every side, while the middle of the other lies inside.
    bool containsRegion(const Box&) const;
};

struct LAPicRgn : LARgn {
    LAPicRgn(int id, const Box&);

    Box found, foundSpace; // box and space as the last snapshotPictures saw them
    bool isMerged = false; // into another picture
};

struct LARulingRgn : LARgn {
    using LARgn::LARgn;

    // A side of four that close a box; too tall a box is no frame.
    bool isBoxSide = false, isFrameSide = false;
    bool inFrame = false, inPicture = false;

    bool isFree() const { return !isBoxSide && !isFrameSide && !inFrame; }
};

// A box of rulings around pictures or text, or two rulings above and below them.
struct LAFrameRgn : LARgn {
    LAFrameRgn(const Box&, bool isClosed);

    bool isClosed; // has both upright sides
    std::vector<LATextRgn*> texts;
    std::vector<LAPicRgn*> pictures;
    int64_t textArea = 0;
    int textLines = 0;

    LAPicRgn* mainPicture() const; // the largest; null when there is too much text for a frame of pictures
};

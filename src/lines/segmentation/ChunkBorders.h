#pragma once

// Cutting along the contours of two neighbouring pieces of ink.

#include "lines/segmentation/CutPositions.h"

enum class BorderCut {
    OfChunks,
    OfPieces,
    OfSmallPiece // the left one is small: the right one may not reach under or over it
};

// Null: there is no such border.
std::unique_ptr<CutPosition> Wc_CutBetweenChunks(const Lattice&, const SChunk& left, const SChunk& right, BorderCut);

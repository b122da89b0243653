#pragma once

// Cutting a chunk between the pieces of ink that it consists of.

#include "lines/segmentation/CutPositions.h"

// Borders between neighbouring pieces that read as characters of their own.
std::vector<std::unique_ptr<CutPosition>> Wc_ProposeCuts(const Lattice&, SChunk&);

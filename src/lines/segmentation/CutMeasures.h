#pragma once

// What lies on a cut and beside it.

#include "lines/segmentation/CutPositions.h"

// Finds the ink that the cut crosses and, in blank rows, the nearest ink up to `reach` columns away.
void Wc_MeasureCutPath(const Lattice&, CutPosition&, int reach);

// Sorts the inner cuts from left to right; of two that part the same ink the better one stays.
void Wc_SortAndMergeCuts(const Lattice&, std::vector<std::unique_ptr<CutPosition>>&);

#pragma once

// The runs of a wide fragment, told apart into a long horizontal stroke and the letters that hang on it.

#include "fragments/FragmentRecord.h"
#include "imaging/runs/RunGraph.h"

#include <optional>

namespace RunType {
enum {
    Ink = 1,
    Stroke,
    AboveStroke, // touches it, within its columns
    BelowStroke,
    Isolated, // between a stroke and blank rows
    ChainEnd, // of runs that lie one beneath the other, each with no other neighbour
    Chain
};
}

// None: the fragment has no such stroke, or the stroke is a part of its letter or frame.
std::optional<DkRunGraph> Dk_BuildStrokeGraph(const FragmentRecord&, int rowsPerMm);

// Whether letters come off with the strokes, and not only stems and serifs
bool carriesLetters(const DkRunGraph&, int rowsPerMm);

// Where letters run into the stroke, their last run widens. It gets the width of the run before, and is ink again.
void Dk_ReclaimStrokeNeighbours(DkRunGraph&);

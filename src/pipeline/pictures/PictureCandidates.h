#pragma once

// Where drawings and pictures may be.

#include "pipeline/rulings/RulingMasks.h"

// The page's white ground, at the middle scale. Lines of text between long stretches of white belong to it, so that
// nothing but ground is left of plain text.
struct WhiteGround {
    Bitmap areas;
    Bitmap longLines; // what only the longest stretches take in; false when not asked for
};
WhiteGround Pg_WhiteRunLevels(const RulingMasks&, const PassSettings&, bool withLongLines);

struct CandidateInk {
    Bitmap ink;       // that hangs together with what lies outside the ground
    Bitmap textLines; // what may be text, as areas
};
// The ink at the middle scale, and at the large one with pictures and rulings
CandidateInk Pg_FindCandidateAreas(const Bitmap& ink, const Bitmap& allInk, const WhiteGround&, const PassSettings&);

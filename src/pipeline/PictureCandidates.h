#pragma once

// Where drawings and pictures may be.

#include "pipeline/RulingMasks.h"

// What is left of the page, at the middle scale, without its white ground. Lines of text between long stretches of
// white belong to the ground, so that nothing is left of plain text.
Bitmap Pg_FindCandidateAreas(const RulingMasks&, const PassSettings&);

#pragma once

struct SChunk;

// Orders the readings I, l and 1 by the shape of the stroke's ends. `doubtCapital`: lower an I that looks like a 1. The
// chunk's best score.
int Wd_ResolveIl1Shape(SChunk&, bool doubtCapital);

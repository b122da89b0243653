#pragma once

struct ScanFragment;

// Whether a fragment of an inverted region lies off the dark areas, and is thus no print.
bool Pg_MeasureBoxEdgeInk(const ScanFragment&);

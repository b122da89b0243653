#pragma once

#include "engine/Memory.h"
#include "fragments/ScanFragment.h"

RecordPool<ScanFragment>& scanFragmentPool();

// With the flag for its size, and without cells.
ScanFragment* newScanFragment(const Box&, int ink, int region);

void appendCell(ScanFragment&, SpanCell*);

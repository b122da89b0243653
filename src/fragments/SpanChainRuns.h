#pragma once

// A fragment's chain of runs as a run list.

#include "imaging/runs/RunList.h"

#include <cstdint>

struct ScanFragment;

// The fragment at 1 / 2^shift of its size. Returns its ink: the fragment's own count when nothing is reduced, else the
// pixels of the list.
int64_t Run_FromSpanChain(const ScanFragment&, RunList&, int columnShift, int rowShift);

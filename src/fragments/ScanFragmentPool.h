#pragma once

#include "engine/control/Memory.h"
#include "fragments/ScanFragment.h"

RecordPool<ScanFragment>& scanFragmentPool();

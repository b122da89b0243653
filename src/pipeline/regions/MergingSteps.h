#pragma once

// The regions that a pass found are made whole: what belongs together becomes one, dirt goes.

#include <functional>

struct PassImages;
struct PageImageDescriptor;

void mergeRegions(const PassImages&, PageImageDescriptor& map, bool isStrong);

// Called before a region goes into another one; 0: nobody takes it. None, unless somebody wants to see.
using MergeWatch = std::function<void(const char* step, int region, int taker)>;
MergeWatch& Pg_MergeWatch();

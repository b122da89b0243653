#pragma once

#include "host/HostPage.h"

#include <functional>

// Rough print is grey made of dots, and black whose blurred edges were. Each pixel's colour says little there, the
// pixels around it tell more.

// Whether so much of the page's print is rough
bool hasRoughPrint(const hostara::BitImage&, int leastPercent);

// The page in twice its resolution, with rough print as it may have looked on paper. Letters that touch tend to part.
// `isFaint`: all print instead, with the thin strokes that it lost. `goesOn` is asked now and then; the image is left
// unfinished when it says no.
hostara::BitImage restoredPrint(const hostara::BitImage&, bool isFaint, const std::function<bool()>& goesOn);

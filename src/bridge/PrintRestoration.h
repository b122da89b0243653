#pragma once

#include "host/HostPage.h"

// Rough print is grey made of dots, and black whose blurred edges were. Each pixel's colour says little there, the
// pixels around it tell more.

// Whether so much of the page's print is rough
bool hasRoughPrint(const hostara::BitImage&, int leastPercent);

// The page in twice its resolution, with rough print as it may have looked on paper. Letters that touch tend to part.
// `isFaint`: all print instead, with the thin strokes that it lost.
hostara::BitImage restoredPrint(const hostara::BitImage&, bool isFaint);

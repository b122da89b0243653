#pragma once

// Puts the pieces of insets together: what touches or nearly touches, one above the other, becomes one region; stacks
// side by side with no other text between them become one of several parts.

#include "layout/articles/RegionGroup.h"

void assembleInsets(LA&, const LARegionGroup& leftover);

#pragma once

// Columns stand side by side, within the page's content.

#include "layout/order/ColumnStrips.h"

// Far too wide columns lose the narrowest of them, whose texts go to its neighbours; others shrink and move.
void fitColumns(LA&, int band, std::vector<ColumnStrip>&);

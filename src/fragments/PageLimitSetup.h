#pragma once

// Computes pageLimits() for a page of this resolution and the type sizes of the parameters.
void Ln_GroupingPageLimits(int xDpi, int yDpi);

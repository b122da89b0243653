#pragma once

// The runs that make up an analysis.

#include "layout/LA.h"

struct PageContext;

// With a join target, the text model that the table stands for: pieces of its lists and tables join up first, where
// there is more than a short text.
void La_RunLayoutAnalysis(PageAccessTable&, const LaOptions&, const PageContext* joinTarget = nullptr);

// Puts the page in order, and changes nothing else of it.
void La_RunRegionPass(PageAccessTable&, const LaOptions&);

// Takes small and marginal texts that hold no letters off the page.
void removeMarginNoise(LA&);

#pragma once

// The runs that make up an analysis.

#include "layout/LA.h"

struct LayoutWishes {
    LaOptions options;
    bool findsArticles = false;
    bool joinsByBands = false;   // all text that stands free of marked texts and tables
    bool joinsSingleFlow = true; // the same, when next to nothing stands side by side
};

LayoutWishes wishesOfParameters();
void analyseLayout(PageAccessTable&, const LayoutWishes&);

// Takes small and marginal texts that hold no letters off the page.
void removeMarginNoise(LA&);

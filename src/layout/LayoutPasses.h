#pragma once

// The runs that make up an analysis.

#include "layout/LA.h"

struct PageContext;

struct LayoutWishes {
    LaOptions options;
    bool findsArticles = false;
    bool joinsByBands = false;   // all text that stands free of marked texts and tables
    bool joinsSingleFlow = true; // the same, when next to nothing stands side by side
};

LayoutWishes wishesOfParameters();
void analyseLayout(PageAccessTable&, const LayoutWishes&);

// The same for a page that was read. Pieces of lists and tables join up first, where there is more than a short text.
void analyseRecognisedPage(PageContext&, const LayoutWishes&);

// What each text is, with its columns known, and no more: nothing is joined for its place, and no order written.
void findKinds(PageAccessTable&, const LayoutWishes&);

// Takes small and marginal texts that hold no letters off the page.
void removeMarginNoise(LA&);

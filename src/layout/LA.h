#pragma once

// One analysis of the page's layout, and how its pieces hang together.
//
// The page comes in as blocks, pictures and rulings through a PageAccessTable (page/). La_ImportRegions makes regions
// of them (regions/), which lie in the LaRegionLists of an LA. Steps are functions on an LA, one header for each
// concern: roles/ tells headers, footers, captions and insets from text, order/ cuts the page into bands, finds each
// band's columns and follows them down into the reading order, articles/ decides which columns belong together.
// LayoutPasses.cpp lines the steps up; La_WriteBackRegions hands kinds, marks and order to the page.
//
// A page is analysed several times over, each time by a new LA that reads what the one before wrote back.

#include "layout/PageStatistics.h"
#include "layout/order/BandColumn.h"
#include "layout/page/PageAccessTable.h"
#include "layout/regions/RegionLists.h"

struct LaOptions {
    bool joinsTexts = true;      // that follow each other, stand in one frame or are the caption of one picture
    bool joinsSingleFlow = true; // all that stand free of marked texts and tables, if hardly any stand side by side
    bool joinsByBands = false;   // the same, whatever stands side by side
    bool joinsAcrossPictures = true;
    bool headlinesStay = false;  // only regions of one type are joined
    bool headersAreText = false; // and footers
    bool findsInsets = false;    // against the columns of a band
    bool findsArticles = false;
};

struct LA {
    explicit LA(PageAccessTable& page, const LaOptions& options = {}) : page(page), options(options) {}

    PageAccessTable& page;
    LaOptions options;
    LaRegionLists regions;
    LaStats stats;

    int bandCount = 0;
    std::vector<LAColumn> bandColumns; // none, or one for each band

    const LAColumn* bandColumn(int band) const { // null for none
        return band >= 0 && band < int(bandColumns.size()) ? &bandColumns[band] : nullptr;
    }
};

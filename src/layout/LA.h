#pragma once

// One analysis of the page's layout, and how its pieces hang together.
//
// The page comes in as blocks, pictures and rulings through a PageAccessTable (page/). La_ImportRegions makes regions
// of them (regions/), which lie in the LaRegionLists of an LA. Steps are functions on an LA, one header for each
// concern: roles/ tells headers, footers, captions and insets from text, order/ cuts the page into bands, finds each
// band's columns and follows them down into the reading order, articles/ decides which columns belong together.
// LayoutAnalysis.cpp lines the steps up; La_WriteBackRegions hands kinds, marks and order to the page.
//
// A page is analysed several times over, each time by a new LA that reads what the one before wrote back.

#include "layout/PageStatistics.h"
#include "layout/order/BandColumn.h"
#include "layout/page/PageAccessTable.h"
#include "layout/regions/RegionLists.h"

struct LaOptions {
    bool joinsInOrder = true;    // pieces of a text that follow each other
    bool joinsFrameTexts = true; // all text in a frame
    bool joinsCaptions = true;   // the pieces of a picture's caption
    bool headlinesStay = false;  // only regions of one type are joined
    bool joinsAcrossPictures = true;
    bool findsInsets = false;    // against the columns of a band
    bool headersAreText = false; // and footers
};

struct LA {
    explicit LA(PageAccessTable&);
    LA(PageAccessTable&, const Box& pageBox);

    PageAccessTable& page;
    LaOptions options;
    LaRegionLists regions;
    LaStats stats;
    bool isPrepared = false;   // statistics, frames and free space are there
    bool hasShortText = false; // less than 85 mm from top to bottom: no headers and footers are looked for

    int bandCount = 0;
    std::vector<LAColumn> bandColumns; // none, or one for each band

    const LAColumn* bandColumn(int band) const; // null for none
};

#pragma once

// Cuts the page into bands: stretches in which text flows in one arrangement of columns.

#include "imaging/rects/RowRange.h"
#include "layout/LA.h"

void findBands(LA&); // sets bandCount and the band of every text

// Bands whose columns go on in the band below become one.
using RowRanges = std::vector<RowRange>; // from the top of the page, apart

void mergeBands(LA&, RowRanges bands, int lineGap); // lineGap: white that is higher parts lines

// Blocks of some lines side by side, none nearly as wide as a column below: the authors of an article stand over it.
bool areAuthors(LA&, const RowRange& above, const RowRange& below);

// The rows hold nothing but a heading, and columns start together below it.
bool isArticleHead(LA&, const RowRange&);

// A narrow column along one side of the page that is read in one piece, whatever bands the text beside it has.
TextList sideColumn(const LA&, bool atRight); // from the top; empty when there is none

// Gives the column a band of its own, when it holds notes to the text beside it or goes on beside several articles.
// It is on no list while the others have their bands. White that is higher than the gap parts articles.
bool setBeside(LA&, const TextList& column, bool atRight, int articleGap);

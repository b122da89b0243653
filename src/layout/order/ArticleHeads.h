#pragma once

// What shows that an article begins below a row, though its columns stand where those above do.

#include "layout/order/TextRows.h"

// One of the headings reaches out of the columns of the texts, so it stands over several.
bool reachOverColumns(const TextList& headings, const TextList&);

// Columns side by side begin at one height.
bool startTogether(const TextList&);

// The first line is a heading, and columns start together below it.
bool startsArticle(const TextList& above, TextList);

// Short texts side by side, one of which is neither flush with the text below it nor its heading: the authors over the
// columns, or date and price of a paper
bool areRowOfTheirOwn(const TextList&, const TextList& below);

// A line close over the next text of its column goes with that, even where other columns have their white elsewhere.
void lowerHeadings(TextRows&, int lineGap);

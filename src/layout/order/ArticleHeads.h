#pragma once

// What shows that an article begins below a row, though its columns stand where those above do.

#include "layout/order/TextRows.h"

// The title reaches out of the column below it, so it stands over others, too.
bool isOverColumns(const TextList& title, const TextList& below);

// The first line is a heading, and columns start together below it.
bool startsArticle(const TextList& above, TextList);

// Headlines stand over all, some over several of the columns that end above them.
bool beginsWithHeadlines(const TextList& above, const TextList&);

// Short texts side by side, one of which is neither flush with the text below it nor its heading: the authors over the
// columns, or date and price of a paper
bool areRowOfTheirOwn(const TextList&, const TextList& below);

// A line close over the next text of its column goes with that, even where other columns have their white elsewhere.
void lowerHeadings(TextRows&, int lineGap);

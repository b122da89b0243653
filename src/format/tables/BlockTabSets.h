#pragma once

// The tables of a block: found, described, and made alike where they belong together.

#include "format/FormatRecords.h"

void Fa_BlockTabSetPass(TextBlockRecord&);

void Fa_DescribeTabSets(TabSetArray&); // those without a description
// Gives the lines of the set a layout that another pass found.
void Fa_RedescribeTabSet(TabSet&, std::vector<TabEntry>);

void relateTabSets(TabSetArray&);         // and makes related ones alike
void settleTabDescriptions(TabSetArray&); // takes kept descriptions where equal ones exist

// Cells of several lines, and headings of some rows, leave lines between sets that hold text in one column only: the
// upper set takes them. Their paragraphs are to be made anew.
void takeLinesBetweenRows(TextBlockRecord&);

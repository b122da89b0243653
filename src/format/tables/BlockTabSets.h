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

// Sets of a block that were found apart but are rows of one table take each other's columns.
void Fa_HarmoniseMiddleSets(TabSetArray&);  // a set between two that agree takes their alignment
void Fa_AbsorbTabSets(TabSetArray&);        // a set with fewer columns takes those that it lacks, without text
void Fa_UnifyRelationTabSets(TabSetArray&); // related sets take the columns of all of them

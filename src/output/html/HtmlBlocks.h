#pragma once

#include "output/PageBlocks.h"
#include "output/html/HtmlStyles.h"

#include <functional>

// May write something before the paragraph or table that starts with the line.
using BetweenParts = std::function<void(const PageLine&)>;

// A block as paragraphs, headings and tables that flow as wide as the window is. Its last paragraph may go on in one of
// the blocks behind it: that part is written with it, and marked so.
void Html_WriteBlock(TextBlockRecord&, const HtmlStyles&, Blocks behind = {}, const BetweenParts& = {});

// A table, from the blocks that are its cells.
void writeGridTable(Blocks cells, const HtmlStyles&);

// Keeps the lines of the page, each behind its number. The numbers are the first block.
void writeNumberedLines(Blocks, const HtmlStyles&);

// Text, pictures and rulings, each at its place on the page.
void writePlacedPage(const PageContext&, const HtmlStyles&);

#pragma once

#include "engine/Parameters.h"
#include "format/FormatRecords.h"
#include "output/PageBlocks.h"
#include "output/html/HtmlStyles.h"
#include "pagetext/PageTextModel.h"

#include <functional>
#include <string>

// May write something before the paragraph or table of these lines.
using BetweenParts = std::function<void(const PageLine& first, const PageLine& last)>;

// A block as paragraphs, headings and tables that flow as wide as the window is. Its last paragraph may go on in one of
// the blocks behind it: that part is written with it, and marked so.
void Html_WriteBlock(TextBlockRecord&, const HtmlStyles&, Blocks behind = {}, const BetweenParts& = {});

// Those of its paragraphs that start above that place on the page and are not written yet, at the left of the element
// around them
bool hasPartsAbove(int baseline, TextBlockRecord&);
void writeNotesAbove(int baseline, TextBlockRecord&, const HtmlStyles&);

// A table, from sets of lines that go on one after the other in the same columns.
void writeTabTable(std::span<const TabSet* const>, const HtmlStyles&, bool isApart);

// A table, from the blocks that are its cells.
void writeGridTable(Blocks cells, const HtmlStyles&);

// Keeps the lines of the page, each behind its number. The numbers are the first block.
void writeNumberedLines(Blocks, const HtmlStyles&);

// Text, pictures and rulings, each at its place on the page.
void writePlacedPage(const PageContext&, const HtmlStyles&);

// What stands around the text of an HTML page. Files and directories are those of the parameters.
std::string textOf(Param); // empty when it is not set
std::string pathOf(const std::string& directory, const std::string& file);

void writeStyleSheet();                   // or the link to the caller's
void writeLinkToOtherForm(bool isPlaced); // of the same page: a text that flows, or all in its place
void writePicture(const ZoneEntry&, const std::string& style); // when the caller has one

// Links to the pages before and behind this one. Without any there is no bar.
void Html_EmitNavigationBar(bool isPlaced);

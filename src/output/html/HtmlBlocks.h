#pragma once

#include "output/PageBlocks.h"
#include "output/html/HtmlStyles.h"

// A block as paragraphs, headings, lists and tables that flow as wide as the window is. Its last paragraph may go on in
// one of the blocks behind it: that part is written with it, and marked so.
void Html_WriteBlock(TextBlockRecord&, const HtmlStyles&, Blocks behind = {});

#pragma once

#include "output/PageBlocks.h"
#include "output/html/HtmlStyles.h"

// Keeps the lines of the page, each behind its number. The numbers are the first block.
void writeNumberedLines(Blocks, const HtmlStyles&);

#pragma once

#include "output/PageBlocks.h"
#include "output/html/HtmlStyles.h"

// A table, from the blocks that are its cells.
void writeGridTable(Blocks cells, const HtmlStyles&);

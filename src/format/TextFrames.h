#pragma once

// Where the text of blocks and of the page stands, and the positions of lines in their blocks.

#include "pagetext/PageTextModel.h"

// Each block's text frame, from its lines. A block without text has that of its box.
void Fa_MeasureTextBlocks(PageContext&);

// The same, and the extents of the page. Then the positions in lines and gaps count from the block's origin. Once for a
// page.
void PrepareTextBlock(PageContext&);

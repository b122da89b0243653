#pragma once

// Pictures, other blocks and drop capitals that stand in the way of a block's lines.

#include "pagetext/PageTextModel.h"

// Marks the lines beside them, and those above and below one that parts the block. Positions are the page's.
void Fa_MarkIntrusions(PageContext&);

// Moves lines beside a box on their left to the block's edge, as if it were not there. Their textLeft stays.
void moveLinesBesideBoxes(TextBlockRecord&);

#pragma once

// Frames, labels and marks that show on a PostScript page how it was understood.

#include "pagetext/PageTextModel.h"

void notePage(const PageContext&);                // before the text: names, frames and columns
void chooseColourOfBlock(const TextBlockRecord&); // for its text: by what it is
void noteLineEnd(const PageLine&);                // at the current point, behind the line's last word

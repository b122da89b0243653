#pragma once

// The parts of a PostScript page beside its words.

#include "imaging/rects/Box.h"
#include "pagetext/PageTextModel.h"

// What every PostScript document begins with. Later text relies on it:
//   530 780 HangFromTop          makes the upper left corner of the paper the origin; the page needs so many points
//   12 /_Times-Bold F            chooses a font with the Western code page, by size and name
//   (word) 120 FittedShow        shows a word up to that place across
void writePostScriptProlog();

// Parts of the page image at their places. White stays clear.
void drawPageRect(Box pixels);
void drawRegion(int handle);

// Frames, labels and marks that show on a PostScript page how it was understood.
void notePage(const PageContext&);                // before the text: names, frames and columns
void chooseColourOfBlock(const TextBlockRecord&); // for its text: by what it is
void noteLineEnd(const PageLine&);                // at the current point, behind the line's last word

#pragma once

// The lines of print in a region, as far as nearly white rows part them: good enough to see how regions stand to each
// other. All lengths are those of the large image.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"
#include "imaging/runs/RunList.h"

#include <vector>

using PrintLine = Box;
inline int widthOf(const PrintLine& line) { return line.right - line.left + 1; }
inline int heightOf(const PrintLine& line) { return line.bottom - line.top + 1; }

std::vector<Box> piecesOf(const Bitmap&); // boxes of what hangs together
Box inkOfRow(const Bitmap&, int y);       // empty without any
std::vector<PrintLine> linesOf(const Bitmap&);
std::vector<PrintLine> linesIn(const Bitmap&, const Box&); // without specks

// Wider than blanks, between print, from top to bottom of the box
std::vector<ColumnSpan> whiteIn(const Bitmap&, const Box&, int widestBlank);
std::vector<Box> columnsIn(const Bitmap&, const Box&, int widestBlank); // that it parts, from the left

// How far ink lies from a column of a row, at most the reach; more without any
int distanceToInk(const Bitmap&, int x, int y, int step, int reach);
// Half of the print is no higher. Where lines lean, white rows don't part them, and blocks pass for high lines.
int heightOfWords(const Bitmap& large);

int usualHeight(const std::vector<PrintLine>&);
int usualStep(const std::vector<PrintLine>&); // from one to the next, of at least two

// Names, dates and numbers are hardly longer; columns of text are hardly narrower.
inline int widthOfEntry(int lineHeight) { return 8 * lineHeight; }
inline int widthOfColumn(int lineHeight) { return 12 * lineHeight; }

// No numbers below each other, which end at one edge, whatever their head does, and are short or all as long
bool areWords(const std::vector<PrintLine>&);

bool endsInColon(const PrintLine&);

// A bullet, or a number with a stop behind it
bool isMark(const PrintLine&, int lineHeight);
bool haveMarks(const Bitmap&, const std::vector<PrintLine>&); // before the texts of a list

// Lines are filled up before the next one begins.
bool isRunningText(const std::vector<PrintLine>&);

// How often white runs down through all lines, too wide for a word gap. What hangs before a few of them makes no
// column.
size_t countGutters(const Bitmap&, const std::vector<PrintLine>&);

struct ZonePrint {
    std::vector<PrintLine> lines; // from top to bottom
    size_t gutters;               // 0 for a few lines, too
    bool isText;                  // running text
};
ZonePrint zonePrint(const Bitmap& print, Point place); // all that it holds, from this place of the large image on

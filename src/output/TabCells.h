#pragma once

struct TabSet;
struct PageLine;
struct WhiteMarkup;

// Lays a cell of a table out with blanks. `pad`: blanks that the cell before still owes.
void Out_WriteTabCell(const TabSet&, PageLine&, const WhiteMarkup* gap, int column, int& pad);

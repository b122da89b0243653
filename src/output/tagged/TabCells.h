#pragma once

struct TabSet;
struct PageLine;
struct WhiteMarkup;

// Starts a cell of a table: its record, and blanks that bring its text to where the column is aligned. Notes how wide
// the cells of the column are. `pad`: blanks that the cell before still owes.
void Out_WriteTabCell(const TabSet&, PageLine&, const WhiteMarkup* gap, int column, int& pad);

#pragma once

// From white columns to the columns of text between them.

#include "format/tables/GapColumns.h"

#include <span>

// Fills the set's entries from the region's closed columns, for the lines that the set names.
void Fa_BuildTabEntries(GapRegion&, TabSet&);

enum class ColumnVerdict { Drop, MayStay, Separates };
// Of columns[index] over the lines from the first to the one of that index; the others are its neighbours.
ColumnVerdict Fa_ColumnGapVerdict(std::span<const GapColumn> columns, size_t index, PageLine& first, int lastIndex);

// The lines in which the column runs through a mere blank: the more, the likelier it is there by chance.
int Fa_CountUnflaggedGapLines(PageLine& first, const GapColumn&, int lastIndex);

// Where the text of these lines starts and ends, gaps at the lines' ends left out
int Fa_ColumnLeftBound(const PageLine& first, int lastIndex);
int Fa_ColumnRightBound(const PageLine& first, int lastIndex);

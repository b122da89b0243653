#pragma once

// Setting up, topping up and giving back the span cells of a page. Taking and returning single cells: SpanCell.h.

// The page's cells, at least 2. Their memory comes with the first use.
void Ln_AllocSpanBlock(int cells, int lowWater);

// Ends every cell, also those still held by fragments.
void Ln_ResetSpanPool();

// Makes sure of enough free cells, and of `wanted` ones where a single line needs more than usual. False: words that
// wait should be finished first, or without any there is no way on and a stop was requested.
bool Ln_EnsureFreeSpans(bool hasWaitingWords, int wanted = 0);

// Whether the free cells are below the mark at which words should be finished before new lines come.
bool Ln_SpansAreLow();

// All cells of the page, free or not.
int Ln_SpanCellCount();

// As many as there can ever be.
int Ln_MostSpanCells();

#pragma once

// Columns of plain text for the places of its cells, so that what stands one beneath the other on the page does so in
// the text. Text that is too long for its column pushes all that follow.

#include "output/plain/TextCells.h"

#include <span>
#include <vector>

class TextColumns {
public:
    // No text stands left of the margin. A column is as wide as a character: so many thousandths of a millimetre.
    TextColumns(std::span<const TextRow>, int marginLeft, int characterWidth);

    int columnOf(const TextCell&) const; // where its text starts, from 0

private:
    // At one position
    struct Slot {
        int edges;   // of cells; none: an empty slot
        int column;  // of the position alone, then that of its cluster
        int reached; // the column that the text before it ends at
        int shift;   // columns that text before it pushes it on
    };

    size_t indexOf(int position) const;
    int columnAt(int position) const;
    int widthInColumns(int from, int to) const;
    void markEdge(int position);
    void Txt_AddLineEdges(const TextRow&);
    void Txt_AssignColumns();
    size_t endOfCluster(size_t first) const;

    int left_, characterWidth_;
    std::vector<Slot> slots_;
};

#pragma once

// Tables and their cells.

#include "layout/regions/TextRegion.h"

struct LACellRgn : LARgn {
    LACellRgn(int id, const Box& box, int tableId) : LARgn(RegionClass::Other, id, box), tableId(tableId) {}

    int tableId, firstRow = 0, lastRow = 0, firstColumn = 0, lastColumn = 0;
};

struct LATableRgn : LATextRgn {
    LATableRgn(int id, const Box& box) : LATextRgn(id, box, TextType::CellTable) {
        lineCount = 0; // its cells add theirs
        isMarked = true;
    }

    std::vector<int> columnBounds, rowBounds; // one more than there are columns or rows; none without cells
    std::vector<LACellRgn*> inOrder;          // row by row
};

#pragma once

// Tables and their cells.

#include "layout/regions/TextRegion.h"

struct LACellRgn : LARgn {
    LACellRgn(int id, const Box&, int tableId);

    int tableId, firstRow = 0, lastRow = 0, firstColumn = 0, lastColumn = 0;
};

struct LATableRgn : LATextRgn {
    LATableRgn(int id, const Box&);

    int rowCount = 0, columnCount = 0;
    std::vector<int> columnBounds;   // one more than columns, from the left edge of the text column
    std::vector<LACellRgn*> inOrder; // row by row
};

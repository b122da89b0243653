#pragma once

// The columns of one band: of a stretch of the page in which text flows in one arrangement.

#include <vector>

struct TextColumn {
    int left, right;
    int textSize;   // mean, by lines
    int top, reach; // of its regions; reach: with the space above the wide ones
    int lines;
    bool isEmphasised; // throughout
};

struct LAColumn {
    int top, bottom, wideTop, wideBottom; // of its text, and of that in wide regions
    std::vector<TextColumn> columns;
    int headPicture = 0;                                                  // across its top; 0: none
    bool textFlowsOn = false, firstColumnIsFull = false, isRuled = false; // what LayoutFlag says of them

    int height() const { return bottom - top + 1; }
};

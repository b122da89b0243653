// Cells of a table stand one blank apart.

#include "output/OutputText.h"
#include "output/TabCells.h"

void Out_WriteTabCell(const TabSet&, PageLine&, const WhiteMarkup* gap, int, int&) {
    if (gap) Out_PutChar(' ');
}

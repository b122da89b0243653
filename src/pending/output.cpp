// HTML is empty yet. Cells of a table stand one blank apart.

#include "output/OutputText.h"
#include "output/PageWriters.h"
#include "output/TabCells.h"

void Html_WritePage(PageContext&, std::span<const BlockSelection>) {}

void Out_WriteTabCell(const TabSet&, PageLine&, const WhiteMarkup* gap, int, int&) {
    if (gap) Out_PutChar(' ');
}

/*
 * Sets up table cells as regions of class Other, and tables as marked text without lines of its
 * own.
 */
#include "layout/regions/TableRegion.h"

LACellRgn::LACellRgn(int id, const Box& box, int tableId) : LARgn(RegionClass::Other, id, box), tableId(tableId) {}

LATableRgn::LATableRgn(int id, const Box& box) : LATextRgn(id, box) {
    setTextType(TextType::CellTable);
    lineCount = 0; // its cells add theirs
    isMarked = true;
}

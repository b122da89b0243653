/*
 * Clips a box to the page and writes its bits as an inline image, closing the text object around
 * it because an image may not stand inside one.
 */
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "output/PagePrinting.h"
#include "output/images/Ascii85.h"
#include "output/images/PageCuttings.h"
#include "output/pdf/PdfWords.h"

void writePdfPicture(Box box) {
    if (!Out_ClipRectToPage(box)) return;
    const int width = Box_Width(box), height = Box_Height(box);
    const double across = double(pointsPerInch) / Eng_Page().xDpi, down = double(pointsPerInch) / Eng_Page().yDpi;
    printLine("ET");
    printLine("q");
    // An image fills a square of one unit, which this matrix scales and moves. The box includes
    // its bottom row, hence the + 1.
    printLine(width * across, 0, 0, height * down, box.left * across, -(box.bottom + 1) * down, "cm");
    printLine("BI /W", width, "/H", height, "/BPC 1 /CS /G /D [1 0] /F /A85 ID"); // a bit of ink is black
    printLine(ascii85(Out_CopyPageRect(box)) + "~>");
    printLine("EI");
    printLine("Q");
    printLine("BT");
}

/*
 * Puts parts of the page image into the PostScript text as hexadecimal data. startPicture saves
 * the graphics state, fits a unit square to the place and starts an operator that reads its data
 * from the same text; writeData must follow at once, and endPicture restores the state.
 */
#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxSize.h"
#include "output/PagePrinting.h"
#include "output/images/PageCuttings.h"
#include "output/images/ZoneImage.h"
#include "output/postscript/PostScriptParts.h"

namespace {

// The data are rows of width pixels, each from a new byte on, as hexadecimal digits. One bit is ink, more are a grey.
void startPicture(const Box& place, int width, int height, int bitsPerPixel = 1) {
    const double across = double(pointsPerInch) / Eng_Page().xDpi, down = double(pointsPerInch) / Eng_Page().yDpi;
    const bool isInk = bitsPerPixel == 1;
    printLine("gsave");
    // One row is read per call: 10 pixels of one bit take (10 + 7) / 8 = 2 bytes.
    printLine("/row", (width * bitsPerPixel + 7) / 8, "string def");
    // The box includes its last row of pixels, so its lower edge lies at bottom + 1.
    printLine(place.left * across, -(place.bottom + 1) * down, "translate");
    printLine(Box_Width(place) * across, Box_Height(place) * down, "scale");
    // The negative height puts the first row at the top. With true, imagemask paints the 1 bits in
    // the current colour and leaves the rest of the page untouched.
    printLine(width, height, isInk ? "true" : std::to_string(bitsPerPixel), "[", width, 0, 0, -height, 0, height, "]");
    printLine("{currentfile row readhexstring pop} bind", isInk ? "imagemask" : "image");
}

void writeData(std::string_view bytes) {
    constexpr std::string_view digits = "0123456789abcdef";
    constexpr size_t bytesInLine = 36;
    for (size_t i = 0; i < bytes.size(); i++) {
        Out_PutChar(uint8_t(digits[uint8_t(bytes[i]) >> 4]));
        Out_PutChar(uint8_t(digits[uint8_t(bytes[i]) & 15]));
        // readhexstring skips line ends, so strips of any length join up.
        if ((i + 1) % bytesInLine == 0 || i + 1 == bytes.size()) Out_PutChar('\n');
    }
}

void endPicture() { printLine("grestore"); }

}

void drawPageRect(Box pixels) {
    if (!Out_ClipRectToPage(pixels)) return;
    startPicture(pixels, Box_Width(pixels), Box_Height(pixels));
    writeData(Out_CopyPageRect(pixels));
    endPicture();
}

void drawRegion(int handle) {
    std::optional<ZoneImage> image = EncodeRegionImage(handle, ImageCoding::PlainRows);
    if (!image) return;
    // The image may have another resolution than the page: its own size describes the data, the
    // outline's box the place.
    startPicture(Obj_At(handle)->outline.box, image->width(), image->height(), image->bitsPerPixel());
    for (std::string strip; !(strip = image->encodeStrip()).empty();) writeData(strip);
    endPicture();
}

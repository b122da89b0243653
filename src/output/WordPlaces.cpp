#include "output/WordPlaces.h"

#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "output/PagePrinting.h"

namespace {

int pixels(int boxValue, int dpi) {
    return Eng_GetParam(Param::BoxesInPixels) ? boxValue : boxValue * dpi / tenthsOfMmPerInch;
}

}

int boxValueOf(int tenthsOfMm, int dpi) {
    return Eng_GetParam(Param::BoxesInPixels) ? tenthsOfMm * dpi / tenthsOfMmPerInch : tenthsOfMm;
}

Box pixelsOf(const WordValues& word) {
    const Box& box = word.box;
    const int xDpi = Eng_Page().xDpi, yDpi = Eng_Page().yDpi;
    return {.left = pixels(box.left, xDpi),
            .top = pixels(box.top, yDpi),
            .right = pixels(box.right, xDpi),
            .bottom = pixels(box.bottom, yDpi)};
}

PaperPlace placeOf(const WordValues& word) {
    const Box box = pixelsOf(word);
    const int baseline = pixels(word.baseline, Eng_Page().yDpi);
    const double across = double(pointsPerInch) / Eng_Page().xDpi, down = double(pointsPerInch) / Eng_Page().yDpi;
    return {box.left * across, (box.right + 1) * across, (baseline + 1) * down};
}

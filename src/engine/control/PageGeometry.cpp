/*
 * Holds the one page geometry, handed out read-only by Eng_Page and writable by Eng_EditPage.
 */
#include "engine/control/PageGeometry.h"

#include "engine/control/PageImage.h"

namespace {
PageGeometry page{};
}

const PageGeometry& Eng_Page() { return page; }
PageGeometry& Eng_EditPage() { return page; }

int tenthsOfMm(int pixels, int dpi) {
    const int64_t tenths2 = int64_t(pixels) * 508; // half tenths of a millimetre, times dpi
    // Adding dpi, half the divisor, with the sign of pixels rounds to the nearest tenth: 300
    // pixels at 300 dpi give 254.
    return int((tenths2 + (pixels < 0 ? -dpi : dpi)) / (2 * int64_t(dpi)));
}

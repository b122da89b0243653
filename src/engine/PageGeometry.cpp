#include "engine/PageGeometry.h"

#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "engine/PageNotices.h"
#include "imaging/bitmap/BitmapCreation.h"

#include <utility>

namespace {

struct CurrentPage {
    PageGeometry geometry{};
    Bitmap image;
};

CurrentPage page;

} // namespace

const PageGeometry& Eng_Page() { return page.geometry; }
PageGeometry& Eng_EditPage() { return page.geometry; }
Bitmap& Eng_PageImage() { return page.image; }

void Eng_SetPageImage(Bitmap image) {
    page.image = std::move(image);
    page.geometry.width = page.image.width;
    page.geometry.height = page.image.height;
    page.geometry.rows = imageRows(page.image);
}

void Eng_TurnedPageImage(Bitmap image, bool byAQuarter) {
    Eng_SetPageImage(std::move(image));
    if (byAQuarter) {
        PageGeometry& geometry = page.geometry;
        std::swap(geometry.xDpi, geometry.yDpi);
        std::swap(geometry.givenXDpi, geometry.givenYDpi);
    }
    Eng_PageNotices().imageTurned();
}

void Eng_ReleasePageImage() {
    page = {};
    Eng_ClearFlags(Engine::HasImage);
}

bool Eng_IsLowResolution() {
    constexpr int lowestGoodDpi = 230;
    return page.geometry.givenXDpi < lowestGoodDpi || page.geometry.givenYDpi < lowestGoodDpi;
}

int tenthsOfMm(int pixels, int dpi) {
    constexpr int tenthsOfInch = 254; // tenths of a millimetre in an inch
    const int64_t doubled = int64_t(pixels) * 2 * tenthsOfInch;
    return int((doubled + (pixels < 0 ? -dpi : dpi)) / (2 * int64_t(dpi)));
}

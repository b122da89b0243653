#include "layout/page/LetterHeight.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/regions/ObjectPainting.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// Three quarters are no greater; 0 without any.
int upperQuartile(std::vector<int> values) {
    if (values.empty()) return 0;
    const auto quartile = values.begin() + 3 * values.size() / 4;
    std::ranges::nth_element(values, quartile);
    return *quartile;
}

// Of tall letters. Most strokes of a line stand between its baseline and the upper edge of small letters, if it has
// any, and some reach higher. Leaders have more, in few rows.
int tallLetters(const Bitmap& image) {
    const Bitmap print = openedH(image, std::max(Eng_Page().xDpi / 150, 1)); // without specks
    const Bitmap ends = without(print, erodedH(print, 2));                   // a pixel for each stroke in a row
    std::vector<int> strokes;
    for (int y = 0; y < print.height; ++y) strokes.push_back(countInk(ends.row(y), ends.width));
    std::vector<int> rows = strokes, heights;
    std::erase(rows, 0);
    const int many = upperQuartile(std::move(rows));
    strokes.push_back(0);
    for (int y = 0, top = 0; y <= print.height; ++y) {
        if (many > 0 && 2 * strokes[y] >= many) continue;
        const int small = y - top;
        int above = 0;
        while (above < std::min(small / 2, top) && 16 * strokes[top - above - 1] >= many) ++above;
        if (small > 0) heights.push_back(small + above);
        top = y + 1;
    }
    return upperQuartile(std::move(heights));
}

} // namespace

int letterHeight(const RegionObject& region) {
    const Box& box = region.outline.box;
    const int left = box.left / 8 * 8, width = box.right / 8 * 8 + 8 - left;
    const Bitmap area = Bm_NewFromRegion(Eng_PageImage(), left, box.top, width, Box_Height(box), {});
    Bitmap print = blankLike(area);
    Pg_PaintObject(print, region.handle, {left, box.top, 0, 0});
    Bm_RasterOp(area, print, region.mark == ObjectMark::Inverted ? RasterCode::AndNot : RasterCode::And);
    return tallLetters(print);
}

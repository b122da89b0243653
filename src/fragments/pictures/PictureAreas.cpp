/*
 * Keeps masks of a region's pictures on a reduced grid that covers the region's box. The
 * constructor cuts the page's picture masks to the region and adds fields of dots found among the
 * fragments; adjustTo then rebuilds the picture mask from the texture of the ink. Questions about
 * a box are answered by testing the one reduced pixel at its centre. Answers about pictures may
 * therefore change with adjustTo, while the dots stay as the constructor left them.
 */
#include "fragments/pictures/PictureAreas.h"

#include "engine/RegionObject.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/pictures/SpecialObjectMasks.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

template<class Test>
RectList boxesWhere(const OCR::FragmentVector& fragments, std::span<const InkTexture> textures, Test isWanted) {
    RectList boxes;
    for (size_t i = 0; i < fragments.size(); ++i)
        if (isWanted(textures[i])) boxes.push_back(fragments[i]->box);
    return boxes;
}

int longerSide(const Box& box) { return std::max(Box_Width(box), Box_Height(box)); }
// Adds half a unit before the shift: by 2, 13 becomes 3 and 14 becomes 4. A shift of 0 adds
// nothing.
int roundedShift(int value, int shift) { return (value + (1 << shift >> 1)) >> shift; }

}

PictureAreas::PictureAreas(int region, const OCR::FragmentVector& fragments, int xDpi, int yDpi)
    : widestDot(xDpi / 50), tallestDot(yDpi / 50) {
    const ReductionShifts shifts = Pg_GetReductionShifts();
    const Box& box = Obj_At(region)->outline.box;
    // The shifts, origin and size must be set before the first call of blank(), painted() or
    // windowOf(), which all use them. The page's masks are read with the same origin, so they must
    // lie on this grid too.
    columnShift = shifts.x + 1;
    rowShift = shifts.y + 1;
    left = box.left >> columnShift;
    top = box.top >> rowShift;
    // The right end is inclusive and rounded. At a shift of 3, columns 17 to 44 give left 2, right
    // 6 and width 5.
    width = roundedShift(box.right, columnShift) - left + 1;
    height = roundedShift(box.bottom, rowShift) - top + 1;

    pictures = blank();
    const SpecialObjectMasks& found = Pg_GetSpecialObjectMasks();
    for (const Bitmap* onPage : {&found.pictureCandidates, &found.pictures})
        if (*onPage) add(pictures, windowOf(*onPage));
    if (!Bm_IsEmpty(pictures)) {
        // The window is a rectangle, but the region may not fill it; what lies outside its outline
        // is taken out.
        Bitmap area = blank();
        Pg_PaintObject(area, region, {left, top, -columnShift, -rowShift});
        pictures = common(pictures, area);
    }
    dots = fieldsOfDots(fragments);
    add(pictures, dots);
    // Needs `dots` to be filled, as only dots on a field are measured.
    largestDot = usualDot(fragments);
}

// Scales back to pixels of the full page: with shifts of 3 and 3, one pixel stands for 64.
int64_t PictureAreas::pagePixels() const { return Bm_CountPixels(pictures) << (columnShift + rowShift); }

PictureAreas::Shares PictureAreas::adjustTo(const OCR::FragmentVector& fragments,
                                            std::span<const InkTexture> textures) {
    const Strel& broad = fixedElement(FixedElement::Square6);
    // Paints whole boxes, not the strokes in them.
    const auto inkWhere = [&](auto isWanted) { return painted(boxesWhere(fragments, textures, isWanted)); };
    const Bitmap ragged = inkWhere([](const InkTexture& texture) { return !texture.isSmooth(); });
    const Bitmap veryRagged = inkWhere([](const InkTexture& texture) { return texture.raggedness > 2 * texture.ink; });
    const Bitmap smooth = inkWhere([](const InkTexture& texture) { return texture.isSmooth(); });

    // The seeds: ragged boxes inside the known pictures, and dots. The opening below drops small
    // ones, with a smaller element where the region is at most nine rows high.
    const Bitmap core = closed(united(common(ragged, pictures), dots), broad);
    constexpr int lowRegion = 9;
    const FixedElement least = height <= lowRegion ? FixedElement::Square3 : FixedElement::Square5;
    const Bitmap reach = closed(united(pictures, veryRagged), broad);
    // Only parts of `reach` connected to a seed stay, so a picture without ragged ink or dots
    // vanishes, and very ragged ink that touches a seeded one joins it.
    pictures = dilated(connectedTo(opened(core, fixedElement(least)), reach, FillMode::Connected8), broad);
    return {Bm_CountPixels(pictures), Bm_CountPixels(dilated(dilated(smooth, broad), broad))};
}

bool PictureAreas::holdAsDot(const FragmentRecord& fragment) const {
    // The size limit keeps out a full stop that stands on a field of smaller dots.
    return isDot(fragment.box) && longerSide(fragment.box) <= largestDot && isInkAtCentreOf(fragment.box, dots);
}

Bitmap PictureAreas::blank(int scale) const { return Bm_Create(scale * width, scale * height); }

Bitmap PictureAreas::painted(const RectList& boxes, int scale) const {
    Bitmap image = blank(scale);
    // Scale 2 means one shift less. Only 1 and 2 fit this sum; at 3 the shifts would give four
    // times the size.
    const int finer = scale - 1;
    Pg_PaintRectList(boxes, image, {scale * left, scale * top, finer - columnShift, finer - rowShift});
    return image;
}

Bitmap PictureAreas::windowOf(const Bitmap& page) const {
    Bitmap window = blank();
    Bm_CopyRect(page, {.left = left, .top = top, .right = left + width - 1, .bottom = top + height - 1}, window,
                {0, 0});
    return window;
}

// Dots so close to one another that there is no room for a line of print between them.
Bitmap PictureAreas::fieldsOfDots(const OCR::FragmentVector& fragments) const {
    RectList boxes;
    for (const auto& fragment : fragments)
        if (isDot(fragment->box)) boxes.push_back(fragment->box);
    const Bitmap joined = dilated(painted(boxes, 2), fixedElement(FixedElement::Square2));
    // Erosion leaves something only where the joined dots form a solid patch, so a single row of
    // dots gives no seed. The fields then grow back to full extent from the seeds and are halved
    // to the size of the other masks.
    const Bitmap dense = eroded(joined, fixedElement(FixedElement::Square6));
    return halved(connectedTo(dense, joined, FillMode::Connected8));
}

// Full stops may stand on a field of smaller dots.
int PictureAreas::usualDot(const OCR::FragmentVector& fragments) const {
    FragHistogram sides(std::max(widestDot, tallestDot) + 1);
    for (const auto& fragment : fragments)
        if (isDot(fragment->box) && isInkAtCentreOf(fragment->box, dots)) sides.add(longerSide(fragment->box));
    // The top twentieth is ignored, so that a few larger dots do not raise the limit.
    return Frag_HistPercentileIndex(sides, 95);
}

bool PictureAreas::isDot(const Box& box) const { return Box_Width(box) <= widestDot && Box_Height(box) <= tallestDot; }

bool PictureAreas::isInkAtCentreOf(const Box& box, const Bitmap& image) const {
    const int x = (centreColumn(box) >> columnShift) - left, y = ((box.top + box.bottom) / 2 >> rowShift) - top;
    // A centre outside the window counts as no ink.
    return x >= 0 && y >= 0 && x < width && y < height && Bm_TestPixel(image, x, y);
}

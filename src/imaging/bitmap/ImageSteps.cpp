/*
 * Wraps operations that write into a second image so that they return a new one. Most functions go
 * through one of three helpers: combined works on a copy of the first image, made on a blank image
 * of the same size, and scaled on a new image of another size. Only add, remove and takeConnected
 * change an image of the caller.
 */
#include "imaging/bitmap/ImageSteps.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/LineMorphology.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/RunSmoothing.h"
#include "imaging/scaling/Scaling.h"

#include <algorithm>

namespace {

// The other image is applied to the copy, so for AndNot the order counts: the result is the first
// image less the ink of the second.
Bitmap combined(const Bitmap& image, const Bitmap& other, RasterCode code) {
    Bitmap result = copyOf(image);
    Bm_RasterOp(other, result, code);
    return result;
}

// A width of 5 gives 3, so the last odd column or row is kept.
int half(int size) { return (size + 1) / 2; } // what is left over counts too

// Of an operation that changes a second image
template<class Operation, class... Arguments>
Bitmap made(Operation operation, const Bitmap& image, Arguments&&... arguments) {
    // The operation's return value is dropped. An element that Bm_ErodeStrel and its relatives
    // refuse with -1 therefore gives a blank image.
    Bitmap result = blankLike(image);
    operation(image, result, arguments...);
    return result;
}

template<class Operation, class... Arguments>
Bitmap scaled(int width, int height, Operation operation, const Bitmap& image, Arguments&&... arguments) {
    // The margins stay as wide as those of the source, whatever the scale.
    Bitmap result = Bm_Create(width, height, image.margins);
    operation(image, result, arguments...);
    return result;
}

} // namespace

Bitmap copyOf(const Bitmap& image) { return Bm_Clone(image, true); }
Bitmap partOf(const Bitmap& image, const Box& box) {
    // Both ends of the box belong to it, hence the + 1: columns 10 to 14 make a part 5 wide. The
    // image's margins are not passed on.
    Bitmap part = Bm_Create(box.right - box.left + 1, box.bottom - box.top + 1);
    Bm_CopyRect(image, box, part, {0, 0});
    return part;
}

Bitmap blankLike(const Bitmap& image) { return Bm_Clone(image, false); }
Bitmap inverted(const Bitmap& image) { return made(Bm_RasterOp, image, RasterCode::Not); }
Bitmap united(const Bitmap& image, const Bitmap& other) { return combined(image, other, RasterCode::Or); }
Bitmap common(const Bitmap& image, const Bitmap& other) { return combined(image, other, RasterCode::And); }
Bitmap without(const Bitmap& image, const Bitmap& removed) { return combined(image, removed, RasterCode::AndNot); }
// In place, unlike united: the image that receives the ink comes first here but second in
// Bm_RasterOp.
void add(Bitmap& image, const Bitmap& ink) { Bm_RasterOp(ink, image, RasterCode::Or); }
void remove(Bitmap& image, const Bitmap& ink) { Bm_ClearWordsOf(ink, image); }

Bitmap eroded(const Bitmap& image, const Strel& element) { return made(Bm_ErodeStrel, image, element); }
Bitmap dilated(const Bitmap& image, const Strel& element) { return made(Bm_DilateStrel, image, element); }
Bitmap opened(const Bitmap& image, const Strel& element) { return made(Bm_Open, image, element); }
Bitmap closed(const Bitmap& image, const Strel& element) { return made(Bm_Close, image, element); }

Bitmap closedByBlock(const Bitmap& image, int width, int height) {
    constexpr int longestLineH = 62;
    width = std::clamp(width, 1, longestLineH);
    // The height goes through Bm_VerticalLine, so that the block is as high as the line that
    // closedV would use for the same number.
    return closed(image, blockElement(width, Bm_VerticalLine(height).height));
}

Bitmap erodedH(const Bitmap& image, int length) { return made(Bm_ErodeLineH, image, length); }
// The last argument has to be written out, because a function passed as a parameter loses its
// default arguments.
Bitmap dilatedH(const Bitmap& image, int length) { return made(Bm_DilateLineH, image, length, false); }
Bitmap openedH(const Bitmap& image, int length) { return made(Bm_OpenLineH, image, length); }
Bitmap closedH(const Bitmap& image, int length) { return made(Bm_CloseLineH, image, length); }
Bitmap erodedV(const Bitmap& image, int length) { return made(Bm_ErodeLineV, image, length); }
Bitmap dilatedV(const Bitmap& image, int length) { return made(Bm_DilateLineV, image, length); }
Bitmap openedV(const Bitmap& image, int length) { return made(Bm_OpenLineV, image, length); }
Bitmap closedV(const Bitmap& image, int length) { return made(Bm_CloseLineV, image, length); }

Bitmap longRuns(const Bitmap& image, int longerThanH, int longerThanV) {
    // Both filters read the original image, so a pixel stays if its run is long enough in either
    // direction. With both limits at 10, a bar of 30 by 2 pixels survives through its rows alone.
    return united(Bm_DropShortRunsH(image, longerThanH), Bm_DropShortRunsV(image, longerThanV));
}

Bitmap connectedTo(const Bitmap& seeds, const Bitmap& mask, int fillMode) {
    // takeConnected removes what it finds from the mask, so it gets a copy here and the caller's
    // mask stays whole.
    Bitmap rest = copyOf(mask);
    return takeConnected(seeds, rest, fillMode);
}

Bitmap takeConnected(const Bitmap& seeds, Bitmap& mask, int fillMode) {
    Bitmap connected = blankLike(mask);
    Bm_SeedFill(seeds, mask, connected, fillMode);
    return connected;
}

Bitmap joinedH(const Bitmap& image, int widestGap) { return made(Bm_FilterRunsH, image, widestGap, Outside::Blank); }
Bitmap joinedV(const Bitmap& image, int widestGap) { return made(Bm_FilterRunsV, image, widestGap, Outside::Blank); }
Bitmap withoutHoles(const Bitmap& image, int fillMode) { return made(Bm_SeedFillFrom, image, fillMode); }

Bitmap halved(const Bitmap& image, int inkOfFour) {
    return scaled(half(image.width), half(image.height), Bm_ThreshReduce2, image, inkOfFour);
}
Bitmap doubled(const Bitmap& image) { return scaled(2 * image.width, 2 * image.height, Bm_Expand2, image); }
Bitmap halvedColumns(const Bitmap& image, RasterCode code) {
    return scaled(half(image.width), image.height, Bm_ReduceColumns2, image, code);
}
Bitmap halvedRows(const Bitmap& image, RasterCode code) {
    return scaled(image.width, half(image.height), Bm_ReduceRows2, image, code);
}
// The caller gives the width because halving loses it: 5 and 6 columns both become 3, and doubling
// alone would always give 6.
Bitmap doubledColumns(const Bitmap& image, int width) { return scaled(width, image.height, Bm_ExpandColumns2, image); }
Bitmap doubledRows(const Bitmap& image, int height) { return scaled(image.width, height, Bm_ExpandRows2, image); }

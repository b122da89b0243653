/*
 * Checks erosion, dilation, opening, closing, gap filling and directional growth on packed bitmaps
 * against plain versions that look at one pixel at a time. The plain versions work on PixelGrid,
 * where everything outside the image is blank, and build a new grid for each step. Most tests hand
 * a bitmap operation and its plain counterpart to compareWithPixels, which runs both on random
 * images. Edge lengths, number lookups and refused arguments are checked with fixed cases instead.
 */
#include "RandomImages.h"

#include "imaging/bitmap/DirectionalFill.h"
#include "imaging/bitmap/LineMorphology.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/RunSmoothing.h"

namespace {

// A pixel stays when each cell of value 1 falls on ink and each cell of value 2 on blank; other
// cells do not matter. Since outside is blank, a 1 that reaches over the edge fails and a 2 there
// is satisfied.
PixelGrid eroded(const PixelGrid& image, const Strel& element) {
    return gridOf(image.width, image.height, [&](int x, int y) {
        for (int i = 0; i < int(element.cells.size()); ++i) {
            bool ink = image(x + i % element.width - element.originX, y + i / element.width - element.originY);
            if ((element.cells[i] == 1 && !ink) || (element.cells[i] == 2 && ink)) return false;
        }
        return true;
    });
}

// Asks from the target's side which ink could reach it, so the cell's distance from the origin is
// subtracted where eroded adds it. Only cells of value 1 spread ink.
PixelGrid dilated(const PixelGrid& image, const Strel& element) {
    return gridOf(image.width, image.height, [&](int x, int y) {
        for (int i = 0; i < int(element.cells.size()); ++i)
            if (element.cells[i] == 1 &&
                image(x - (i % element.width - element.originX), y - (i / element.width - element.originY)))
                return true;
        return false;
    });
}

// With so much room around the image that nothing is lost on the way out and back.
PixelGrid closed(const PixelGrid& image, const Strel& element) {
    int aside = element.width, above = element.height;
    // Dilation may push ink over the edge by up to the size of the element. In a grid without room
    // that ink would be lost, and the erosion after it would then eat into ink at the edge.
    PixelGrid roomy = gridOf(image.width + 2 * aside, image.height + 2 * above,
                             [&](int x, int y) { return image(x - aside, y - above); });
    PixelGrid result = eroded(dilated(roomy, element), element);
    return gridOf(image.width, image.height, [&](int x, int y) { return result(x + aside, y + above); });
}

Strel horizontalLine(int length, int originX) { return {length, 1, originX, 0, true, std::vector<uint8_t>(length, 1)}; }

}

TEST(Morphology, ElementsMatchPixels) {
    std::vector<const Strel*> elements;
    // The loop takes FallingDiagonal as the last enumerator, so an element added after it would
    // not be tested.
    for (int i = 0; i <= int(FixedElement::FallingDiagonal); ++i) elements.push_back(&fixedElement(FixedElement(i)));
    for (int i = 1; i <= 48; ++i) elements.push_back(&builtinPattern(BuiltinPattern(i)));
    for (size_t i = 0; i < elements.size(); ++i) {
        const Strel* element = elements[i];
        // The number counts through both lists, so the 48 built-in patterns come after the fixed
        // elements.
        std::string name = "element " + std::to_string(i) + " ";
        compareWithPixels(
            name + "eroding", [&](auto& from, auto& to) { Bm_ErodeStrel(from, to, *element); },
            [&](auto& image) { return eroded(image, *element); });
        compareWithPixels(
            name + "dilating", [&](auto& from, auto& to) { Bm_DilateStrel(from, to, *element); },
            [&](auto& image) { return dilated(image, *element); });
    }
}

TEST(Morphology, SeventeenElementsHaveNumbers) {
    struct {
        int number, width, height, originX, originY;
    } cases[] = {{0, 2, 2, 0, 0}, {1, 3, 3, 1, 1},  {2, 4, 4, 1, 1},  {6, 2, 1, 1, 0},
                 {7, 1, 2, 0, 1}, {11, 3, 2, 1, 0}, {15, 5, 3, 2, 1}, {16, 3, 5, 1, 2}};
    for (const auto& [number, width, height, originX, originY] : cases) {
        const Strel* element = Bm_GetStrel(number);
        // Stops the test before the pointer is used, should a number be unknown.
        ASSERT_TRUE(element);
        EXPECT_EQ(std::tie(element->width, element->height, element->originX, element->originY),
                  std::tie(width, height, originX, originY))
            << number;
    }
    // Valid numbers run from 0 to 16; the neighbours on both sides give a null pointer.
    for (const int number : {-1, 17}) EXPECT_EQ(Bm_GetStrel(number), nullptr);
}

TEST(Morphology, OpeningAndClosingMatchPixels) {
    for (FixedElement number :
         {FixedElement::Square3, FixedElement::Square6, FixedElement::Disc6, FixedElement::Bar3FromLeft}) {
        const Strel& element = fixedElement(number);
        // Erosion comes first here, so the plain version needs no extra room. Closing dilates
        // first and therefore goes through closed.
        compareWithPixels(
            "opening", [&](auto& from, auto& to) { Bm_Open(from, to, element); },
            [&](auto& image) { return dilated(eroded(image, element), element); });
        compareWithPixels(
            "closing", [&](auto& from, auto& to) { Bm_Close(from, to, element); },
            [&](auto& image) { return closed(image, element); });
    }
}

TEST(Morphology, HorizontalLinesMatchPixels) {
    for (int n : {1, 2, 3, 4, 13, 62, 100}) {
        // Lengths above 62 act as 62, so 100 must give the same as 62. The origin is the middle
        // cell, or the left one of the two middle cells: 6 for 13 and 1 for 4. Length 2 is the
        // exception with origin 1, where the formula would give 0.
        int length = std::min(n, 62), origin = n == 2 ? 1 : (length - 1) / 2;
        // An origin in the last cell makes ink grow to the left only: with length 3, ink in column
        // 10 fills 8 to 10.
        Strel line = horizontalLine(length, origin), toTheLeft = horizontalLine(length, length - 1);
        compareWithPixels(
            "eroding", [&](auto& from, auto& to) { Bm_ErodeLineH(from, to, n); },
            [&](auto& image) { return eroded(image, line); });
        compareWithPixels(
            "dilating", [&](auto& from, auto& to) { Bm_DilateLineH(from, to, n); },
            [&](auto& image) { return dilated(image, line); });
        compareWithPixels(
            "one-sided", [&](auto& from, auto& to) { Bm_DilateLineH(from, to, n, true); },
            [&](auto& image) { return dilated(image, toTheLeft); });
        compareWithPixels(
            "opening", [&](auto& from, auto& to) { Bm_OpenLineH(from, to, n); },
            [&](auto& image) { return dilated(eroded(image, line), line); });
        compareWithPixels(
            "closing", [&](auto& from, auto& to) { Bm_CloseLineH(from, to, n); },
            [&](auto& image) { return closed(image, line); });
    }
}

TEST(Morphology, VerticalLinesFallToTheNextShorterLength) {
    // Pairs of the length asked for and the length that takes effect: 23 falls to 21, 60 to 39,
    // and 0 is raised to 1.
    for (auto [wanted, existing] : {std::pair{0, 1}, {4, 4}, {23, 21}, {60, 39}}) {
        // For even lengths the origin is the lower of the two middle cells, 2 for length 4, unlike
        // the horizontal lines, where it is 1.
        Strel line{1, existing, 0, existing / 2, true, std::vector<uint8_t>(existing, 1)};
        compareWithPixels(
            "eroding", [&](auto& from, auto& to) { Bm_ErodeLineV(from, to, wanted); },
            [&](auto& image) { return eroded(image, line); });
        compareWithPixels(
            "closing", [&](auto& from, auto& to) { Bm_CloseLineV(from, to, wanted); },
            [&](auto& image) { return closed(image, line); });
    }
}

TEST(RunSmoothing, GapsMatchPixels) {
    for (int gap : {1, 3, 12, 80})
        for (Outside outside : {Outside::Blank, Outside::Ink}) {
            // A blank pixel's gap, measured by walking from it along the row or down the column.
            auto filled = [=](const PixelGrid& image, int dx, int dy) {
                return gridOf(image.width, image.height, [&](int x, int y) {
                    if (image(x, y)) return true;
                    // The blank pixel itself counts, and the walks to both sides add the rest of
                    // its gap.
                    int length = 1;
                    bool isInside = true;
                    for (int direction : {-1, 1}) {
                        int atX = x + direction * dx, atY = y + direction * dy;
                        auto exists = [&] { return atX >= 0 && atY >= 0 && atX < image.width && atY < image.height; };
                        for (; exists() && !image(atX, atY); ++length) atX += direction * dx, atY += direction * dy;
                        // A walk ends on ink or outside the image. Ending outside in either
                        // direction marks a gap that touches the edge, which is filled only when
                        // the outside counts as ink. In "..#" the first two pixels are such a gap
                        // of length 2; in "#..#" the gap is filled under both settings if the
                        // limit allows 2.
                        isInside &= exists();
                    }
                    return length <= gap && (isInside || outside == Outside::Ink);
                });
            };
            compareWithPixels(
                "rows", [=](auto& from, auto& to) { Bm_FilterRunsH(from, to, gap, outside); },
                [=](auto& image) { return filled(image, 1, 0); });
            compareWithPixels(
                "columns", [=](auto& from, auto& to) { Bm_FilterRunsV(from, to, gap, outside); },
                [=](auto& image) { return filled(image, 0, 1); });
        }
}

TEST(RunSmoothing, RunsShrinkAndGrowOnTheRight) {
    Bitmap runs = Bm_Create(40, 1), result = Bm_Create(40, 1);
    for (auto [first, last] : {std::pair{0, 4}, {10, 13}, {20, 22}, {34, 37}}) Bm_SetBitRange(runs.row(0), first, last);
    Bm_ErodeRunsH(runs, result, 3);
    std::string kept, grown;
    auto list = [](std::string& text) {
        return [&](int first, int last) { text += std::to_string(first) + "-" + std::to_string(last) + " "; };
    };
    forEachRun(result.row(0), 40, list(kept));
    // Runs lose two pixels on the right: 0-4 becomes 0-2 and 10-13 becomes 10-11. The run 20-22,
    // exactly as long as the given 3, vanishes instead of leaving one pixel.
    EXPECT_EQ(kept, "0-2 10-11 34-35 ");
    Bm_Clear(result);
    Bm_DilateRunsH(runs, result, 4);
    forEachRun(result.row(0), 40, list(grown));
    // Each run gains three pixels on the right. 34-37 would reach 40 and is cut at 39, the last
    // column.
    EXPECT_EQ(grown, "0-7 10-16 20-25 34-39 ");
    // Growing in place comes last because it overwrites the runs which the earlier steps read.
    Bm_DilateRunsH(runs, runs, 4);
    EXPECT_EQ(PixelGrid(runs), PixelGrid(result));
}

TEST(DirectionalFill, GrowsWhereThePatternsMatch) {
    // In these texts 1 asks for ink, 2 for blank and 0 for neither, row by row. The four patterns
    // add ink below, to the right of, above and to the left of existing ink, in that order.
    const Strel patterns[] = {strelFrom("111/000/020", 1, 1), strelFrom("100/102/100", 1, 1),
                              strelFrom("020/000/111", 1, 1), strelFrom("001/201/001", 1, 1)};
    compareWithPixels(
        "family 1", [](auto& from, auto& to) { Bm_DirectionalFill(from, to, 3, 1, FillSteps::All, 2); },
        [&](PixelGrid image) {
            // Two rounds of four patterns make eight steps. Each step's matches are added before
            // the next pattern is tried, so the order of the patterns affects the result.
            for (int step = 0; step < 8; ++step) {
                PixelGrid matches = eroded(image, patterns[step % 4]);
                image = gridOf(image.width, image.height, [&](int x, int y) { return image(x, y) || matches(x, y); });
            }
            return image;
        });
    Bitmap image = Bm_Create(8, 8);
    // Refused arguments give -1: first a 2 in place of the 3 used above, then a family of 6.
    EXPECT_EQ(Bm_DirectionalFill(image, image, 2, 1, FillSteps::All, 1), -1);
    EXPECT_EQ(Bm_DirectionalFill(image, image, 3, 6, FillSteps::All, 1), -1);
}

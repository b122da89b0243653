#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

using namespace hostara;

namespace {

BitImage textPage() {
    std::string text;
    for (int i = 0; i < 40; ++i) text += "The ferry to Marrow Island leaves at nine; dogs ride free. ";
    return printPage(text, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"}).image;
}

// From the first row to the last, moving right by so many columns on its way
void paintStroke(BitImage& image, int left, int width, int firstRow, int lastRow, int slant = 0) {
    for (int y = firstRow; y <= lastRow; ++y)
        for (int x = 0; x < width; ++x) setInk(image, left + x + slant * y / image.height, y);
}

int differences(const BitImage& a, const BitImage& b) {
    int count = 0;
    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width; ++x) count += isInk(a, x, y) != isInk(b, x, y);
    return count;
}

}

TEST(StrokesAcrossThePage, GoAndLeaveLettersWhole) {
    const BitImage clean = textPage();
    struct {
        int width, slant;
    } const strokes[] = {{1, 0}, {3, 0}, {3, 30}, {4, 500}};
    for (const auto& [width, slant] : strokes) {
        BitImage page = clean;
        paintStroke(page, page.width / 3, width, 0, page.height - 1, slant);
        const int painted = differences(page, clean);
        const std::optional<BitImage> freed = withoutStrokesAcross(page);
        ASSERT_TRUE(freed) << width << ' ' << slant;
        EXPECT_LT(differences(*freed, clean), painted / 3) << width << ' ' << slant;
    }
}

TEST(StrokesAcrossThePage, GoFromTurnedPages) {
    const BitImage clean = textPage();
    struct {
        double tilt;
        int left;
    } const strokes[] = {{-0.05, clean.width / 6}, {-0.01, clean.width / 3}, {-0.025, clean.width / 32}};
    for (const auto& [tilt, left] : strokes) {
        BitImage page = clean;
        paintStroke(page, left, 2, int(tilt * (left - page.width / 2)), page.height - 1, int(-tilt * page.height));
        const int painted = differences(page, clean);
        const std::optional<BitImage> freed = withoutStrokesAcross(page, tilt);
        ASSERT_TRUE(freed) << tilt;
        EXPECT_LT(differences(*freed, clean), painted / 3) << tilt;
    }
}

TEST(StrokesAcrossThePage, GoSideBySide) {
    const BitImage clean = textPage();
    const auto freedOf = [&](const std::vector<int>& places) {
        BitImage page = clean;
        for (const int left : places) paintStroke(page, left, 3, 0, page.height - 1);
        const std::optional<BitImage> freed = withoutStrokesAcross(page);
        return freed ? differences(*freed, clean) : differences(page, clean);
    };
    const int middle = clean.width / 3, apart = clean.xDpi / 8;
    EXPECT_LT(freedOf({middle, middle + apart, middle + 2 * apart}), 2 * clean.height);

    const int margin = clean.width / 16; // where one may be a fold, and stays
    for (const int gap : {20, 40}) EXPECT_LT(freedOf({margin, margin + gap}), 4 * clean.height) << gap;
}

TEST(StrokesAcrossThePage, GoPastADashBesideTheirEnds) {
    BitImage page = textPage();
    const int left = page.width / 3, dash = 40;
    paintStroke(page, left, 2, 0, page.height - 1);
    paintStroke(page, left + dash, dash, 30, 31); // as beside the number of a page
    EXPECT_TRUE(withoutStrokesAcross(page));
}

TEST(StrokesAcrossThePage, GoFromSheetsOnADarkBed) {
    BitImage clean = textPage();
    for (int y = 0; y < clean.height; ++y)
        for (int x = 0; x < clean.width; ++x)
            if (std::min(y, clean.height - 1 - y) < 30 + x / 50) setInk(clean, x, y);
    BitImage page = clean;
    paintStroke(page, page.width / 3, 2, 0, page.height - 1);
    const int painted = differences(page, clean);
    const std::optional<BitImage> freed = withoutStrokesAcross(page);
    ASSERT_TRUE(freed);
    EXPECT_LT(differences(*freed, clean), painted / 3);
}

TEST(StrokesAcrossThePage, FoldsStayUnlessTheyCrossALetter) {
    BitImage page = textPage();
    const int margin = page.width / 16;
    paintStroke(page, margin, 2, 0, page.height - 1);
    EXPECT_FALSE(withoutStrokesAcross(page));
    paintStroke(page, margin - 10, 20, 500, 507); // the bar of a letter
    EXPECT_TRUE(withoutStrokesAcross(page));
}

TEST(StrokesAcrossThePage, RulingsStay) {
    BitImage page = textPage();
    const int margin = page.yDpi / 2, middle = page.width / 2;
    paintStroke(page, middle, 3, margin, page.height - margin); // between columns
    EXPECT_FALSE(withoutStrokesAcross(page));

    BitImage cutClose = textPage();
    cutClose.rows.erase(cutClose.rows.begin(), cutClose.rows.begin() + margin * cutClose.bytesPerRow);
    cutClose.height -= margin;
    paintStroke(cutClose, middle, 3, 0, cutClose.height - 1);
    EXPECT_FALSE(withoutStrokesAcross(cutClose));
}

/*
 * Checks which regions are found on drawn pages, which stains of a scan are kept out of them, and
 * how soon the search is done on pages with thousands of marks. The tests of RegionFinding draw
 * into a BitImage and let textsOf run the region search, or load the page and call a single step,
 * such as findWhiteLanes or Pg_AnalyseRegionGeometry, with zones they have added or found. The
 * test of outline tracing needs no page at all.
 */
#include "engine/Parameters.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/RegionPage.h"
#include "pipeline/outlines/OutlineTracing.h"
#include "pipeline/regions/RegionSearch.h"
#include "tools/TimeLimit.h"

#include <algorithm>
#include <cmath>

namespace {

TEST(OutlineTracing, FollowsARegionThatTouchesItselfAtACorner) {
    const char* rows[] = {"1110", "1010", "1101"}; // the last pixel hangs on by a corner alone
    Bitmap image = Bm_Create(4, 3);
    for (int y = 0; y < 3; y++)
        for (int x = 0; x < 4; x++)
            if (rows[y][x] == '1') Bm_SetBitRange(image.row(y), x, x);
    const std::vector<Point> corners = tracedCorners(image, {0, 0}, {1, 1});
    // Each pixel comes out two units wide with inclusive edges: column 2 covers 4 to 5, so the
    // right side lies at x = 5. The pixel that touches by a corner would reach 7, and no corner
    // goes there.
    const std::vector<Point> expected{{5, 0}, {5, 3}, {4, 3}, {4, 1}, {1, 1}, {1, 4}, {3, 4}, {3, 5}, {0, 5}, {0, 0}};
    ASSERT_EQ(corners.size(), expected.size());
    for (size_t i = 0; i < corners.size(); i++) {
        EXPECT_EQ(corners[i].x, expected[i].x) << i;
        EXPECT_EQ(corners[i].y, expected[i].y) << i;
    }
}

TEST_F(RegionFinding, LeavesPunchedHolesOut) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) print(page, paragraph, 220, 300 + 300 * i, 10, 6);
    // The hole covers 62 to 138 and the text begins at 220. A region that had taken in the hole
    // would begin left of 180.
    constexpr int radius = 38;
    for (int y = -radius; y <= radius; y++) {
        const int half = int(std::sqrt(radius * radius - y * y));
        fill(page, boxAt(100 - half, 680 + y, 2 * half, 0));
    }
    for (const Box& text : textsOf(page)) EXPECT_GT(text.left, 180);
}

TEST_F(RegionFinding, IsSoonDoneWithScatteredMarks) {
    BitImage page = blankPage();
    // The shift runs 0, 37, 4, 41 and so on, so the marks of neighbouring rows do not stand below
    // each other. More than five thousand marks come about.
    for (int y = 100, shift = 0; y < 3400; y += 20, shift = (shift + 37) % 70)
        for (int x = 100 + shift; x < 2350; x += 70) fill(page, boxAt(x, y, 10, 14));
    const TimeLimit twoSeconds(2);
    textsOf(page);
    EXPECT_TRUE(twoSeconds.isKept());
}

TEST_F(RegionFinding, IsSoonDoneWithFarLinesOfSmallPrint) {
    BitImage page{.width = 4000, .height = 31'000, .bytesPerRow = 500};
    page.rows.resize(size_t(page.bytesPerRow) * page.height);
    // White is left at 1300 to 1324 and 2600 to 2624, which makes the two gutters expected. The
    // lines are 640 rows apart, so little print bounds them.
    for (int y = 100; y + 7 < page.height; y += 640)
        for (int x = 100; x < 3900; x += 7)
            if (x % 1300 > 24) fill(page, boxAt(x, y, 4, 6));
    load(page);
    const Bitmap noPictures = blankLike(Eng_PageImage());
    const TimeLimit twoSeconds(2);
    EXPECT_EQ(guttersAmong(findWhiteLanes(Eng_PageImage(), noPictures)).size(), 2u);
    EXPECT_TRUE(twoSeconds.isKept());
}

TEST_F(RegionFinding, JoinsRegionsThatAreMoreThanItsHandles) {
    constexpr int side = 9600, across = 240, down = 100;
    BitImage word = blankPage(), page{.width = side, .height = side, .bytesPerRow = side / 8};
    page.rows.resize(size_t(page.bytesPerRow) * side);
    print(word, "boat", 0, 0);
    std::vector<Point> places;
    // Every other row is moved by 120, half the distance across. All places stay multiples of 8,
    // because the word is copied below in whole bytes, 12 of them or 96 pixels. There are 92 rows
    // of 38 places, 3496 in all.
    for (int y = 200; y < side - 200; y += down)
        for (int x = 200 + y / down % 2 * across / 2; x < side - 300; x += across) places.push_back({x, y});
    for (const auto [x, y] : places)
        for (int row = 0; row < down / 2; row++)
            std::copy_n(&word.rows[size_t(row * word.bytesPerRow)], 12,
                        &page.rows[size_t((y + row) * page.bytesPerRow + x / 8)]);
    const std::vector<Box> texts = textsOf(page);
    const auto isInText = [&](const Point& place) {
        return std::ranges::any_of(
            texts, [&](const Box& text) { return Box_Contains(text, boxAt(place.x + 30, place.y + 30, 1, 1)); });
    };
    // Every single word has to lie in a region; one lost in joining would lower the count.
    EXPECT_EQ(std::ranges::count_if(places, isInText), std::ssize(places));
}

// Scanners leave black edges: they hold no text, and take none with them.
TEST_F(RegionFinding, LeavesBlackEdgesOut) {
    BitImage page = blankPage();
    fill(page, {.left = 0, .top = 0, .right = 60, .bottom = 3507});
    fill(page, {.left = 0, .top = 3440, .right = 2479, .bottom = 3507});
    print(page, paragraph, 300, 600, 10, 6);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_GT(texts[0].left, 250);
}

// A line may begin in the margin on purpose. All along the text there is dirt.
TEST_F(RegionFinding, ExcludesTextWithNoiseInTheMarginWhereAsked) {
    for (const bool isNoisy : {false, true}) {
        BitImage page = blankPage();
        print(page, "Barrels of oil, bales of cloth", 6, 240);
        for (int top = 300; top < 2300; top += 420) print(page, paragraph, 60, top);
        for (int y = 300; isNoisy && y < 2300; y += 20) fill(page, boxAt(2 + y % 3, y, 10, 12));
        for (const bool isAsked : {false, true}) {
            Eng_SetParam(Param::ExcludeMargins, isAsked);
            // The text is dropped only where there is dirt and exclusion is asked for. The line
            // that begins at 6 is not enough by itself.
            EXPECT_EQ(textsOf(page).size(), isNoisy && isAsked ? 0 : 1) << isNoisy << isAsked;
            endPage();
        }
    }
}

// In a wide zone letters count only where they stand in lines.
TEST_F(RegionFinding, TellsPrintInTheMarginFromStrokesAndDust) {
    const struct {
        const char* name;
        int width, height, perLine;
        bool isPrintInNarrowZone, isPrintInWideZone;
    } cases[] = {{"stroke", 5, 1000, 1, false, false},
                 {"dust", 1, 1, 12, false, false},
                 {"cut letters", 10, 20, 1, true, false},
                 {"cut lines", 10, 20, 12, true, true}};
    for (const auto& [name, width, height, perLine, isPrintInNarrowZone, isPrintInWideZone] : cases) {
        BitImage page = blankPage();
        // With twelve to a line the marks reach from 8 to beyond 160; with one to a line they all
        // stand in the first few pixels.
        for (int top = 300; top < 2000; top += 40)
            for (int i = 0; i < perLine; i++) fill(page, boxAt(8 + 14 * i, top, width, height));
        load(page);
        for (const int zoneWidth : {250, 500, 700, 1500}) {
            const int zone = addZone({boxAt(0, 200, zoneWidth, 2000)});
            Pg_AnalyseRegionGeometry(0, 18, page.width - 19);
            // The widths 250 and 500 count as narrow, 700 and 1500 as wide.
            const bool isPrint = zoneWidth > 600 ? isPrintInWideZone : isPrintInNarrowZone;
            EXPECT_EQ(Obj_At(zone)->marginSides, isPrint ? MarginSide::Left : MarginSide::None) << name << zoneWidth;
            // The next width has to be judged with its own zone alone.
            Obj_DeleteOne(zone);
        }
        endPage();
    }
}

// Above the middle its left edge has moved to the right, below the middle its right edge to the left.
TEST_F(RegionFinding, KnowsTheMarginsOfAPageThatWasTurnedClockwise) {
    // An angle of 182 is two degrees. At y = 300, some 1450 rows above the middle, these move an
    // edge by about 51 pixels, so dirt that is now at 48 stood at the very edge before the turn.
    constexpr int twoDegrees = 182, margin = 18, edgeNow = 48;
    BitImage page = blankPage();
    print(page, paragraph, edgeNow + 50, 300);
    print(page, paragraph, page.width - edgeNow - 900, 2800);
    for (int y = 0; y < 400; y += 20) {
        fill(page, boxAt(edgeNow, 300 + y, 30, 12));
        fill(page, boxAt(page.width - 1 - edgeNow - 30, 2800 + y, 30, 12));
    }
    textsOf(page);
    const std::vector<int> zones = Obj_Handles(Select::Zone);
    ASSERT_EQ(zones.size(), 2u);
    // The positive angle comes last, since it moves the zones from Zone to Excluded.
    for (const int angle : {0, -twoDegrees, twoDegrees}) {
        Pg_AnalyseRegionGeometry(angle, margin, page.width - 1 - margin);
        for (const int zone : zones) {
            const int side = Obj_At(zone)->outline.box.left < 1000 ? MarginSide::Left : MarginSide::Right;
            EXPECT_EQ(Obj_At(zone)->marginSides, angle > 0 ? side : MarginSide::None) << angle;
            EXPECT_EQ(Obj_At(zone)->objectClass, angle > 0 ? Select::Excluded : Select::Zone) << angle;
        }
    }
    endPage();
    Eng_SetParam(Param::ExcludeMargins, 1);
    for (const int angle : {0, twoDegrees}) { // that the image had been turned by when it came
        load(page);
        // Set between loading and the pass, which takes the angle from the page. Here the zones
        // are found and excluded in one run.
        Eng_EditPage().skewCorrections = angle;
        ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
        EXPECT_EQ(Obj_Handles(Select::Zone).size(), angle ? 0u : 2u);
        endPage();
    }
}

} // namespace

/*
 * Draws pages of text, photos, drawings, staves and dark panels, has the engine split them into
 * regions, and checks which come out as text and which as pictures. Most tests draw on a blank
 * page, process it with textsOf() or with load() and D_ProcessPageImage(), and then read zones and
 * pictures from the object table. The run flags decide whether drawings or light print are looked
 * for. The tests of staves call findStaves() on the loaded page, and one test places its regions
 * by hand to try the merging alone.
 */
#include "imaging/rects/BoxSize.h"
#include "pipeline/PassImages.h"
#include "pipeline/RegionPage.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/pictures/Staves.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/tables/RowsOrTexts.h"
#include "pipeline/wholepage/PageLevels.h"
#include "tools/TimeLimit.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace {

class LightPrintFinding : public RegionFinding {
protected:
    bool hasLightPrint(const BitImage& page) {
        load(page);
        // EXPECT and not ASSERT, because a fatal assertion can only stand in a function that
        // returns void.
        EXPECT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
        const auto isLight = [](int zone) { return Obj_At(zone)->mark == ObjectMark::Inverted; };
        return std::ranges::any_of(Obj_Handles(Select::Zone), isLight);
    }
};

TEST_F(RegionFinding, IsSoonDoneWithScatteredStaves) {
    constexpr int side = 8000, gap = 10;
    BitImage page{.width = side, .height = side, .bytesPerRow = side / 8};
    page.rows.resize(size_t(page.bytesPerRow) * side);
    // The starting heights of eight neighbouring columns are 0, 24, 48, 8, 32, 56, 16 and 40, then
    // they repeat. 500 columns with 124 or 125 staves each make some 62,000 short staves, a load
    // that would show a search whose time grows too fast with their number.
    for (int column = 0; 16 * column < side; column++) // none goes on in the next seven columns
        for (int y = 8 * (3 * column % 8); y + 5 * gap < side; y += 64)
            for (int line = 0; line < 5; line++) fill(page, boxAt(16 * column, y + gap * line, 14, 0));
    load(page);
    // Made after the page is drawn and loaded, so that only the search has to keep the limit.
    const TimeLimit oneSecond(1);
    findStaves(Eng_PageImage());
    EXPECT_TRUE(oneSecond.isKept());
}

TEST_F(RegionFinding, StrokesOfCapitalsAreNoStaves) {
    for (const int gap : {8, 14}) { // 0.7 and 1.2 mm
        BitImage page = blankPage();
        for (int line = 0; line < 5; line++) fill(page, boxAt(300, 400 + line * gap, 900, 1));
        load(page);
        EXPECT_EQ(findStaves(Eng_PageImage()).size(), gap == 14) << gap;
    }
}

// The strokes of figures above and below a ruling, or of letters between rulings, are as far apart as the lines of a
// stave.
TEST_F(RegionFinding, PrintAtRulingsIsNoStave) {
    constexpr struct { int stroke, step; } rows[] = {{40, 128}, {16, 28}};
    for (const auto& [stroke, step] : rows) {
        BitImage page = blankPage();
        // Together with the ruling at 428 the strokes stand at five heights 14 apart, the very
        // distance at which five full lines count as a stave in the test above. Only the middle
        // one is unbroken here.
        for (int left = 300; left < 1200; left += step)
            for (const int top : {400, 414, 442, 456}) fill(page, boxAt(left, top, stroke, 2));
        fill(page, boxAt(300, 428, 900, 2));
        load(page);
        EXPECT_TRUE(findStaves(Eng_PageImage()).empty()) << stroke;
    }
}

// A ground of fine dots looks like a photo, but for the lines on it.
TEST_F(RegionFinding, TellsTextOnATintFromAPicture) {
    const Box ground{.left = 200, .top = 300, .right = 2200, .bottom = 1500};
    for (const bool hasText : {false, true}) {
        BitImage page = blankPage();
        print(page, paragraph, 300, 2000, 10, 6);
        for (int i = 0; hasText && i < 4; i++) print(page, paragraph, 300, 350 + 280 * i, 12, 6);
        // Every second pixel is black, shifted by one from row to row. The ground ends at 1500 and
        // the paragraph printed in both rounds starts at 2000, so a text above 1500 can only come
        // from the tint.
        for (int y = ground.top; y <= ground.bottom; y++)
            for (int x = ground.left + y % 2; x <= ground.right; x += 2)
                fill(page, {.left = x, .top = y, .right = x, .bottom = y});
        size_t onGround = 0;
        for (const Box& text : textsOf(page)) onGround += text.top < ground.bottom;
        EXPECT_EQ(onGround > 0, hasText);
        EXPECT_EQ(Obj_Handles(Select::Picture).empty(), hasText);
        endPage();
    }
}

TEST_F(RegionFinding, TellsDrawingsFromPhotosAndText) {
    BitImage page = blankPage();
    for (const int top : {200, 2400}) print(page, paragraph + " " + paragraph, 300, top, 10, 6);
    const Box drawing{.left = 400, .top = 1000, .right = 900, .bottom = 1500};
    const Box photo{.left = 1300, .top = 1000, .right = 2000, .bottom = 1700};
    // Draws a triangle that stands on its tip: the sides start at x = 400 and 900 and meet at 650
    // after 500 rows. The same steps from both ends also fill the top edge, column by column.
    for (int i = 0; i <= 500; i++)
        for (const int x : {drawing.left + i / 2, drawing.right - i / 2}) {
            const int y = drawing.top + i;
            fill(page, {.left = x, .top = y, .right = x + 6, .bottom = y});
            fill(page, {.left = x, .top = drawing.top, .right = x, .bottom = drawing.top + 6});
        }
    // Rings with a tone from 0 to 4 are set against a threshold from 0 to 3 that changes along the
    // diagonals. Tone 2 blackens two pixels of four, tone 0 none and tone 4 all.
    for (int y = photo.top; y <= photo.bottom; y++)
        for (int x = photo.left; x <= photo.right; x++)
            if ((x * x + y * y) / 7000 % 5 > (x + y) % 4) fill(page, {.left = x, .top = y, .right = x, .bottom = y});

    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    std::vector<int> types;
    for (const int picture : Obj_Handles(Select::Picture)) {
        types.push_back(Obj_At(picture)->type);
        const bool isDrawn = types.back() == ObjectType::Drawing;
        EXPECT_NEAR(Obj_At(picture)->outline.box.left, (isDrawn ? drawing : photo).left, 40);
    }
    // Sorted so that the order in which the two pictures are found does not matter.
    std::ranges::sort(types);
    EXPECT_EQ(types, (std::vector<int>{ObjectType::Drawing, ObjectType::Picture}));
    EXPECT_EQ(Obj_Handles(Select::ZonesInOrder).size(), 2u);
}

// The pen runs up and down through the letters.
TEST_F(RegionFinding, FindsTheNameBelowASignature) {
    BitImage page = blankPage();
    print(page, paragraph + " " + paragraph, 300, 200, 10, 6);
    print(page, "Yours sincerely,", 300, 900);
    print(page, "Margaret Holloway", 300, 1150);
    const Box signature = boxAt(360, 980, 380, 230);
    // The pen drifts 360 pixels to the right while it makes almost five turns (4000 / 130 = 30.8
    // radians). It swings from 980 down to 1210 and so crosses the name printed at 1150.
    for (int i = 0; i < 4000; i++) {
        const double turn = i / 130.0;
        fill(page, boxAt(signature.left + i * 360 / 4000 + int(20 * std::cos(turn)),
                         signature.top + int(115 * (1 + std::sin(turn))), 5, 5));
    }
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    const std::vector<int> texts = Obj_Handles(Select::ZonesInOrder);
    EXPECT_TRUE(std::ranges::any_of(texts, [&](int text) {
        // The box must begin near the first letter, printed at 300, and reach almost to the end of
        // the signature, so a part of the name is not enough.
        const Box& box = Obj_At(text)->outline.box;
        return box.left < 320 && box.right > signature.right - 60 && box.top < 1190 && box.bottom > 1170;
    }));
}

TEST_F(RegionFinding, KeepsTheStrokesOfADrawingTogether) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    constexpr Point corners[] = {{400, 1200}, {470, 2200}, {1500, 1500}};
    // No side is longer than 1100 pixels across or 1000 down, so 1200 steps leave no gaps.
    // Multiplying before dividing matters: 70 * 600 / 1200 gives 35, whereas 70 / 1200 would be 0.
    constexpr int steps = 1200, stroke = 6;
    for (int side = 0; side < 3; side++) {
        const Point from = corners[side], to = corners[(side + 1) % 3];
        for (int i = 0; i < steps; i++)
            fill(page,
                 boxAt(from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps, stroke, stroke));
    }
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    EXPECT_EQ(Obj_Handles(Select::ZonesInOrder).size(), 1u);
    EXPECT_EQ(Obj_Handles(Select::Picture).size(), 1u);
}

TEST_F(RegionFinding, KeepsPhotosOutOfTheColumnBeside) {
    BitImage page = blankPage();
    const Box photo = boxAt(200, 400, 600, 600);
    fill(page, photo);
    // The column starts only eight pixels beside the photo, and the picture found may reach at
    // most 30 past its edge.
    print(page, paragraph + " " + paragraph, photo.right + 8, photo.top, 10, 1.6);
    print(page, paragraph + " " + paragraph, photo.left, 1300, 10, 6);
    EXPECT_FALSE(textsOf(page).empty());
    EXPECT_FALSE(Obj_Handles(Select::Picture).empty());
    for (const int picture : Obj_Handles(Select::Picture))
        EXPECT_LT(Obj_At(picture)->outline.box.right, photo.right + 30);
}

// What lies in its bright corner was found as one text with the line below.
TEST_F(RegionFinding, LeavesThePhotoItsLabelsAndTheTextItsCaption) {
    constexpr Box photo{.left = 300, .top = 400, .right = 2100, .bottom = 1300};
    for (const int below : {10, 60}) {
        load(blankPage());
        // Set by hand, because this test does not run the page processing but calls the merging
        // step directly.
        Pg_LabelMap().zoneBounds = wholeOf(Eng_Page());
        const int top = photo.bottom - 190, middle = photo.bottom - 10, bottom = photo.bottom + below;
        newRegion({.objectClass = Select::Picture}, {.corners = cornersOf(photo)});
        // A narrow column from 1110 to 1290 lies on the photo and widens into a line that reaches
        // below its edge at 1300. Ending at 1310 the region is taken in by the picture; ending at
        // 1360 it holds a line of its own and must stay a zone.
        newRegion({.objectClass = Select::Zone},
                  {.corners = {{300, top}, {500, top}, {500, middle}, {1200, middle}, {1200, bottom}, {300, bottom}}});
        PassImages images;
        // The masks have to exist before the merging; only the picture mask gets content, painted
        // at the same level at which it was created.
        for (Bitmap* mask : {&images.pictures, &images.text, &images.lines}) *mask = Pg_CreateLevelBitmap(1);
        Pg_PaintRectList({photo}, images.pictures, atLevel(1));
        RegionMerger merger(images.page.large);
        Pg_AbsorbIntoNonText(merger, images);
        EXPECT_EQ(Obj_Handles(Select::Zone).size(), below == 60 ? 1u : 0u);
        endPage();
    }
}

TEST_F(RegionFinding, KeepsTheRulingUnderAPicture) {
    BitImage page = blankPage();
    const Box photo = boxAt(400, 400, 900, 600), ruling = boxAt(360, photo.bottom + 18, 980, 5);
    for (const Box& part : {photo, ruling}) fill(page, part);
    print(page, paragraph, 400, 1300, 10, 6);
    // textsOf() comes first, as it processes the page whose pictures are read next. The ruling
    // lies 18 pixels below the photo and juts out 40 on either side, yet has to end up in the one
    // picture.
    EXPECT_EQ(textsOf(page).size(), 1u);
    ASSERT_EQ(Obj_Handles(Select::Picture).size(), 1u);
    EXPECT_TRUE(Box_Contains(Obj_At(Obj_Handles(Select::Picture)[0])->outline.box, ruling));
}

// The white beside a picture is no gutter, even where the lines above have some blanks just there.
TEST_F(RegionFinding, KeepsLinesWholeAboveAPictureInTheText) {
    BitImage page = blankPage();
    const std::string text = paragraph + " " + paragraph;
    print(page, paragraphFrom(0) + " " + paragraph, 200, 400, 10, 5);
    print(page, text + " " + text, 200, 690, 10, 2.27);
    fill(page, {.left = 900, .top = 700, .right = 1550, .bottom = 2200});
    print(page, text, 1800, 400, 10, 2);
    // One text is the column at 1800, the other the lines above the picture together with those to
    // its left. A cut down the white beside the picture would part them.
    EXPECT_EQ(textsOf(page).size(), 2u);
}

TEST_F(RegionFinding, TakesAPageWithNothingButAPicture) {
    BitImage page = blankPage();
    fill(page, {.left = 0, .top = 0, .right = page.width - 1, .bottom = page.height - 1});
    for (const int dpi : {300, 1}) {
        page.xDpi = dpi;
        EXPECT_TRUE(textsOf(page).empty()) << dpi;
        EXPECT_EQ(Obj_Handles(Select::Picture).size(), 1u) << dpi;
    }
}

TEST_F(RegionFinding, FindsTheTextInAChart) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 300, 10, 6);
    constexpr int stroke = 6, middle = 1100, halfWidth = 300, halfHeight = 120;
    const std::vector<int> questions = {1000, 1400};
    for (const int y : questions) {
        print(page, "Does the page hold\nany text at all?", 960, y - 45);
        // Draws a diamond from its left and right corners towards the middle. Each step in changes
        // the height by 120 / 300 of a pixel, so the edges meet at middle, 120 above and below y.
        for (int i = 0; i < halfWidth; i++)
            for (const int x : {middle - halfWidth + i, middle + halfWidth - i})
                for (const int rise : {-i, i}) fill(page, boxAt(x, y + rise * halfHeight / halfWidth, stroke, stroke));
    }
    // Joins the diamonds: from 1000 + 120 = 1120 it runs 160 down to the upper tip of the second
    // at 1280.
    fill(page, boxAt(middle, questions[0] + halfHeight, stroke, questions[1] - questions[0] - 2 * halfHeight));
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    for (const int y : questions)
        EXPECT_TRUE(std::ranges::any_of(Obj_Handles(Select::ZonesInOrder), [&](int zone) {
            return Box_Contains(Obj_At(zone)->outline.box, boxAt(middle, y - 20, 1, 1));
        })) << y;
    EXPECT_FALSE(Obj_Handles(Select::Picture).empty());
}

// Staves of a bent sheet, with stems that hang down among the words
TEST_F(RegionFinding, KeepsTheWordsOfASongUnderTheirNotes) {
    BitImage page = blankPage();
    const std::vector<int> staves = {300, 700, 1100, 1500};
    for (const int top : staves)
        for (int x = 300; x < 2000; x++) {
            // The lines sink by one pixel every 100 columns, 16 over the whole width, and the test
            // of x % 97 leaves six columns white in each 97.
            const int y = top + (x - 300) / 100;
            for (int line = 0; line < 5 && x % 97 > 5; line++) fill(page, boxAt(x, y + 20 * line, 0, 2));
            if (x % 130 == 0) fill(page, boxAt(x, y + 50, 24, 18));
            // The stem ends about 130 below the top line, past the lowest at 80, while the words
            // begin at 150.
            if (x % 130 == 0) fill(page, boxAt(x, y + 50, 2, 80));
        }
    const char* words[] = {"When the ships\nAnd the lamps\nNow the sails", "went out\nwent down\ncame home",
                           "by the light\nin the night\nlate and white"};
    for (const int top : {450, 1250})
        for (int i = 0; i < 3; i++) print(page, words[i], 330 + 560 * i, top);
    // The three groups of words start 560 apart, the last at 1450, so a text this wide has joined
    // them instead of making each a column.
    for (const Box& text : textsOf(page)) EXPECT_GT(text.right - text.left, 1200);
    EXPECT_EQ(Obj_Handles(Select::Picture).size(), staves.size());
}

TEST_F(RegionFinding, KeepsTextUnderAStamp) {
    BitImage page = blankPage();
    print(page, paragraph + " " + paragraph, 300, 500, 10, 6);
    const auto draw = [&](int left, int top, int right, int bottom) { // with a broad pen
        // The longest side is 600 pixels, so 1000 steps draw it without gaps.
        constexpr int steps = 1000, breadth = 8;
        for (int i = 0; i <= steps; i++) {
            const int x = left + (right - left) * i / steps, y = top + (bottom - top) * i / steps;
            fill(page, {.left = x, .top = y, .right = x + breadth, .bottom = y + breadth});
        }
    };
    draw(900, 480, 1500, 560);
    draw(870, 680, 1470, 760);
    draw(900, 480, 870, 680);
    draw(1500, 560, 1470, 760);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    EXPECT_TRUE(Obj_Handles(Select::Picture).empty());
}

TEST_F(RegionFinding, FindsLightPrintOnASmallLabel) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    fill(page, {.left = 300, .top = 700, .right = 750, .bottom = 780});
    const BitImage text = printPage("Opening hours", {.font = serifFont, .widthInches = 2}).image;
    // Skips 150 pixels of margin all round and clears a page pixel for each one set in the text,
    // which leaves white letters on the label. The text pixel at (150, 150) lands at (350, 712),
    // 50 right of the label's edge and 12 below its top.
    for (int y = 0; y < text.height - 300; y++)
        for (int x = 0; x < text.width - 300; x++)
            if (Bm_TestBit(text.rows.data() + size_t(y + 150) * text.bytesPerRow, x + 150))
                page.rows[size_t(y + 712) * page.bytesPerRow + (x + 350) / 8] &= ~(0x80 >> (x + 350) % 8);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    const auto isLight = [](int zone) { return Obj_At(zone)->mark == ObjectMark::Inverted; };
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::ZonesInOrder), isLight), 1);
}

TEST_F(RegionFinding, FindsLightPrintOnATabBetweenRulings) {
    BitImage page = blankPage(), word = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    const Box tab = boxAt(300, 600, 185, 100);
    fill(page, tab);
    for (const int y : {tab.top, tab.bottom - 2}) fill(page, boxAt(tab.left, y, 1800, 2));
    print(word, "Cargo", tab.left + 20, tab.top + 20);
    // Where both pages have ink the result is white, so the word appears light on the dark tab.
    // Both come from blankPage(), so their rows match byte for byte.
    std::ranges::transform(page.rows, word.rows, page.rows.begin(), std::bit_xor());
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    const auto isTab = [&](int zone) {
        return Obj_At(zone)->mark == ObjectMark::Inverted && Obj_At(zone)->outline.box.top > 500;
    };
    EXPECT_TRUE(std::ranges::any_of(Obj_Handles(Select::Zone), isTab));
}

TEST_F(LightPrintFinding, SeesItBelowAPictureOnItsPanel) {
    BitImage page = blankPage(), words = blankPage();
    const Box panel = boxAt(200, 200, 900, 2500);
    fill(page, panel);
    print(words, paragraph, 300, 1100);
    // The words turn white on the panel. The paragraph printed at 1300 later lies beside the panel
    // and stays dark, so it cannot pass for light print.
    std::ranges::transform(page.rows, words.rows, page.rows.begin(), std::bit_xor());
    BitImage light = blankPage();
    fill(light, boxAt(300, 400, 700, 300)); // the sky
    std::ranges::transform(page.rows, light.rows, page.rows.begin(), std::bit_xor());
    print(page, paragraph, 1300, 300);
    EXPECT_TRUE(hasLightPrint(page));
}

TEST_F(LightPrintFinding, TakesNoPhotoWithABrightSkyForAPanel) {
    BitImage page = blankPage(), light = blankPage();
    fill(page, boxAt(300, 300, 1500, 900));
    fill(light, boxAt(900, 400, 800, 300)); // the sky
    std::mt19937 random(1);
    // Spots 12 to 51 wide and 12 to 35 high stand in even rows, much as light letters would; about
    // one place in three stays empty. The fixed seed gives the same numbers each time.
    for (int y = 760; y < 1160; y += 50) // leaves in the sun
        for (int x = 340; x < 1740; x += 60)
            if (random() % 3) fill(light, boxAt(x, y, 12 + int(random() % 40), 12 + int(random() % 24)));
    std::ranges::transform(page.rows, light.rows, page.rows.begin(), std::bit_xor());
    print(page, paragraph, 300, 1400);
    EXPECT_FALSE(hasLightPrint(page));
}

// The white in and between them stands in a line, too.
TEST_F(LightPrintFinding, TakesNoDarkLettersThatTouchForABar) {
    const char* bold = "/usr/share/fonts/truetype/liberation2/LiberationMono-Bold.ttf";
    EXPECT_FALSE(hasLightPrint(printPage("www", {.font = bold, .points = 40, .letterSpace = -4}).image));
}

TEST_F(RegionFinding, TellsLightPrintFromOtherDarkPlaces) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    const Box bar{.left = 300, .top = 600, .right = 2100, .bottom = 700};
    fill(page, bar);
    const BitImage text = printPage("Opening hours of the harbour office", {.font = serifFont}).image;
    // Clears the letters out of the bar. Of all the dark places on this page, it is the only one
    // that may give an inverted zone.
    for (int y = 0; y < text.height - 300; y++)
        for (int x = 0; x < text.width - 300; x++)
            if (Bm_TestBit(text.rows.data() + size_t(y + 150) * text.bytesPerRow, x + 150))
                page.rows[size_t(y + 620) * page.bytesPerRow + (x + 330) / 8] &= ~(0x80 >> (x + 330) % 8);
    fill(page, {.left = 300, .top = 800, .right = 2100, .bottom = 900}); // nothing on it
    const int left = 300, top = 1000, right = 1700, bottom = 1500;       // a frame round dark print
    fill(page, {.left = left, .top = top, .right = right, .bottom = top + 25});
    fill(page, {.left = left, .top = bottom - 25, .right = right, .bottom = bottom});
    fill(page, {.left = left, .top = top, .right = left + 25, .bottom = bottom});
    fill(page, {.left = right - 25, .top = top, .right = right, .bottom = bottom});
    print(page, paragraph, 400, 1100, 10, 4);
    // White dots grow over the picture: 3 wide and 1 high at its upper left, 5 wide and 4 high at
    // its lower right, in cells of 8 by 8.
    for (int y = 1700; y < 2500; y++) // a picture of dots on dark ground
        for (int x = 300; x < 1500; x++)
            if (x % 8 > y / 400 - 2 || y % 8 > x / 400) fill(page, {.left = x, .top = y, .right = x, .bottom = y});

    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    std::vector<Box> light;
    for (const int zone : Obj_Handles(Select::ZonesInOrder))
        if (Obj_At(zone)->mark == ObjectMark::Inverted) light.push_back(Obj_At(zone)->outline.box);
    ASSERT_EQ(light.size(), 1u);
    EXPECT_NEAR(light[0].top, bar.top, 16);
    EXPECT_NEAR(light[0].bottom, bar.bottom, 16);
}

} // namespace

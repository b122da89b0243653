// Regions that the caller brings, in runs over the page image.

#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/EnginePage.h"
#include "pipeline/PassFlags.h"
#include "pipeline/pictures/FixedPageObjects.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/text/ObjectRunStats.h"
#include "tools/Ink.h"

namespace {

using hostara::BitImage;

// Lines of print, each so wide that the next word would not fit
BitImage printedLines(int count) {
    std::string text;
    for (int i = 0; i < count; i++) text += "When the evening came, the ships lay still before the harbour\n";
    return printPage(text, {.font = serifFont}).image;
}

using CallerZones = EnginePage;

TEST_F(CallerZones, AreMeasuredAndPutInOrder) {
    const BitImage page = printedLines(8);
    load(page);
    const int middle = page.height / 2;
    // The lower half is brought first, so that its second place cannot come from the order of the
    // calls. Box edges are inclusive: one half ends at row middle - 1, the other begins at row
    // middle, and the eight lines part into four and four.
    const int lower = addZone({{.left = 0, .top = middle, .right = page.width - 1, .bottom = page.height - 1}});
    const int upper = addZone({{.left = 0, .top = 0, .right = page.width - 1, .bottom = middle - 1}});
    ASSERT_EQ(D_ProcessPageImage(PassFlag::MeasureRegions), Result::Ok);
    EXPECT_EQ(Obj_At(upper)->order, 1);
    EXPECT_EQ(Obj_At(lower)->order, 2);
    for (const int zone : {upper, lower}) {
        // The next line reads through this pointer, so a null has to end the test here.
        ASSERT_TRUE(Obj_At(zone)->runStats);
        EXPECT_EQ(Obj_At(zone)->runStats->lineCount, 4);
    }
}

TEST_F(CallerZones, AreTriedForLightPrint) {
    for (const bool isLight : {false, true}) {
        BitImage page = printedLines(5);
        // Turning the bits of the rows swaps ink and paper, so the same five lines become light
        // print on black.
        if (isLight)
            for (uint8_t& byte : page.rows) byte = ~byte;
        load(page);
        // The mark is the same in both rounds, so a difference after the run has to come from the
        // image itself.
        const int zone = addZone({wholeOf(page)}, ObjectMark::MayHoldInverted);
        ASSERT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
        EXPECT_EQ(Obj_At(zone)->mark == ObjectMark::Inverted, isLight);
        endPage();
    }
}

TEST_F(CallerZones, SayWhereLightPrintIsLookedFor) {
    BitImage page = printedLines(12);
    // Just the third quarter of the bytes is turned, which leaves a light band below the middle of
    // a page that is otherwise dark on white.
    for (size_t i = page.rows.size() / 2; i < page.rows.size() * 3 / 4; i++) page.rows[i] = ~page.rows[i];
    for (const int mark : {ObjectMark::Plain, ObjectMark::MayHoldInverted}) {
        load(page);
        addZone({wholeOf(page)}, mark);
        // The search for inverted print is switched on in both rounds, so it is the mark of the
        // caller's zone that decides whether it may find something.
        ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
        EXPECT_EQ(Pg_CountObjects(Pg_IsMarkedObject) > 0, mark == ObjectMark::MayHoldInverted);
        endPage();
    }
}

TEST_F(CallerZones, CloseTheRestOfThePage) {
    const BitImage page = printedLines(12);
    const int third = page.height / 3;
    const Box upper{.left = 0, .top = 0, .right = page.width - 1, .bottom = third};
    const Box middle = movedBy(upper, 0, third), lower = movedBy(middle, 0, third);
    const RectList closed{grownBy(middle, -8)}; // but for the cells at its edge
    // The middle is closed in two ways: as an excluded zone, with the rest left to the search, or
    // by bringing zones for the other two thirds alone. Both have to end in two text zones that
    // keep out of it.
    for (const bool isExcluded : {false, true}) {
        load(page);
        if (isExcluded)
            Obj_SetAttr(addZone({middle}), ObjectAttribute::Class, Select::Excluded);
        else
            for (const Box& part : {upper, lower}) addZone({part});
        ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
        EXPECT_EQ(Obj_Handles(Select::Zone).size(), 2u);
        for (const int text : Obj_Handles(Select::Zone))
            EXPECT_FALSE(Rect_ListsTouch(Obj_At(text)->outline.rects, closed)) << isExcluded;
        endPage();
    }
}

TEST_F(CallerZones, PicturesStayAndTextIsFoundAroundThem) {
    const BitImage page = printedLines(12);
    load(page);
    const Box place{
        .left = page.width / 3, .top = page.height / 3, .right = page.width - 200, .bottom = page.height / 2};
    const Outline outline{.rects = {place}};
    const AttrEntry isPicture{.id = ObjectAttribute::Class, .value = Select::Picture};
    const int picture = D_CreateRegion(Select::NewHandle, {&isPicture, 1}, &outline);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
    // The list has to hold the caller's handle and nothing else: the search may neither drop that
    // picture nor add one of its own.
    ASSERT_EQ(Obj_Handles(Select::Picture), std::vector{picture});
    const RectList& left = Obj_At(picture)->outline.rects;
    EXPECT_GT(Rect_TotalArea(left) * 100, 99 * rectArea(place)); // its edge may go where text touches it
    const std::vector<int> texts = Obj_Handles(Select::Zone);
    EXPECT_FALSE(texts.empty());
    for (const int text : texts) {
        const RectList& rects = Obj_At(text)->outline.rects;
        // Taking the picture away from a text must not change the area of the text, which means
        // that they share no pixel.
        EXPECT_EQ(Rect_TotalArea(Rect_Subtract(rects, left)), Rect_TotalArea(rects));
    }
}

class OutlinesOfCorners : public EnginePage {
protected:
    void SetUp() override { start(OutlineForm::Corners); }

    // Paints the zones into one blank bitmap and counts the page's ink below them, so ink where
    // two zones overlap counts once. It takes the page as it stands at the time of the call, and
    // can therefore be compared before and after a turn.
    static int64_t inkInZones() {
        Bitmap areas = blankLike(Eng_PageImage());
        for (const int zone : Obj_Handles(Select::Zone)) Pg_PaintObject(areas, zone, {});
        return Bm_CountPixels(common(areas, Eng_PageImage()));
    }
};

TEST_F(OutlinesOfCorners, PicturesStayAndAllThatWasFoundTurnsWithThePage) {
    BitImage page = printedLines(12);
    // The height ends up 14 above a multiple of 32: 1000 would become 1000 - (8 + 18) = 974, which
    // is 30 * 32 + 14. A grid of cells then does not fall onto itself when the page is turned.
    page.height -= page.height % 32 + 18; // no whole number of cells
    constexpr int rulingRow = 60;
    for (int x = 300; x < 1500; x++) setInk(page, x, rulingRow);
    load(page);
    const Box place{
        .left = page.width / 3, .top = page.height / 3, .right = page.width - 200, .bottom = page.height / 2};
    const Outline outline{.corners = cornersOf(place)};
    const AttrEntry isPicture{.id = ObjectAttribute::Class, .value = Select::Picture};
    const int picture = D_CreateRegion(Select::NewHandle, {&isPicture, 1}, &outline);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
    EXPECT_EQ(Obj_Handles(Select::Picture), std::vector{picture});
    const int64_t ink = inkInZones();
    EXPECT_GT(ink, 0);
    // This run has no flag for finding regions, so zones and ruling have to be carried over from
    // the run before.
    ASSERT_EQ(D_ProcessPageImage(RunFlag::TurnHalf), Result::Ok);
    EXPECT_GT(100 * inkInZones(), 99 * ink);
    ASSERT_EQ(Eng_GetHorizontalRulings().size(), 1u);
    // A half turn takes row r to height - 1 - r; at a height of 974, row 60 goes to 913. The
    // ruling is one row high, so its top can be compared directly.
    EXPECT_EQ(Eng_GetHorizontalRulings()[0].box.top, page.height - 1 - rulingRow);
    EXPECT_TRUE(Obj_At(FixedObject::Pictures));
}

} // namespace

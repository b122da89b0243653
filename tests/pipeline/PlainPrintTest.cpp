/*
 * Checks when findPlainPrint() takes a whole page for simple print and when it declines, so that
 * the fuller search for regions is needed. Words and letters are plain boxes painted on a small
 * bitmap.
 */
#include "pipeline/wholepage/PlainPrint.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "pipeline/outlines/OutlinePainting.h"

#include <gtest/gtest.h>

namespace {

const PassSettings settings{.resolution = {.workXDpi = 75, .workYDpi = 75}};

// The far edges belong to the box: left 20 and width 30 give right 49.
Box boxAt(int left, int top, int width, int height) {
    return {.left = left, .top = top, .right = left + width - 1, .bottom = top + height - 1};
}

Bitmap pageOf(const RectList& boxes, int height = 100) {
    Bitmap page = Bm_Create(300, height);
    Pg_PaintRectList(boxes, page);
    return page;
}

// Two lines of three words each, and something more
Bitmap noteWith(RectList boxes) {
    // The lines cover rows 20 to 29 and 34 to 43, with four white rows between them.
    for (const int top : {20, 34})
        for (const int left : {20, 56, 90}) boxes.push_back(boxAt(left, top, 30, 10));
    return pageOf(boxes);
}

}

TEST(PlainPrint, IsAllThatAShortNoteHolds) {
    const std::optional<PlainPrint> print = findPlainPrint(noteWith({}), settings);
    ASSERT_TRUE(print);
    EXPECT_TRUE(print->isUpright);
    EXPECT_EQ(print->box.left, 20);
    EXPECT_EQ(print->box.bottom, 43);
}

TEST(PlainPrint, IsNotAllWhereRegionsMayHaveToBeParted) {
    const struct {
        const char* what;
        Box box;
    } others[] = {{"a ruling", boxAt(16, 50, 110, 6)},
                  {"a second column", boxAt(160, 20, 30, 24)},
                  {"a picture", boxAt(20, 46, 30, 40)},
                  {"a line far below", boxAt(20, 80, 30, 10)},
                  {"a speck", boxAt(40, 50, 2, 2)}};
    // Each box is added alone to a note that passes without it, so a failure points to that box.
    for (const auto& [what, box] : others) EXPECT_FALSE(findPlainPrint(noteWith({box}), settings)) << what;
}

TEST(PlainPrint, MayFillAPageUnlessItsBlanksMakeAGutter) {
    const auto page = [](int linesWithGutter) {
        RectList words;
        for (int line = 0; line < 40; ++line) {
            // The gap of five pixels starts at 32 or 41 in turn, but at 50 throughout the last
            // linesWithGutter lines, where it forms a white strip. The second word ends at 89 in
            // either case.
            const int top = 20 + 14 * line, first = line >= 40 - linesWithGutter ? 30 : 12 + line % 2 * 9;
            words.insert(words.end(), {boxAt(20, top, first, 10), boxAt(25 + first, top, 65 - first, 10)});
        }
        return pageOf(words, 600);
    };
    EXPECT_TRUE(findPlainPrint(page(3), settings));
    EXPECT_FALSE(findPlainPrint(page(10), settings));
}

TEST(PlainPrint, MayBeALineOnItsSide) {
    RectList letters;
    // Seven boxes stand one above another, three rows apart, as letters of a turned line would.
    for (int top = 10; top < 80; top += 10) letters.push_back(boxAt(20, top, 10, 7));
    const std::optional<PlainPrint> print = findPlainPrint(pageOf(letters), settings);
    ASSERT_TRUE(print);
    EXPECT_FALSE(print->isUpright);
}

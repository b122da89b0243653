/*
 * Makes four font records of which only 2 and 3 agree in height and slant. Font_PrepareRecords
 * must give 3 the base font 2 and leave 4 and 5 their own. Once the tables are cleared, font 5 is
 * no longer italic.
 */
#include "engine/PageImage.h"
#include "lines/fonts/FontStore.h"

#include <gtest/gtest.h>

TEST(FontNumbers, FontsThatWereFoundTwiceAreOne) {
    Eng_EditPage().xDpi = Eng_EditPage().yDpi = 300;
    for (const int number : {2, 3, 4, 5}) {
        FontRecord& font = Font_NewRecord(number);
        addSample(font.capHeight, number == 4 ? 60 : 30);
        addVotes(font.italic, {.yes = number == 5});
    }
    Font_PrepareRecords();
    for (const auto& [number, first] : {std::pair(2, 2), {3, 2}, {4, 4}, {5, 5}})
        EXPECT_EQ(Font_At(number)->baseFont, first) << number;
    EXPECT_TRUE(Font_IsItalic(5));
    EXPECT_FALSE(Font_IsItalic(2));
    Font_ClearTables();
    EXPECT_FALSE(Font_IsItalic(5));
}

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
    struct {
        int a, b;
        bool areDistinct;
    } cases[] = {{2, 3, false}, {3, 2, false}, {5, 5, false}, {2, 4, true}, {5, 3, true}, {0, 2, true}, {9, 2, true}};
    for (const auto& [a, b, areDistinct] : cases) EXPECT_EQ(Font_AreDistinct(a, b), areDistinct) << a << ", " << b;
    EXPECT_TRUE(Font_IsItalic(5));
    EXPECT_FALSE(Font_IsItalic(2));
    Font_ClearTables();
    EXPECT_FALSE(Font_IsItalic(5));
}

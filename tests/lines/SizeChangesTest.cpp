/*
 * Checks at which letters a line is cut because its print changes size, and where it must stay
 * whole. Both tests set the page limits first, lay out boxes from left to right and compare the
 * indexes that Ln_FindSizeChanges returns. An empty result means that the line is not cut.
 */
#include "lines/cutting/SizeChanges.h"

#include "fragments/PageLimitSetup.h"

#include <gtest/gtest.h>

namespace {

// Letters of the given heights on one baseline, as wide as high; 0 is a space.
std::vector<Box> lettersOf(const std::vector<int>& heights) {
    std::vector<Box> letters;
    int left = 100, before = 0;
    for (const int height : heights) {
        if (height == 0) {
            // Each 0 adds half the height of the last letter, so zeros in a row widen the gap:
            // three after a 60 add 90 columns.
            left += before / 2;
            continue;
        }
        letters.push_back({.left = left, .top = 201 - height, .right = left + height - 1, .bottom = 200});
        left += height + height / 10;
        before = height;
    }
    return letters;
}

}

TEST(SizeChanges, PartALineOnlyWhereItsPrintIsLarger) {
    Ln_GroupingPageLimits(300, 300);
    const struct {
        const char* name;
        std::vector<int> heights;
        // Indexes count letters and not spaces: {4, 7} cuts before the 80 and again before the 20
        // that follows 80, 55, 55.
        std::vector<size_t> changes;
    } cases[] = {
        {"a large number before text", {80, 80, 0, 30, 20, 20, 0, 20, 30}, {2}},
        {"a large word within text", {30, 20, 20, 20, 0, 80, 55, 55, 0, 20, 30, 20, 20}, {4, 7}},
        {"capitals and small letters", {33, 33, 33, 33, 0, 20, 20, 20, 20, 0, 20}, {}},
        {"the number of a row", {60, 0, 0, 0, 30, 20, 20, 20, 30}, {1}},
        {"a tall bracket", {80, 0, 30, 20, 20, 20, 30}, {}},
        {"a stop behind a large word", {80, 55, 55, 18, 0, 0, 0, 30, 20, 20, 20}, {4}},
        {"prices a month, side by side",
         {46, 41, 21, 16, 16, 20, 0, 0, 46, 41, 21, 16, 16, 20, 0, 0, 46, 41, 21, 16, 16, 20},
         {2, 6, 8, 12, 14}},
        {"quotation marks", {12, 12, 0, 30, 20, 20, 30, 0, 12, 12}, {}},
    };
    for (const auto& [name, heights, changes] : cases)
        EXPECT_EQ(Ln_FindSizeChanges(lettersOf(heights)), changes) << name;
}

// The commas of some faces are nearly half as tall as these digits, and the white behind a 1 is wide.
TEST(SizeChanges, KeepNumbersWhole) {
    Ln_GroupingPageLimits(400, 400);
    for (const int commaHeight : {14, 17}) {
        std::vector<Box> pieces;
        const auto add = [&](int left, int width, int height, int bottom = 1010) {
            pieces.push_back({.left = left, .top = bottom + 1 - height, .right = left + width - 1, .bottom = bottom});
        };
        for (int letter = 0; letter < 3; ++letter) add(1000 + 24 * letter, 21, 37);
        for (const int left : {1200, 1460, 1720, 1980}) { // 1,505
            // The 1 ends at left + 14 and its comma starts at left + 28, which leaves 13 white
            // columns.
            add(left, 15, 37);
            // Commas reach nine rows below the digits, to 1019; one that is 17 high starts at row
            // 1003.
            add(left + 28, 8, commaHeight, 1019);
            for (int digit = 0; digit < 3; ++digit) add(left + 41 + 27 * digit, 21, 37);
        }
        EXPECT_EQ(Ln_FindSizeChanges(pieces), std::vector<size_t>()) << commaHeight;
    }
}

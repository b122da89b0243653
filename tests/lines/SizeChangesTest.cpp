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
        std::vector<size_t> changes;
    } cases[] = {
        {"a large number before text", {80, 80, 0, 30, 20, 20, 0, 20, 30}, {2}},
        {"a large word within text", {30, 20, 20, 20, 0, 80, 55, 55, 0, 20, 30, 20, 20}, {4, 7}},
        {"capitals and small letters", {33, 33, 33, 33, 0, 20, 20, 20, 20, 0, 20}, {}},
        {"a tall bracket", {80, 0, 30, 20, 20, 20, 30}, {}},
        {"a stop behind a large word", {80, 55, 55, 18, 0, 0, 0, 30, 20, 20, 20}, {4}},
        {"quotation marks", {12, 12, 0, 30, 20, 20, 30, 0, 12, 12}, {}},
    };
    for (const auto& [name, heights, changes] : cases)
        EXPECT_EQ(Ln_FindSizeChanges(lettersOf(heights)), changes) << name;
}

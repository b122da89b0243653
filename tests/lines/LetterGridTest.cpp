#include "text/LetterGrid.h"
#include "fragments/ScanFragment.h"

#include <gtest/gtest.h>

#include <vector>

// In any typeface figures stand evenly, so that each second place of a grid above them may lie under one.
TEST(LetterGrid, ANumberTakesOnlyTheGridOfItsOwnPitch) {
    constexpr int letterWidth = 11, letterHeight = 20, pitch = 12;
    const auto gridOf = [&](int count, int distance, LinesAbove& above) {
        std::vector<ScanFragment> fragments(static_cast<size_t>(count));
        for (int i = 0; i < count; ++i) {
            const int left = 100 + i * distance;
            fragments[size_t(i)].box = {
                .left = left, .top = 0, .right = left + letterWidth - 2, .bottom = letterHeight};
            fragments[size_t(i)].next = i + 1 < count ? &fragments[size_t(i) + 1] : nullptr;
        }
        return Ln_FindLetterGrid(fragments.data(), letterWidth, letterHeight, &above);
    };
    for (const int distance : {pitch, 2 * pitch}) {
        LinesAbove above;
        ASSERT_TRUE(gridOf(30, pitch, above));
        EXPECT_EQ(bool(gridOf(4, distance, above)), distance == pitch) << distance;
    }
}

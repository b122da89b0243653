#include "layout/order/VerticalNeighbours.h"

#include "layout/BoxPage.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

// All pairs come out of one walk down the page. Asked one by one they are the same.
TEST(VerticalNeighbours, AreFoundAsEachPairSays) {
    std::mt19937 random;
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };
    for (int round = 0; round < 50; ++round) {
        BoxPage page;
        LA la(page);
        for (int id = 1; id <= 40; ++id) {
            const int left = upTo(20) * 20, top = upTo(60) * 10;
            la.regions.addText({id, boxOf(left, top, left + 5 + upTo(200), top + 5 + upTo(60))});
        }
        std::set<std::pair<int, int>> found, expected;
        for (const auto& [above, below] : findNeighbourPairs(la)) found.insert({above->id, below->id});
        for (const LATextRgn* a : la.regions.text)
            for (const LATextRgn* b : la.regions.text)
                if (isBelowNeighbour(la, *a, *b, false, {.text = true})) expected.insert({a->id, b->id});
        ASSERT_EQ(found, expected) << round;
    }
}

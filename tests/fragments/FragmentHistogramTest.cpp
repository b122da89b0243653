/*
 * Checks sums, moments and the recount of a small histogram.
 */
#include "fragments/FragmentHistogram.h"

#include <gtest/gtest.h>

TEST(FragmentHistogram, MeansComeFromSumAndMoment) {
    FragHistogram heights(40);
    heights.add(10, 3);
    heights.add(20, 1);
    heights.add(90); // counts as the last bin
    EXPECT_EQ(Frag_HistRangeSum(heights, 5, 20), 4);
    EXPECT_EQ(Frag_HistRangeMoment(heights, 5, 20), 50);
    // The value 90 lies in bin 39 and weighs 39, not 90.
    EXPECT_EQ(Frag_HistRangeMoment(heights, 11, 99), 20 + 39);
    EXPECT_EQ(Frag_HistRangeMoment(heights, 40, 99), 0);
    // Writing a bin directly leaves total and top stale until the recount.
    heights.bins[39] = 0;
    Frag_HistRecount(heights);
    EXPECT_EQ(heights.total, 4);
    EXPECT_EQ(heights.top, 20);
}

/*
 * Outlines given by their corners are measured, cleaned, merged and refitted, and the results
 * compared corner by corner. outlineOf builds each one and has its box computed, and rectangle
 * goes through it. The functions take plain outlines, so no engine is started. Coordinates here
 * are points on the border rather than pixels: a square from 0 to 10 has an area of 100, not 121.
 */
#include "pipeline/outlines/OutlineGeometry.h"

#include <gtest/gtest.h>

namespace {

using Corners = std::vector<Point>;

Outline outlineOf(Corners corners) {
    Outline outline;
    outline.corners = std::move(corners);
    // The box is derived from the corners, so it is computed once these are in place.
    Pg_OutlineBox(outline);
    return outline;
}

Outline rectangle(int left, int top, int right, int bottom) {
    return outlineOf({{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}

void expectCorners(const Outline& outline, const Corners& expected, const char* what) {
    // A different size ends the check here, before the loop could index past the shorter list. The
    // order of corners and the first one matter too.
    ASSERT_EQ(outline.corners.size(), expected.size()) << what;
    for (size_t i = 0; i < expected.size(); i++) {
        EXPECT_EQ(outline.corners[i].x, expected[i].x) << what << ", corner " << i;
        EXPECT_EQ(outline.corners[i].y, expected[i].y) << what << ", corner " << i;
    }
}

const Outline square = rectangle(0, 0, 10, 10);

TEST(OutlineGeometry, TellsWhatLiesInside) {
    EXPECT_EQ(Pg_PolygonArea(square), 100);
    // An L whose lower right quarter is missing. Points on its outer border count as inside, while
    // those along the edges of the notch, 5, 7 and 7, 5, do not, though its inner corner 5, 5
    // does.
    const Outline angle = outlineOf({{0, 0}, {10, 0}, {10, 5}, {5, 5}, {5, 10}, {0, 10}});
    const struct {
        const Outline& outline;
        Point point;
        bool isInside;
    } cases[] = {{square, {5, 5}, true},  {square, {0, 0}, true},   {square, {10, 10}, true}, {square, {0, 7}, true},
                 {square, {10, 3}, true}, {square, {-1, 5}, false}, {square, {11, 5}, false}, {square, {5, 11}, false},
                 {angle, {2, 8}, true},   {angle, {7, 7}, false},   {angle, {6, 6}, false},   {angle, {5, 5}, true},
                 {angle, {5, 7}, false},  {angle, {7, 5}, false},   {angle, {10, 5}, true},   {angle, {0, 10}, true}};
    for (const auto& c : cases)
        EXPECT_EQ(Pg_PointInOutline(c.point, c.outline), c.isInside) << c.point.x << ", " << c.point.y;
    EXPECT_TRUE(Pg_OutlineInside(rectangle(2, 2, 4, 4), square));
    EXPECT_FALSE(Pg_OutlineInside(rectangle(2, 2, 4, 14), square));
    EXPECT_EQ(Pg_BoxOverlapArea(square, rectangle(10, 0, 20, 10)), 0);
    EXPECT_EQ(Pg_DistanceToOutline({-3, 5}, square, true), 3);
    EXPECT_EQ(Pg_DistanceToOutline({14, 5}, square, false), 4);
    // Row 12 lies below the square, so nothing is met sideways and 32767 stands for no distance.
    EXPECT_EQ(Pg_DistanceToOutline({-3, 12}, square, true), 32767);
}

TEST(OutlineGeometry, DropsNeedlessCorners) {
    Outline doubled = outlineOf({{0, 0}, {10, 0}, {10, 0}, {10, 10}, {0, 10}});
    Pg_CleanOutline(doubled);
    expectCorners(doubled, square.corners, "a corner that came twice");
    // The top edge runs to 10 and back to 5. All five corners stay, though three lie on one line.
    const Corners spike{{0, 0}, {10, 0}, {5, 0}, {5, 5}, {0, 5}};
    Outline spiked = outlineOf(spike);
    Pg_CleanOutline(spiked);
    expectCorners(spiked, spike, "an edge that turns back");
}

TEST(OutlineGeometry, MergesOutlines) {
    // A gap is bridged at the width or height of the smaller box: the one below, 5 to 8 wide, is
    // joined by a strip from 5 to 8. With widths compared, boxes at 0 to 10 and 20 to 30 share no
    // column, and the second outline alone comes back.
    const struct {
        const char* what;
        Outline a, b;
        bool comparesWidths;
        Corners expected;
    } cases[] = {
        {"overlapping",
         square,
         rectangle(5, 5, 15, 8),
         false,
         {{0, 0}, {10, 0}, {10, 5}, {15, 5}, {15, 8}, {10, 8}, {10, 10}, {0, 10}}},
        {"one below the other",
         rectangle(0, 0, 20, 5),
         rectangle(5, 10, 8, 12),
         true,
         {{0, 0}, {20, 0}, {20, 5}, {8, 5}, {8, 12}, {5, 12}, {5, 5}, {0, 5}}},
        {"side by side",
         square,
         rectangle(20, 2, 30, 6),
         false,
         {{0, 0}, {10, 0}, {10, 2}, {30, 2}, {30, 6}, {10, 6}, {10, 10}, {0, 10}}},
        {"nothing faces the box", square, rectangle(20, 2, 30, 6), true, {{30, 2}, {30, 6}, {20, 6}, {20, 2}}},
        {"one holds the other", square, rectangle(2, 0, 8, 10), false, square.corners},
    };
    for (const auto& c : cases) expectCorners(Pg_MergeOutlines(c.a, c.b, c.comparesWidths), c.expected, c.what);
}

TEST(OutlineGeometry, ClosesNarrowBays) {
    // This bay is 4 wide and 6 deep and opens upwards; the other is 2 high and opens to the right.
    // Only the size across the opening is compared, and an equal limit still closes it: 4 against
    // 4 does, 4 against 3 does not.
    const Outline bay = outlineOf({{0, 0}, {3, 0}, {3, 6}, {7, 6}, {7, 0}, {10, 0}, {10, 10}, {0, 10}});
    const Outline sideways = outlineOf({{0, 0}, {10, 0}, {10, 4}, {1, 4}, {1, 6}, {10, 6}, {10, 10}, {0, 10}});
    const struct {
        const char* what;
        const Outline& outline;
        int widest, highest;
        bool closes;
    } cases[] = {{"both wide enough", bay, 5, 5, true},   {"only the width counts", bay, 4, 0, true},
                 {"too wide", bay, 3, 3, false},          {"the height does not count", bay, 0, 4, false},
                 {"from the side", sideways, 0, 2, true}, {"too high", sideways, 9, 1, false}};
    for (const auto& c : cases)
        expectCorners(Pg_RefitOutline(c.outline, c.widest, c.highest), c.closes ? square.corners : c.outline.corners,
                      c.what);
}

} // namespace

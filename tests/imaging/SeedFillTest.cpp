/*
 * Checks the seed fill against a plain flood fill that visits one pixel at a time. Random images
 * cover each mode and many widths, a winding path tests long propagation, and a further test fills
 * enclosed holes. Besides the result, the tests check the mask, because the fill takes the pixels
 * it reaches out of it.
 */
#include "RandomImages.h"

#include "imaging/bitmap/RasterOperations.h"
#include "imaging/bitmap/SeedFill.h"

namespace {

std::vector<std::pair<int, int>> neighbours(int mode) {
    if (mode == FillMode::VerticalRuns) return {{0, -1}, {0, 1}};
    if (mode == FillMode::HorizontalRuns) return {{-1, 0}, {1, 0}};
    std::vector<std::pair<int, int>> all{{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
    if (mode == FillMode::Connected8) all.insert(all.end(), {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}});
    return all;
}

// Seeds count only where the mask has ink. The fill then spreads from pixel to pixel through the
// mask with a stack of its own, so large areas don't deepen the call stack.
PixelGrid filled(const PixelGrid& seed, const PixelGrid& mask, int mode) {
    PixelGrid result(mask.width, mask.height);
    std::vector<std::pair<int, int>> waiting;
    auto reach = [&](int x, int y) {
        // Neighbours may lie one step outside the image, so the fill relies on the mask reading as
        // blank there. Marking a pixel before it is stacked keeps it from being stacked twice.
        if (!mask(x, y) || result(x, y)) return;
        result.set(x, y, true);
        waiting.push_back({x, y});
    };
    for (int y = 0; y < mask.height; ++y)
        for (int x = 0; x < mask.width; ++x)
            if (seed(x, y)) reach(x, y);
    while (!waiting.empty()) {
        auto [x, y] = waiting.back();
        waiting.pop_back();
        for (auto [dx, dy] : neighbours(mode)) reach(x + dx, y + dy);
    }
    return result;
}

}

TEST(SeedFill, MatchesPixelsInEveryMode) {
    RandomImages images;
    for (int mode = FillMode::Connected4; mode <= FillMode::HorizontalRuns; ++mode)
        for (int width = 1; width <= 200; ++width) {
            int height = 1 + images.upTo(40);
            TestBitmap seed = images.any(width, height), mask = images.any(width, height),
                       result = images.any(width, height);
            PixelGrid wanted = filled(PixelGrid(seed.bitmap), PixelGrid(mask.bitmap), mode);
            // This must be worked out before wanted is widened below, since it reads wanted by
            // reference.
            PixelGrid left = gridOf(
                width, height, [&, all = PixelGrid(mask.bitmap)](int x, int y) { return all(x, y) && !wanted(x, y); });
            // The two run modes add to what the result already held, while the connected modes
            // replace it.
            if (mode >= FillMode::VerticalRuns)
                wanted = gridOf(width, height, [&, had = PixelGrid(result.bitmap)](int x, int y) {
                    return had(x, y) || wanted(x, y);
                });
            ASSERT_EQ(Bm_SeedFill(seed.bitmap, mask.bitmap, result.bitmap, mode, 4), 0);
            ASSERT_EQ(PixelGrid(result.bitmap), wanted) << "mode " << mode;
            ASSERT_EQ(PixelGrid(mask.bitmap), left) << "mode " << mode;
            ASSERT_TRUE(marginsAreBlank(result.bitmap) && marginsAreBlank(mask.bitmap));
        }
}

// A path that turns back at every wall, upright so that each sweep gets one lane further only.
TEST(SeedFill, FollowsALongWindingPath) {
    constexpr int lanes = 150, height = 90;
    Bitmap path = Bm_Create(2 * lanes, height), seed = Bm_Create(2 * lanes, height),
           result = Bm_Create(2 * lanes, height);
    for (int lane = 0; lane < lanes; ++lane) {
        for (int y = 0; y < height; ++y) Bm_SetBitRange(path.row(y), 2 * lane, 2 * lane);
        // Lanes are the even columns, joined at the bottom after even lanes and at the top after
        // odd ones. That makes 150 * 90 + 150 = 13650 pixels reached from a single seed.
        Bm_SetBitRange(path.row(lane % 2 ? 0 : height - 1), 2 * lane, std::min(2 * lane + 1, 2 * lanes - 1));
    }
    // The fill empties the path, so the picture to compare with is kept beforehand.
    Bitmap whole = Bm_Clone(path, true);
    Bm_SetBitRange(seed.row(0), 0, 0);
    ASSERT_EQ(Bm_SeedFill(seed, path, result, FillMode::Connected4, 1), 0);
    EXPECT_EQ(PixelGrid(result), PixelGrid(whole));
    EXPECT_TRUE(Bm_IsEmpty(path));
}

TEST(SeedFill, FillsHolesThatDoNotReachTheBorder) {
    for (int mode : {FillMode::Connected4, FillMode::Connected8})
        compareWithPixels(
            "holes", [=](auto& from, auto& to) { Bm_SeedFillFrom(from, to, mode); },
            [=](const PixelGrid& image) {
                int w = image.width, h = image.height;
                PixelGrid border =
                    gridOf(w, h, [&](int x, int y) { return x == 0 || y == 0 || x == w - 1 || y == h - 1; });
                PixelGrid white = gridOf(w, h, [&](int x, int y) { return !image(x, y); });
                // White must use the opposite connectivity to ink. Four ink pixels around a blank
                // one, touching only at corners, enclose it in the Connected8 mode, but in the
                // Connected4 mode the white escapes diagonally and no hole is filled.
                PixelGrid outside =
                    filled(border, white, mode == FillMode::Connected4 ? FillMode::Connected8 : FillMode::Connected4);
                return gridOf(w, h, [&](int x, int y) { return !outside(x, y); });
            });
}

TEST(SeedFill, RefusesWhatDoesNotFit) {
    Bitmap small = Bm_Create(8, 8), other = Bm_Create(8, 9), same = Bm_Create(8, 8);
    EXPECT_EQ(Bm_SeedFill(small, same, other, FillMode::Connected4, 1), -3);
    // The sizes fit in these two calls, so the mode 7 and the final 0 are what is refused.
    EXPECT_EQ(Bm_SeedFill(small, same, same, 7, 1), -1);
    EXPECT_EQ(Bm_SeedFill(small, same, same, FillMode::Connected4, 0), -1);
}

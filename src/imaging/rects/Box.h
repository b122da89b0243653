#pragma once

// Points and boxes of pixels. A box takes in its edges.

#include <vector>

struct Point {
    int x, y;
};

// As made it is empty, and grows by Box_Union into the first box that it takes in.
struct Box {
    // {1, 2, 3, 4} does not compile: the sides are always named.
    struct SidesAreNamed {
        constexpr SidesAreNamed() {}
    };
    [[no_unique_address]] SidesAreNamed sidesAreNamed{};

    int left = 32767, top = 32767, right = -1, bottom = -1;
};

// All of an image, or of anything else with a width and a height.
template<class Image> Box wholeOf(const Image& image) {
    return {.left = 0, .top = 0, .right = image.width - 1, .bottom = image.height - 1};
}

using RectList = std::vector<Box>; // borrowed: const RectList&

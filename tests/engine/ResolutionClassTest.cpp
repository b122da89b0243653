/*
 * Runs Eng_ResolutionClass over a table of resolution pairs and compares the classes, working
 * resolutions and shifts it finds, axis by axis.
 */
#include "engine/ResolutionClass.h"

#include <gtest/gtest.h>

TEST(ResolutionClass, PairsOfResolutions) {
    struct Case {
        int xDpi, yDpi, xClass, yClass, workXDpi, workYDpi, xShift, yShift, letterHeight = 0;
    };
    // A working resolution is the real one shifted right, with the remainder dropped: 150 by 2
    // gives 37, 500 by 3 gives 62. Letter height can change the class: at 600 dpi a height of 20
    // leads to 400, while 40 leaves 600.
    for (const Case& c : {Case{300, 300, 300, 300, 75, 75, 2, 2}, Case{200, 100, 200, 100, 100, 100, 1, 0},
                          Case{204, 98, 200, 100, 102, 98, 1, 0}, Case{240, 260, 300, 300, 60, 65, 2, 2},
                          Case{200, 400, 200, 400, 50, 100, 2, 2}, Case{600, 600, 600, 600, 75, 75, 3, 3},
                          Case{300, 150, 300, 200, 75, 37, 2, 2}, Case{500, 500, 600, 600, 62, 62, 3, 3},
                          Case{600, 600, 400, 400, 150, 150, 2, 2, 20}, Case{600, 600, 600, 600, 75, 75, 3, 3, 40},
                          Case{300, 300, 200, 200, 150, 150, 1, 1, 18}}) {
        const ResolutionClass found = Eng_ResolutionClass(c.xDpi, c.yDpi, c.letterHeight);
        EXPECT_EQ((std::array{found.xClass, found.yClass, found.workXDpi, found.workYDpi, found.xShift, found.yShift}),
                  (std::array{c.xClass, c.yClass, c.workXDpi, c.workYDpi, c.xShift, c.yShift}))
            << c.xDpi << " x " << c.yDpi;
    }
}

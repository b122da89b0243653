#include "layout/BoxPage.h"

#include <gtest/gtest.h>

#include <algorithm>

// Nothing is lost on the way, whatever the order.
TEST(ReadingOrder, EveryTextIsReadOnce) {
    BoxPage page =
        drawnPage({"1111111111111111", "AAAAAAA  CCCCCCC", "AAAAAAA  CCCCCCC", "BBBBBBB  #######", "BBBBBBB  #######"});
    std::string order = readingOrder(page);
    std::ranges::sort(order);
    EXPECT_EQ(order, "1ABC");
}

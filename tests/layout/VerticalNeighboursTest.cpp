/*
 * Checks which texts count as neighbours above and below each other. Random pages compare the
 * pairs that findNeighbourPairs collects with the answers of isBelowNeighbour for each pair.
 * Hand-made pages then put one obstacle between two texts, or one picture, caption or text at a
 * chosen distance from a text.
 */
#include "layout/order/VerticalNeighbours.h"

#include "layout/BoxPage.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

// All pairs come out of one walk down the page. Asked one by one they are the same.
TEST(VerticalNeighbours, AreFoundAsEachPairSays) {
    // The generator has its default seed, so each run sees the same fifty pages.
    std::mt19937 random;
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };
    for (int round = 0; round < 50; ++round) {
        BoxPage page;
        LA la(page);
        for (int id = 1; id <= 40; ++id) {
            // Places are multiples of 20 and 10 while sizes vary freely, from 5 to 205 wide and 5
            // to 65 high. Overlaps and equal edges are thus common.
            const int left = upTo(20) * 20, top = upTo(60) * 10;
            la.regions.addText({id, boxOf(left, top, left + 5 + upTo(200), top + 5 + upTo(60))});
        }
        // Sets of id pairs: the order in which pairs are found doesn't matter, nor would a pair
        // found twice be noticed.
        std::set<std::pair<int, int>> found, expected;
        for (const auto& [above, below] : findNeighbourPairs(la)) found.insert({above->id, below->id});
        for (const LATextRgn* a : la.regions.text)
            for (const LATextRgn* b : la.regions.text)
                if (isBelowNeighbour(la, *a, *b, false, {.text = true})) expected.insert({a->id, b->id});
        ASSERT_EQ(found, expected) << round;
    }
}

// Nothing asks for the sides of a frame.
TEST(VerticalNeighbours, ArePartedOnlyByWhatIsAskedFor) {
    const Box above = boxOf(100, 100, 600, 200), below = boxOf(100, 400, 600, 500), between = boxOf(100, 295, 550, 300);
    const Obstacles asked[] = {{.text = true}, {.pictures = true}, {.rulings = true}, {.boxRulings = true}};
    // The kind counts one past the last entry of asked. Kind 4 is the side of a frame, which no
    // entry asks for, so i != kind holds for all four and the texts must stay neighbours.
    for (size_t kind = 0; kind <= std::size(asked); ++kind) {
        BoxPage page;
        LA la(page);
        const LATextRgn &first = la.regions.addText({1, above}), &second = la.regions.addText({2, below});
        if (kind == 0) la.regions.addText({3, between});
        if (kind == 1) la.regions.allPictures.push_back({3, between});
        if (kind >= 2) {
            // Kinds 2 to 4 are the same ruling and differ only in the two flags, of which kind 2
            // has none.
            LARulingRgn& ruling = la.regions.horizontalRulings.emplace_back(RegionClass::HorizontalRuling, 3, between);
            ruling.isBoxSide = kind == 3;
            ruling.isFrameSide = kind == 4;
        }
        for (size_t i = 0; i < std::size(asked); ++i)
            EXPECT_EQ(isBelowNeighbour(la, first, second, false, asked[i]), i != kind) << kind << ", " << i;
    }
}

// A picture or its caption counts when it is close; text of the same band at any distance.
TEST(CloseNeighbours, StandAboveAndBelow) {
    const struct {
        const char* name;
        char kind; // picture, caption or text
        int gap;
        bool isNeighbour;
    } cases[] = {{"close picture", 'p', 80, true},
                 {"picture far off", 'p', 90, false},
                 {"close caption", 'c', 140, true},
                 {"caption far off", 'c', 150, false},
                 {"text somewhere", 't', 1000, true}};
    for (const auto& [name, kind, gap, isNeighbour] : cases)
        for (const bool isAbove : {true, false}) {
            BoxPage page;
            LA la(page);
            LATextRgn& text = la.regions.addText({1, boxOf(100, 1500, 600, 1600)});
            // The gap lies between the edges that face each other. With 80 the other box ends at
            // 1420 above the text's top of 1500, or begins at 1680 below its bottom of 1600.
            const Box other =
                isAbove ? boxOf(100, 1400 - gap, 600, 1500 - gap) : boxOf(100, 1600 + gap, 600, 1700 + gap);
            if (kind == 'p')
                la.regions.allPictures.push_back({2, other});
            else
                la.regions.addText({2, other}).type = kind == 'c' ? TextType::Caption : TextType::Text;
            // The side without a box must give false in every case.
            EXPECT_EQ(hasNeighbourAbove(la, text), isAbove && isNeighbour) << name;
            EXPECT_EQ(hasNeighbourBelow(la, text), !isAbove && isNeighbour) << name;
        }
}

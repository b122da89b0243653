/*
 * Made-up letter boxes are sorted into lines and bucketed into rows, without an engine being
 * started. Letters owns the boxes and hands out pointers to them, and the tests judge the answers
 * by counts and by a strength.
 */
#include "pipeline/lightprint/ComponentNeighbours.h"

#include <gtest/gtest.h>

namespace {

struct Letters {
    std::vector<CcrComponent> boxes;

    void add(int left, int foot, int height = 24) {
        boxes.push_back({.left = left, .top = foot - height, .width = 18, .height = height});
    }
    // The list points into boxes, so a later add can move them and leave it dangling.
    ComponentList list() const {
        ComponentList all;
        for (const CcrComponent& box : boxes) all.push_back(&box);
        return all;
    }
};

constexpr Resolution dpi{300, 300};

TEST(ComponentNeighbours, LettersInLinesAreToldFromOthers) {
    // Every member of a line is kept and none turned away, so the counts depend on line finding
    // alone.
    const auto keepAll = [](const ComponentLine& line) {
        return LineMembers{{line.members.begin(), line.members.end()}, {}};
    };
    const struct {
        const char* name;
        int rise, lift; // of every letter over the one before; of the sixth alone
        size_t inLines;
        bool isQuoted = false;
    } cases[] = {{"level", 0, 0, 12},
                 {"tilted", 2, 0, 12},
                 {"steep", 9, 0, 0},
                 {"one stands out", 0, 30, 11},
                 {"quoted", 0, 0, 16, true}};
    for (const auto& [name, rise, lift, inLines, isQuoted] : cases) {
        SCOPED_TRACE(name);
        Letters letters;
        for (int i = 0; i < 12; i++) letters.add(100 + 25 * i, 500 - rise * i - (i == 5 ? lift : 0));
        // The small marks cover heights 470 to 482 beside letters of 476 to 500 and keep their
        // pitch of 25, two before the first and two after the last: 12 + 4 = 16.
        if (isQuoted)
            for (const int left : {50, 75, 400, 425}) letters.add(left, 482, 12);
        const ComponentList all = letters.list();
        const ComponentsInLines found = Ccr_AnalyseNeighbours(all, dpi, keepAll);
        EXPECT_EQ(found.inLines.size(), inLines);
        EXPECT_EQ(found.inLines.size() + found.others.size(), all.size());
    }
}

TEST(ComponentNeighbours, RowsShowInManyComponents) {
    Letters rows, scattered;
    for (int i = 0; i < 1200; i++) {
        rows.add(i % 40 * 25, 50 + i / 40 * 50);
        // Remainders strew the same number of boxes over the same part, at the same places in
        // every run.
        scattered.add(i * 379 % 1000, 50 + i * 619 % 1500);
    }
    const Box part{.left = 0, .top = 0, .right = 1020, .bottom = 1550};
    EXPECT_GE(Ccr_BucketComponents(rows.list(), part, dpi)->strength, 80);
    EXPECT_LT(Ccr_BucketComponents(scattered.list(), part, dpi)->strength, 80);
    EXPECT_FALSE(Ccr_BucketComponents({}, part, dpi));
}

} // namespace

/*
 * Checks how computeLineAlignment judges a region by the left and right ends of its lines, and how
 * the region lists keep the links between texts whole. The list tests set these links by hand and
 * then call the functions that walk or change them.
 */
#include "layout/page/PageAccessTable.h"
#include "layout/regions/RegionLists.h"

#include "layout/BoxPage.h"

#include <gtest/gtest.h>

TEST(TextRegion, TellsJustifiedLinesFromRaggedOnes) {
    const struct {
        const char* name;
        std::vector<LineEnds> lines;
        Measured bothSides, lastFull;
    } cases[] = {
        {"one line", {{100, 900}}, Measured::Unknown, Measured::Unknown},
        {"a paragraph", {{140, 900}, {100, 902}, {101, 899}, {100, 500}}, Measured::Yes, Measured::No},
        {"a column that goes on", {{100, 900}, {100, 902}, {101, 899}, {100, 901}}, Measured::Yes, Measured::Yes},
        {"ragged", {{100, 900}, {100, 780}, {101, 850}, {100, 640}, {100, 500}}, Measured::No, Measured::Unknown},
    };
    // Ends that differ by a few pixels, as 899 and 902 do, still count as aligned. A last line
    // that stops at 500 leaves a paragraph justified, but isn't full.
    for (const auto& [name, lines, bothSides, lastFull] : cases) {
        SCOPED_TRACE(name);
        LATextRgn region(1, a4Page());
        region.computeLineAlignment(lines);
        EXPECT_EQ(region.bothSidesAligned, bothSides);
        EXPECT_EQ(region.lastLineFull, lastFull);
    }
}

TEST(RegionLists, ARemovedTextLeavesNoTrace) {
    LaRegionLists lists;
    LATextRgn &a = lists.addText({1, a4Page()}), &b = lists.addText({2, a4Page()}), &c = lists.addText({3, a4Page()});
    a.links.next = &b;
    b.links.isContinuation = true;
    c.links.above = {&a, &b};
    lists.appendToOrder(a);
    lists.appendToOrder(b);
    EXPECT_EQ(&chainHead(lists, b), &a);
    lists.removeText(b);
    // Four places know b: the text list, the order, the texts above c and the link from a. A
    // pointer left in one of them would outlive the removal.
    EXPECT_EQ(lists.text, (TextList{&a, &c}));
    EXPECT_EQ(lists.order, TextList{&a});
    EXPECT_EQ(c.links.above, TextList{&a});
    EXPECT_EQ(a.links.next, nullptr);
}

// Two texts that continue each other would be walked for ever.
TEST(RegionLists, ARingOfTextsHasEnds) {
    LaRegionLists lists;
    LATextRgn &a = lists.addText({1, a4Page()}), &b = lists.addText({2, a4Page()});
    a.links.next = &b;
    b.links.next = &a;
    a.links.isContinuation = b.links.isContinuation = true;
    // Both texts are marked as continuations, so neither is a plain head. The call has only to
    // return; which text it gives isn't checked.
    chainHead(lists, a);
    EXPECT_EQ(&chainTail(a), &a);
}

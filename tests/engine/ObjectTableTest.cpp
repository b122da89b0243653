/*
 * Checks the table of page objects: how handles are given and reused, in which order selectors
 * walk the objects, which settings are refused, and how outlines, copies and chains behave. The
 * table and the engine's flags are global, so the fixture resets both before a test and empties
 * the table after it. Tests add objects by their attributes and compare the handles that a walk
 * returns.
 */
#include "engine/ObjectTable.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"

#include <gtest/gtest.h>

namespace {

class Objects : public testing::Test {
protected:
    void SetUp() override {
        // A test may leave flags behind, such as Recognising, which would make later settings fail
        // with NotNow.
        Eng_ResetState();
        Obj_CreateTable();
    }
    void TearDown() override { Obj_CreateTable(); }

    static int add(std::vector<AttrEntry> entries = {}, int selector = Select::NewHandle) {
        return Obj_SetAttrs(selector, entries);
    }
    // The cursor is set back first, since Obj_Find goes on from its last find. A result of zero or
    // less ends the walk.
    static std::vector<int> walk(int selector) {
        std::vector<int> handles;
        Obj_ResetClassCursor(selector);
        for (int handle; (handle = Obj_Find(selector)) > 0;) handles.push_back(handle);
        return handles;
    }
};

TEST_F(Objects, FreeHandlesAreUsedAgain) {
    for (int i = 1; i <= 5; i++) EXPECT_EQ(add(), i);
    EXPECT_EQ(Obj_Delete(3), 3);
    EXPECT_EQ(Obj_Delete(3), Result::NoObject);
    // Asking for a new handle names the free one but creates nothing: the walk after it still
    // leaves out 3.
    EXPECT_EQ(Obj_Find(Select::NewHandle), 3);
    EXPECT_EQ(walk(Select::Any), (std::vector{1, 2, 4, 5}));
}

TEST_F(Objects, OrdersFollowTheirKeysAndSettleTiesByHandle) {
    add({{.id = ObjectAttribute::Order, .value = 7}, {.id = ObjectAttribute::Stacking, .value = 1}});
    add({{.id = ObjectAttribute::Order, .value = 5}, {.id = ObjectAttribute::Stacking, .value = -1}});
    add({{.id = ObjectAttribute::Order, .value = 7}, {.id = ObjectAttribute::Stacking, .value = 0}});
    add({{.id = ObjectAttribute::Class, .value = Select::Picture}, {.id = ObjectAttribute::Order, .value = 1}});
    // The orders are 7, 5 and 7, so 2 comes first, and the tie between 1 and 3 goes to the lower
    // handle. The picture has the lowest order but is no zone.
    EXPECT_EQ(walk(Select::ZonesInOrder), (std::vector{2, 1, 3}));
    EXPECT_EQ(walk(Select::ByStacking), (std::vector{2, 3, 1, 4}));
    EXPECT_EQ(Obj_CountOfClass(Select::Zone), 3);
    EXPECT_EQ(Obj_CountOfClass(Select::ZonesInOrder), Result::NoObject);
}

TEST_F(Objects, CallersSeeNoInternalObjects) {
    add({{.id = ObjectAttribute::Class, .value = Select::Internal}}, 2505);
    add({{.id = ObjectAttribute::Class, .value = Select::Internal}}, 1);
    add({}, 2);
    // Internal objects are hidden while this view exists, so it is made after they have been
    // added. Object 2 remains the only one to be seen.
    const CallerView view;
    EXPECT_EQ(Obj_Find(2505), -1);
    EXPECT_EQ(walk(Select::Any), std::vector{2});
}

TEST_F(Objects, RefusedSettings) {
    EXPECT_EQ(add({{.id = 99}}), Result::UnknownAttribute);
    EXPECT_EQ(add({{.id = ObjectAttribute::Class, .value = 4000}}), Result::NoObject);
    // An entry with id 0 is passed over. The handle is 3 because the two refused calls above still
    // used up 1 and 2.
    EXPECT_EQ(add({{.id = 0, .value = 4}}), 3);
    Eng_SetFlags(Engine::Recognising);
    EXPECT_EQ(Obj_SetAttr(3, ObjectAttribute::Type, 5), Result::NotNow);
    EXPECT_EQ(Obj_At(3)->type, 0);
}

TEST_F(Objects, AnOutlineOfRectanglesIsMeasuredAndChecked) {
    const AttrEntry rectangles{.id = ObjectAttribute::OutlineForm, .value = OutlineForm::Rectangles};
    Outline outline;
    outline.rects = {{.left = 10, .top = 20, .right = 30, .bottom = 40},
                     {.left = 5, .top = 41, .right = 12, .bottom = 60}};
    const int handle = Obj_SetAttrs(Select::NewHandle, {&rectangles, 1}, &outline);
    ASSERT_GT(handle, 0);
    const Box box = Obj_At(handle)->outline.box;
    EXPECT_EQ((std::vector{box.left, box.top, box.right, box.bottom}), (std::vector{5, 20, 30, 60}));
    // The right edge now lies left of the left one, 4 against 5, which no rectangle may have.
    outline.rects[1].right = 4;
    EXPECT_EQ(Obj_SetAttrs(handle, {}, &outline), Result::BadOutline);
}

TEST_F(Objects, CopiesBringBackWhatWasThere) {
    for (int i = 1; i <= 3; i++) add();
    Obj_At(2)->flags = ObjectFlag::Finished;
    const std::vector<RegionObject> copies = Obj_Copies();
    Obj_Delete(2);
    // The first new object takes the freed handle 2 and the second becomes 4. Restoring must
    // replace the one and remove the other.
    add();
    add();
    Obj_Restore(copies);
    EXPECT_EQ(walk(Select::Any), (std::vector{1, 2, 3}));
    for (const int handle : {1, 2, 3}) EXPECT_EQ(Obj_TestFlags(handle, ObjectFlag::Finished), handle == 2 ? 2 : 0);
}

TEST_F(Objects, DeletingTheHeadOfAChainDeletesTheChain) {
    for (int i = 0; i < 4; i++) add();
    Obj_SetAttr(1, ObjectAttribute::ChainNext, 2);
    Obj_SetAttr(2, ObjectAttribute::ChainNext, 3);
    Obj_SetAttr(3, ObjectAttribute::ChainNext, 2); // a circle must not hold us
    // The chain runs 1, 2, 3 and back to 2. Its three objects go, and 4, which is not linked,
    // stays.
    EXPECT_EQ(Obj_Delete(1), 1);
    EXPECT_EQ(walk(Select::Any), std::vector{4});
}

TEST_F(Objects, ACellIsFoundByWhatItHolds) {
    for (int i = 0; i < 4; i++) add();
    for (int handle = 1; handle < 4; handle++) Obj_At(handle)->chainNext = handle + 1;
    for (int handle = 2; handle <= 4; handle++)
        Obj_At(handle)->outline.box = {.left = handle * 100, .top = 10, .right = handle * 100 + 99, .bottom = 50};
    // The cells span 200 to 299, 300 to 399 and 400 to 499. This box equals the second of them, so
    // touching edges count as contained; the next box crosses from 399 to 400 and lies in no
    // single cell.
    EXPECT_EQ(Obj_FindChainedContaining(1, {.left = 300, .top = 10, .right = 399, .bottom = 50}), 3);
    EXPECT_LT(Obj_FindChainedContaining(1, {.left = 390, .top = 20, .right = 410, .bottom = 30}), 1); // in two
    Obj_At(4)->chainNext = 2; // a circle must not hold us
    EXPECT_LT(Obj_FindChainedContaining(1, {.left = 0, .top = 20, .right = 10, .bottom = 30}), 1);
}

} // namespace

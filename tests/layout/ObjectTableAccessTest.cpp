/*
 * Checks the access table through which layout analysis sees and changes the zones and pictures of
 * the object table. The tests add zones in pixels, take a table from objectTableAccess(), call it,
 * and then look at the objects themselves through Obj_At(). Boxes and column bounds cross between
 * two units on the way: 300 pixels on the side of the objects are 254 tenths of a millimetre on
 * the side of the caller.
 */
#include "layout/page/ObjectTableAccess.h"

#include "engine/ObjectTable.h"
#include "pipeline/regions/RegionMasks.h"
#include "tools/PageSession.h"

namespace {

class ObjectTableAccess : public PageSession {
protected:
    // Reads the numbers from the objects and not from the access table, so it shows what was
    // written back. The result of Obj_At() is used at once, so the handles must be of objects that
    // still exist.
    std::vector<int> orders(const std::vector<int>& handles) const {
        std::vector<int> all;
        for (const int handle : handles) all.push_back(Obj_At(handle)->order);
        return all;
    }
};

} // namespace

// Zones that are not named and pictures come after the named ones, each with a number of its own.
TEST_F(ObjectTableAccess, EveryRegionHasItsPlaceInTheOrder) {
    const int first = addZone(100, 100, 900, 400), second = addZone(100, 500, 900, 800);
    const int unnamed = addZone(100, 900, 900, 990), picture = addZone(1000, 100, 1900, 900);
    // A picture starts as a zone like the others; its class alone takes it out of Blocks() and
    // puts it into Pictures().
    Obj_SetAttr(picture, ObjectAttribute::Class, Select::Picture);
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    EXPECT_EQ(page->Blocks().size(), 3u);
    EXPECT_EQ(page->Pictures().size(), 1u);
    // Two of the four are named, the later one first. They get 1 and 2, the zone that was left out
    // gets 3 and the picture 4.
    page->SetReadingOrder(std::vector{second, first});
    EXPECT_EQ(orders({second, first, unnamed, picture}), (std::vector{1, 2, 3, 4}));
}

TEST_F(ObjectTableAccess, KindsBecomeTypesAndComeBack) {
    const int zone = addZone(300, 600, 900, 1200);
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    EXPECT_EQ(page->GetRegionBox(zone)->left, 254); // 300 pixels are an inch
    // CaptionOrInset stands for two types: with a reference the zone becomes a caption, without
    // one an inset. Header + 1 gives the type Header and is still read back as the kind it was set
    // to.
    const struct {
        int kind, reference, type;
    } cases[] = {{LayoutKind::Headline, noReference, ObjectType::Headline},
                 {LayoutKind::CaptionOrInset, noReference, ObjectType::Inset},
                 {LayoutKind::CaptionOrInset, 1, ObjectType::Caption},
                 {LayoutKind::Header + 1, noReference, ObjectType::Header},
                 {LayoutKind::LastFooter, noReference, ObjectType::Footer},
                 {LayoutKind::Text, noReference, ObjectType::Plain}};
    for (const auto& [kind, reference, type] : cases) {
        // The reference goes in before the kind, since the type is chosen when the kind is set.
        page->GetBlockValues(zone)->reference = reference;
        page->SetBlockKind(zone, kind);
        EXPECT_EQ(page->GetBlockKind(zone), kind);
        EXPECT_EQ(Obj_At(zone)->type, type) << kind;
    }
    Obj_At(zone)->type = ObjectType::ClassMaskZone;
    page->SetBlockKind(zone, LayoutKind::Text);
    EXPECT_EQ(Obj_At(zone)->type, ObjectType::ClassMaskZone); // its ground is still full of specks

    const int cell = addZone(320, 620, 500, 700);
    Obj_At(cell)->type = ObjectType::Chained;
    // The zone becomes the head of a chain with one cell in it.
    Obj_At(zone)->chainNext = cell;
    page->SetTextBlock(zone, true);
    page->SetBlockKind(zone, LayoutKind::Headline);
    EXPECT_EQ(Obj_At(zone)->type, ObjectType::Text); // what the caller calls text stays text
    // A table taken after the cell was chained. A kind given to the head now reaches the cell as
    // well, while a kind given to the cell leaves its type Chained, so that it stays part of the
    // chain.
    const std::unique_ptr<PageAccessTable> withCell = objectTableAccess();
    withCell->SetBlockKind(zone, LayoutKind::CaptionOrInset);
    EXPECT_EQ(Obj_At(zone)->type, ObjectType::TextCaption);
    EXPECT_EQ(withCell->GetBlockValues(cell)->kind, LayoutKind::CaptionOrInset);
    withCell->SetBlockKind(cell, LayoutKind::Text);
    EXPECT_EQ(Obj_At(cell)->type, ObjectType::Chained);
}

TEST_F(ObjectTableAccess, OnlyTextBecomesACellOfATable) {
    const int table = addZone(100, 100, 900, 400), cell = addZone(120, 120, 300, 200);
    const int picture = addZone(1000, 100, 1900, 900);
    Obj_SetAttr(picture, ObjectAttribute::Class, Select::Picture);
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    EXPECT_TRUE(page->SetBlockOrderLink(cell, table));
    EXPECT_EQ(Obj_At(cell)->layout->orderLink, table);
    // The picture is refused for its class, as the same table has just taken a zone of text.
    EXPECT_FALSE(page->SetBlockOrderLink(picture, table));
}

// The second zone, or the picture between the two, would be read twice.
TEST_F(ObjectTableAccess, JoinedZonesCoverWhatBothDid) {
    // The lower zone gets the type and mark of the case; the upper one stays a plain zone
    // throughout. A join needs both to be plain or headline, of one mark, with no picture in the
    // white between them.
    const struct {
        const char* name;
        int type, mark;
        bool hasPictureBetween, isJoined;
    } cases[] = {{"two plain zones", ObjectType::Plain, ObjectMark::Plain, false, true},
                 {"a headline", ObjectType::Headline, ObjectMark::Plain, false, true},
                 {"one light on dark", ObjectType::Plain, ObjectMark::Inverted, false, false},
                 {"text of the caller", ObjectType::Text, ObjectMark::Plain, false, false},
                 {"a picture across", ObjectType::Plain, ObjectMark::Plain, true, false}};
    for (const auto& [name, type, mark, hasPictureBetween, isJoined] : cases) {
        SCOPED_TRACE(name);
        const int upper = addZone(100, 100, 900, 400), lower = addZone(200, 600, 900, 800);
        // The white runs from 400 to 500 and on to 600. A picture from 450 to 550 lies wholly in
        // it and is wider than both zones.
        if (hasPictureBetween) Obj_SetAttr(addZone(0, 450, 1000, 550), ObjectAttribute::Class, Select::Picture);
        Obj_At(lower)->type = type;
        Obj_At(lower)->mark = mark;
        EXPECT_EQ(objectTableAccess()->JoinBlocks(upper, lower), isJoined);
        // After a join the lower handle has no object any more, and the upper zone reaches down to
        // 800. A refused join leaves both as they were.
        EXPECT_EQ(Obj_At(lower) == nullptr, isJoined);
        EXPECT_EQ(Obj_At(upper)->outline.box.bottom, isJoined ? 800 : 400);
        EXPECT_EQ(Obj_At(upper)->type, ObjectType::Plain);
        // Clears the page, or the zones of this case would lie under those of the next.
        Obj_DeleteClass(Select::Any);
    }
}

TEST_F(ObjectTableAccess, APictureGrowsUpToTheTextBeside) {
    const int picture = addZone(300, 300, 600, 900), text = addZone(1200, 300, 1800, 900);
    Obj_SetAttr(picture, ObjectAttribute::Class, Select::Picture);
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    page->SetRegionBox(picture, {});
    EXPECT_EQ(Obj_At(picture)->outline.box.right, 600); // a caller's picture stays as it is
    // Without this flag the picture counts as found and not as given, and its box may change.
    Obj_ChangeFlags(picture, -ObjectFlag::FromCaller);
    // In pixels this is 300, 150, 1500, 900, which runs over the text that begins at 1200. The
    // outline may therefore not be one rectangle: below 300 its parts have to end before 1200.
    page->SetRegionBox(picture, {.left = 254, .top = 127, .right = 1270, .bottom = 762}); // tenths of a millimetre
    EXPECT_EQ(Obj_At(picture)->outline.box.top, 150);
    EXPECT_EQ(Obj_At(text)->outline.box.left, 1200);
    for (const Box& part : Obj_At(picture)->outline.rects) EXPECT_TRUE(part.right < 1200 || part.bottom < 300);
}

// It counts in pixels, and layout analysis in tenths of a millimetre.
TEST_F(ObjectTableAccess, TheGridOfATableKeepsItsPlace) {
    const int table = addZone(300, 600, 900, 1200);
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    // A zone has no grid until it is given a record.
    EXPECT_FALSE(page->GetZone(table));
    Obj_At(table)->zone = std::make_shared<ZoneRecord>(ZoneRecord{.columnCount = 1, .columnBounds = {300, 900}});
    ZoneRecord zone = page->GetZone(table).value();
    EXPECT_EQ(zone.columnBounds, (std::vector{254, 762}));
    zone.columnCount = 2;
    // The new bound 508 becomes 600 pixels, half way between 300 and 900. Two columns need three
    // bounds, so the count and the list change together.
    zone.columnBounds.insert(zone.columnBounds.begin() + 1, 508);
    page->SetZone(zone);
    page->SetZoneFlags(table, 6);
    // Of the 6 that was set, which is 4 and 2, the 2 is kept.
    EXPECT_EQ(page->GetZoneFlags(table), 2);
    EXPECT_EQ(Obj_At(table)->zone->columnCount, 2);
    EXPECT_EQ(Obj_At(table)->zone->columnBounds, (std::vector{300, 600, 900}));
}

TEST_F(ObjectTableAccess, JoinedZonesTakeInTheRulingBetweenThem) {
    // Both rulings lie between the zones. The one that ends at 950 sticks out by 50, goes into the
    // joined zone and widens it to 950; the one that ends at 2000 keeps the zones apart and stays
    // an object.
    for (const auto& [right, isTaken] : {std::pair(950, true), {2000, false}}) {
        const int upper = addZone(100, 100, 900, 400), lower = addZone(100, 600, 900, 800);
        const int ruling = addZone(100, 490, right, 500);
        Obj_At(ruling)->type = ObjectType::HorizontalRuling;
        const RegionMaskScope masks;
        EXPECT_EQ(objectTableAccess()->JoinBlocks(upper, lower), isTaken); // a long one parts them
        EXPECT_EQ(Obj_At(ruling) == nullptr, isTaken);
        EXPECT_EQ(Obj_At(upper)->outline.box.right, isTaken ? right : 900);
        Obj_DeleteClass(Select::Any);
    }
}

// These are for recognised pages.
TEST_F(ObjectTableAccess, WhatItLacksIsRefusedAndChangesNothing) {
    const int zone = addZone(100, 100, 900, 400);
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    EXPECT_FALSE(page->SplitBlock(zone, SplitAt::Line, 1) || page->MakeZoneRecord(zone, 1, 0, 1));
    EXPECT_FALSE(page->GetBlockAlignment(zone) || page->GetFontStyle(page->GetBlockFont(zone)).isBold);
    EXPECT_LT(page->BuildZoneList(), 0);
    // None of these may touch the object table, DeleteBlock included: the zone must still be the
    // one handle afterwards.
    page->FreeZoneRecords();
    page->ResetZoneRecords();
    page->FreeZoneRecord(zone);
    page->SetRulingStyle(zone, 1, true);
    page->DeleteBlock(zone);
    EXPECT_EQ(Obj_Handles(Select::Zone), std::vector{zone});
}

/*
 * Checks the access table that layout analysis uses on a page that is already recognised. Made-up
 * words go into zones and from there into the page model; pageModelAccess() then reads and changes
 * the blocks of that model, and D_PreparePageText() writes the text that shows the result. The
 * order of the steps matters: the words must be in the model before access is taken, and the
 * changes must be made before the text is prepared. Zones are placed in pixels, while the access
 * table gives boxes in tenths of a millimetre.
 */
#include "layout/page/PageModelAccess.h"

#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/ObjectTable.h"
#include "layout/LayoutPasses.h"
#include "layout/page/RegionImport.h"
#include "output/records/PageRecords.h"
#include "output/records/WordSupply.h"
#include "pagetext/PageTextModel.h"
#include "tools/PageSession.h"

#include <algorithm>
#include <array>

namespace {

class RecognisedPage : public PageSession {
protected:
    // Two by two cells, each with a word, that know nothing of rows and columns.
    int recogniseTableAboveText() {
        // The text gets the lower handle although it stands below the table, so the order of the
        // handles is not the order on the page.
        const int text = addZone(100, 700, 1100, 900), table = addZone(100, 100, 1100, 500);
        // Walks along the chain: each new cell is hung on the one before it, and the first one on
        // the table.
        RegionObject* last = Obj_At(table);
        last->type = ObjectType::Text;
        last->zone = std::make_shared<ZoneRecord>();
        last->zone->zoneId = table;
        last->zone->box = last->outline.box;
        MadeUpWords words;
        for (int cell = 0; cell < 4; cell++) {
            // Cell 3 has its left at 600 and its top at 300. Cells are 490 by 190 in a grid of 500
            // by 200, which leaves 10 pixels between them.
            const int left = 100 + 500 * (cell % 2), top = 100 + 200 * (cell / 2);
            const int handle = addZone(left, top, left + 490, top + 190);
            RegionObject* object = Obj_At(handle);
            object->type = ObjectType::Chained;
            last->chainNext = handle;
            object->chainHead = table;
            object->layout = std::make_shared<LayoutRecord>();
            object->layout->orderLink = table;
            object->layout->values.flags = LayoutFlag::Cell;
            last = object;
            // The line is started with the handle of the table and not of the cell, so the place
            // of the word has to tell which cell it is in.
            words.startLine(table, top + 100);
            words.addWord(std::string(1, char('a' + cell)), left + 100);
        }
        words.startLine(text, 800);
        words.addWord("text", 200);
        recognise(words);
        return text;
    }
};

} // namespace

TEST_F(RecognisedPage, ATableHasTheLinesOfItsCells) {
    recogniseTableAboveText();
    const std::unique_ptr<PageAccessTable> page = pageModelAccess(Out_PageModel());
    LA la(*page);
    La_ImportRegions(la, *page, KindsTaken::All);
    ASSERT_EQ(la.regions.tables.size(), 1u);
    // One line from each of the four cells. The table has no lines of its own, and its text size
    // is that of a cell.
    EXPECT_EQ(la.regions.tables[0].lineCount, 4);
    EXPECT_EQ(la.regions.tables[0].textSize, page->GetBlockFontInfo(la.regions.cells[0].id).size);
}

// The page text that is written afterwards has the bounds of its columns and rows.
TEST_F(RecognisedPage, TheCellsOfATableFindTheirPlaces) {
    const int text = recogniseTableAboveText();
    const std::unique_ptr<PageAccessTable> page = pageModelAccess(Out_PageModel());
    const size_t blockCount = page->Blocks().size();
    // Analysis must give the cells their rows and columns and may neither join nor drop a block,
    // so the count is taken before it.
    La_RunLayoutAnalysis(*page, {});
    EXPECT_EQ(page->Blocks().size(), blockCount);
    std::vector<std::pair<int, int>> places;
    for (const PageBlock& block : page->Blocks())
        if (block.zone != -1)
            places.emplace_back(page->GetBlockValues(block.id)->startRow, page->GetBlockValues(block.id)->startColumn);
    EXPECT_EQ(places, (std::vector<std::pair<int, int>>{{0, 0}, {0, 1}, {1, 0}, {1, 1}}));
    EXPECT_EQ(page->Blocks().back().id, text);
    EXPECT_EQ(D_PreparePageText(), Result::Ok);
    EXPECT_NE(PageSession::text().find("[j;2;85;85;931;423;2;2;1;85;504;504;923;0;169;169;330]"), std::string::npos);
}

// Boxes and baselines of two blocks with two lines each, and their text once they are one.
TEST_F(PageSession, BlocksThatContinueEachOtherBecomeOne) {
    // The first block has its lines at 200 and 300. Lines at 204 and 304 are level enough to
    // become one with them, "one three"; lines at 250 and 350 fall between them, so the text
    // alternates. A second block in the same place as the first is refused, and the text stays
    // that of two blocks.
    const struct {
        const char* name;
        int left, firstRow;
        bool isJoined;
        const char16_t* text;
    } cases[] = {{"side by side", 900, 204, true, u"one three\ntwo four\n"},
                 {"below", 100, 400, true, u"one\ntwo\nthree\nfour\n"},
                 {"out of step", 900, 250, true, u"one\nthree\ntwo\nfour\n"},
                 {"over each other", 100, 200, false, u"one\ntwo\nthree\nfour\n"}};
    for (const auto& [name, left, firstRow, isJoined, expected] : cases) {
        SCOPED_TRACE(name);
        const int first = addZone(100, 150, 500, 330),
                  second = addZone(left, firstRow - 50, left + 400, firstRow + 130);
        MadeUpWords words;
        const struct {
            int zone, row, left;
            const char* word;
        } lines[] = {{first, 200, 100, "one"},
                     {first, 300, 100, "two"},
                     {second, firstRow, left, "three"},
                     {second, firstRow + 100, left, "four"}};
        for (const auto& [zone, row, wordLeft, word] : lines) {
            words.startLine(zone, row);
            words.addWord(word, wordLeft, 800, zone == second);
        }
        emitPageRecords(words);
        EXPECT_EQ(pageModelAccess(Out_PageModel())->JoinBlocks(first, second), isJoined);
        EXPECT_EQ(D_PreparePageText(), Result::Ok);
        std::u16string read = lettersOf(text()).text(); // columns may stand wide apart
        const auto areBlanks = [](char16_t a, char16_t b) { return a == u' ' && b == u' '; };
        // Of a run of blanks the first is kept, so "one", a wide gap and "three" compare equal to
        // "one three".
        read.erase(std::unique(read.begin(), read.end(), areBlanks), read.end());
        EXPECT_EQ(read, expected);
        // Zones and page model outlast a case, so both have to be emptied before the next one.
        D_DeleteRegions(allRegions);
        Out_ResetPageModel();
    }
}

namespace {

class OneBlock : public PageSession {
protected:
    // Makes one block with the lines "one two" and "three four", whose words begin at 100 and at
    // 600. Access to the page model is taken last, once the records are in it.
    OneBlock() : block_(addZone(100, 150, 900, 330)) {
        words_.startLine(block_, 200);
        words_.addWord("one", 100);
        words_.addWord("two", 600);
        words_.startLine(block_, 300);
        words_.addWord("three", 100, 800, 1);
        words_.addWord("four", 600);
        emitPageRecords(words_);
        page_ = pageModelAccess(Out_PageModel());
    }
    // Writes the text from the page model as it is at the time of the call, so it comes after the
    // changes of a test. Runs of blanks shrink to one.
    std::u16string read() {
        EXPECT_EQ(D_PreparePageText(), Result::Ok);
        std::u16string all = lettersOf(text()).text();
        const auto areBlanks = [](char16_t a, char16_t b) { return a == u' ' && b == u' '; };
        all.erase(std::unique(all.begin(), all.end(), areBlanks), all.end());
        return all;
    }

    MadeUpWords words_;
    int block_;
    std::unique_ptr<PageAccessTable> page_;
};

} // namespace

TEST_F(OneBlock, IsPartedBelowALine) {
    EXPECT_FALSE(page_->SplitBlock(block_, SplitAt::Line, 1));
    const std::optional<int> rest = page_->SplitBlock(block_, SplitAt::Line, 0);
    ASSERT_TRUE(rest);
    EXPECT_LT(page_->GetBlockBox(block_)->bottom, page_->GetBlockBox(*rest)->bottom);
    // The lower part comes back under a number of its own, which can be put in front of the old
    // block.
    page_->SetReadingOrder(std::array{*rest, block_});
    EXPECT_EQ(read(), u"three four\none two\n");
}

TEST_F(OneBlock, IsPartedBetweenColumns) {
    const Box box = *page_->GetBlockBox(block_);
    // The cut falls between the words that begin at 100 and those that begin at 600, so "one" and
    // "three" stay and "two" and "four" go into the new block.
    const std::optional<int> rest = page_->SplitBlock(block_, SplitAt::Column, (box.left + box.right) / 2);
    ASSERT_TRUE(rest);
    EXPECT_LT(page_->GetBlockBox(block_)->right, page_->GetBlockBox(*rest)->left);
    EXPECT_EQ(read(), u"one\nthree\ntwo\nfour\n");
}

TEST_F(OneBlock, GivesWordsToBlocksOfZones) {
    const PageLine& second = *Out_PageModel().blocks.first->lines.last;
    const int four = second.markup.last->sequence, zone = 77;
    // A range of sequence numbers behind the last word holds nothing, and no record is made.
    EXPECT_FALSE(page_->MakeZoneRecord(block_, zone, four + 1, four + 9));
    EXPECT_TRUE(page_->MakeZoneRecord(block_, zone + 1, four, four));
    // Drops the record for zone + 1 before it has become a block; no block with that number
    // appears below.
    page_->ResetZoneRecords();
    EXPECT_TRUE(page_->MakeZoneRecord(block_, zone, four, four));
    EXPECT_TRUE(
        page_->MakeZoneRecord(block_, zone, Out_PageModel().blocks.first->lines.first->sequence, second.sequence - 1));
    // Turns the waiting records into blocks. Both ranges were given to one zone and become two
    // lines of it, in the order in which they were given, "four" before "one two". The words are
    // copied: the first block keeps all of its own.
    page_->FreeZoneRecords();
    EXPECT_EQ(page_->Blocks().size(), 2u);
    EXPECT_EQ(page_->Blocks().back().id, zone);
    EXPECT_EQ(page_->GetBlockLineCount(zone), 2);
    EXPECT_EQ(read(), u"one two\nthree four\nfour\none two\n");
}

TEST_F(OneBlock, LeavesThePageWhenDeleted) {
    const int rest = page_->SplitBlock(block_, SplitAt::Line, 0).value();
    page_->DeleteBlock(rest);
    // The number of the deleted block is used again. The range covers whatever is left, which is
    // the line "one two", and this copy survives when the first block goes.
    page_->MakeZoneRecord(block_, rest, 0, 99); // a block that comes after the last one
    page_->FreeZoneRecords();
    page_->DeleteBlock(block_);
    EXPECT_EQ(page_->Blocks().size(), 1u);
    EXPECT_EQ(read(), u"one two\n");
}

TEST_F(OneBlock, HandsOutItsWords) {
    const Box block = *page_->GetBlockBox(block_);
    std::vector<int> lines;
    for (const PageWord& word : page_->Words(block_)) {
        // Lines count from 1 here, while SplitBlock counts them from 0.
        lines.push_back(word.line);
        EXPECT_NEAR(word.box.left, word.box.left < 300 ? block.left : 508, 1); // tenths of a millimetre
        EXPECT_GE(word.box.top, block.top);
        EXPECT_LE(word.box.bottom, block.bottom);
    }
    EXPECT_EQ(lines, (std::vector{1, 1, 2, 2}));
}

TEST_F(OneBlock, IsACellAsLongAsItsTableIsThere) {
    // Each call makes a table with a new number, which may not be that of a block either, since
    // both are used as ids.
    const int table = page_->BuildZoneList(), other = page_->BuildZoneList();
    EXPECT_NE(table, other);
    EXPECT_NE(table, block_);
    EXPECT_TRUE(page_->SetBlockOrderLink(block_, table));
    EXPECT_EQ(page_->Blocks().front().zone, table);
    EXPECT_EQ(page_->GetZone(table)->box.right, page_->GetOuterBox(block_)->right);
    // Freeing one table leaves the cells of the other alone. Freeing their own table sets the
    // cells back to -1, and a table that is gone takes no new ones.
    page_->FreeZoneRecord(other);
    EXPECT_TRUE(page_->GetZone(table));
    page_->FreeZoneRecord(table);
    EXPECT_EQ(page_->Blocks().front().zone, -1);
    EXPECT_FALSE(page_->SetBlockOrderLink(block_, table));
    EXPECT_EQ(read(), u"one two\nthree four\n");
}

TEST_F(OneBlock, TellsHowItIsAligned) {
    EXPECT_EQ(page_->GetBlockAlignment(block_), BlockAlignment::Unknown);
    page_->SetBlockAlignment(block_, BlockAlignment::Justified);
    EXPECT_EQ(page_->GetBlockAlignment(block_), BlockAlignment::Justified);
    // A number without a block gives Unknown, the same as a block whose alignment was not set.
    EXPECT_EQ(page_->GetBlockAlignment(block_ + 1), BlockAlignment::Unknown);
}

// What is written later stands where the page has it.
TEST_F(OneBlock, ChangesItsFrameAndNotItsText) {
    const Box text = *page_->GetBlockBox(block_), found{.left = 10, .top = 20, .right = 30, .bottom = 40},
              wider{.left = 5, .top = 5, .right = 2000, .bottom = 2000};
    // An entry with an object id and two boxes counts as a picture of the page. SetRegionBox
    // changes what GetRegionBox gives, while Pictures() goes on giving the box that was found.
    Out_PageModel().zoneEntries.push_back({.objectId = 9, .box = found, .layoutBox = found});
    page_->SetRegionBox(9, wider);
    page_->SetOuterBox(block_, wider);
    page_->SetBorders(block_, {.top = true});
    page_->SetTextBlock(block_, true);
    EXPECT_EQ(page_->GetRegionBox(9)->right, wider.right);
    EXPECT_EQ(page_->Pictures().front().box.right, found.right);
    EXPECT_EQ(page_->GetOuterBox(block_)->right, wider.right);
    // The outer box of a block is kept apart from the box of its text, which may not grow with it.
    EXPECT_EQ(page_->GetBlockBox(block_)->right, text.right);
    EXPECT_TRUE(Out_PageModel().blocks.first->borders.top);
    EXPECT_TRUE(page_->IsTextBlock(block_));
}

// Double rulings and those in a text part nothing.
TEST_F(OneBlock, HasRulingsThatMayChange) {
    Out_PageModel().rulings.push_back({.sequence = 9, .length = 500, .inRegion = true});
    EXPECT_EQ(page_->Rulings().size(), 1u);
    page_->SetRulingStyle(9, 20, false);
    // The ruling is passed over and not deleted: with style 0 it is back.
    EXPECT_TRUE(page_->Rulings().empty());
    page_->SetRulingStyle(9, 0, false);
    EXPECT_EQ(page_->Rulings().size(), 1u);
}

/*
 * Feeds single records to the receiver and checks what it refuses and what the page model holds
 * afterwards. The receiver keeps its state between calls, so records must come in order: page,
 * zone, line, then characters, closed by the line's end and the page's end. The fixture's two
 * helpers open and close one line in that order, and the tests put their own records between or
 * after them.
 */
#include "output/records/PageRecordReceiver.h"
#include "engine/EngineErrors.h"
#include "output/records/PageRecords.h"
#include "pagetext/FontTable.h"
#include "tools/PageSession.h"

namespace {

class Receiver : public PageSession {
protected:
    void startLine() {
        ReceiveTavoRecord(Record::PageStart{.number = 1, .orientation = 'P', .style = 'S', .xDpi = dpi, .yDpi = dpi});
        ReceiveTavoRecord(Record::ZoneStart{
            .zone = 7, .height = 100, .kind = 'C', .box = {{.left = 0, .top = 0, .right = 1000, .bottom = 100}}});
        ReceiveTavoRecord(Record::LineStart{.zone = 7, .indent = 10});
        Out_AddChar('a');
    }
    static const WhiteMarkup& endLine() {
        ReceiveTavoRecord(Record::LineEnd{.zoneRight = 1000, .toRight = 100, .baseline = 50});
        return *Out_PageModel().blocks.first->lines.first->markup.first;
    }
};

}

TEST_F(Receiver, RefusesWhatIsOutOfPlace) {
    EXPECT_THROW(ReceiveTavoRecord(Record::Header{.version = "TAVO.12.1"}), EngineFatalError);
    EXPECT_THROW(ReceiveTavoRecord(Record::Header{.form = 'X'}), EngineFatalError);
    EXPECT_THROW(ReceiveTavoRecord(Record::LineStart{.zone = 7}), EngineFatalError);
    EXPECT_THROW(ReceiveTavoRecord(Record::Space{.width = 1}), EngineFatalError);
    EXPECT_THROW(Out_AddChar('a'), EngineFatalError);
    startLine();
    EXPECT_THROW(ReceiveTavoRecord(Record::Header{}), EngineFatalError);
    EXPECT_THROW(ReceiveTavoRecord(Record::Region{.region = 2501}), EngineFatalError);
    // The refused region must leave no entry behind.
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 0u);
}

TEST_F(Receiver, KeepsOnlyAWholePageWhenTheDataEnd) {
    for (const bool isWhole : {false, true}) {
        startLine();
        ReceiveTavoRecord(Record::LineEnd{.zoneRight = 1000, .toRight = 100, .baseline = 50});
        // Without the page's end the data's end drops the page, though its only line was complete.
        if (isWhole) ReceiveTavoRecord(Record::PageEnd{});
        EXPECT_EQ(ReceiveTavoRecord(Record::DataEnd{}), Received::DataEnd);
        EXPECT_EQ(Out_PageModel().blocks.first != nullptr, isWhole);
    }
}

TEST_F(Receiver, FontsOfASecondHeaderFollowTheFirst) {
    const auto sendFont = [](int number) {
        ReceiveTavoRecord(Record::Font{.number = number,
                                       .name = "T",
                                       .style = 'R',
                                       .face = 's',
                                       .pitch = 'V',
                                       .pointSize = 12,
                                       .widthRatio = 100});
    };
    sendFont(4);
    ReceiveTavoRecord(Record::Header{});
    // After a second header numbers count from the 4 already taken: 3 lands at 4 + 3 = 7, and 3
    // itself stays unusable.
    sendFont(3);
    EXPECT_TRUE(isUsableFont(7));
    EXPECT_FALSE(isUsableFont(3));
    EXPECT_EQ(Fa_Font(7).width, 2540);
    EXPECT_EQ(Fa_Font(0).lineHeight, 41);
}

TEST_F(Receiver, LeadersOfOneGapJoinUnlessTheyStandApart) {
    startLine();
    ReceiveTavoRecord(Record::Leader{".", 100, 100, 1});
    // The first leader ends at 100 + 100 = 200, only 10 before this one, so both become one that
    // ends at 210 + 90 = 300.
    ReceiveTavoRecord(Record::Leader{".", 210, 90, 2});
    const WhiteMarkup& joined = endLine();
    EXPECT_EQ(joined.leaderLeft, 100);
    EXPECT_EQ(joined.leaderRight, 300);
    startLine();
    ReceiveTavoRecord(Record::Leader{"_", 100, 50, 1});
    // Here 150 lie free between the two, so the longer one, 100 against 50, is kept alone, while
    // the gap still spans both, from 100 to 400.
    ReceiveTavoRecord(Record::Leader{".", 300, 100, 2});
    const WhiteMarkup& longer = endLine();
    EXPECT_EQ(longer.leaderLeft, 300);
    EXPECT_EQ(longer.leader[0], '.');
    EXPECT_EQ(longer.gapLeft, 100);
    EXPECT_EQ(longer.gapRight, 400);
}

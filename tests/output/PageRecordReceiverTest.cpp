#include "engine/EngineErrors.h"
#include "output/PageRecords.h"
#include "output/RecordSending.h"
#include "pagetext/FontTable.h"
#include "tools/PageSession.h"

namespace {

class Receiver : public PageSession {
protected:
    void startLine() {
        sendRecord('p', 1, uint8_t('P'), 1, 'S', 0, 0, dpi, dpi);
        sendRecord('t', 7, 0, 0, 100, uint8_t('C'), "", "", "", 0, 0, 1000, 100, 0, 0, 0, 0, 0);
        sendRecord('s', 7, 0, 10, 0);
        Out_AddChar('a');
    }
    static const WhiteMarkup& endLine() {
        sendRecord('y', 1000, 100, 50);
        return *Out_PageModel().blocks.first->lines.first->markup.first;
    }
};

}

TEST_F(Receiver, RefusesWhatIsOutOfPlace) {
    EXPECT_THROW(sendRecord('a', "TAVO.12.1", uint8_t('L'), "QVX12.6f"), EngineFatalError);
    EXPECT_THROW(sendRecord('a', "TAVO.12.0", uint8_t('X'), "QVX12.6f"), EngineFatalError);
    EXPECT_THROW(sendRecord('s', 7, 0, 0, 0), EngineFatalError);
    EXPECT_THROW(sendRecord('h', 0, 1, 0), EngineFatalError);
    EXPECT_THROW(Out_AddChar('a'), EngineFatalError);
    startLine();
    EXPECT_THROW(sendRecord('a', "TAVO.12.0", uint8_t('L'), "QVX12.6f"), EngineFatalError);
    EXPECT_THROW(sendRecord('x', 2501, 0, 0, 0, 0, 0, 0, ""), EngineFatalError);
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 0u);
}

TEST_F(Receiver, FontsOfASecondHeaderFollowTheFirst) {
    const auto sendFont = [](int number) {
        sendRecord('f', number, "T", uint8_t('R'), uint8_t('s'), 0, uint8_t('V'), 20, 20, 20, 12, 100);
    };
    sendFont(4);
    sendRecord('a', "TAVO.12.0", uint8_t('L'), "QVX12.6f");
    sendFont(3);
    EXPECT_TRUE(isUsableFont(7));
    EXPECT_FALSE(isUsableFont(3));
    EXPECT_EQ(Fa_Font(7).width, 2540);
    EXPECT_EQ(Fa_Font(0).lineHeight, 41);
}

TEST_F(Receiver, LeadersOfOneGapJoinUnlessTheyStandApart) {
    startLine();
    sendRecord('l', ".", 100, 100, 1);
    sendRecord('l', ".", 210, 90, 2);
    const WhiteMarkup& joined = endLine();
    EXPECT_EQ(joined.leaderLeft, 100);
    EXPECT_EQ(joined.leaderRight, 300);
    startLine();
    sendRecord('l', "_", 100, 50, 1);
    sendRecord('l', ".", 300, 100, 2);
    const WhiteMarkup& longer = endLine();
    EXPECT_EQ(longer.leaderLeft, 300);
    EXPECT_EQ(longer.leader[0], '.');
    EXPECT_EQ(longer.gapLeft, 100);
    EXPECT_EQ(longer.gapRight, 400);
}

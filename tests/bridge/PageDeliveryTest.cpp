/*
 * Checks which resolution the engine settles on for tables of small print, from drawn pages rather
 * than scans. Each round runs a whole session: start, hand over the page, ask for the resolution,
 * end the page, end the session. The two pages differ only in the distance of their rulings.
 */
#include "bridge/PageDelivery.h"

#include "bridge/Quorvex.h"
#include "control/EngineApi.h"
#include "engine/ResolutionClass.h"
#include "host/HostSettings.h"
#include "tools/Ink.h"

#include <gtest/gtest.h>

#include <utility>

// Worn columns run together where a page keeps more rows than it must.
TEST(PageDelivery, OnlyLowRowsOfTablesKeepMoreRowsOfSmallPrint) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    ASSERT_EQ(QuorvexInit(), HostResult::Ok);
    for (const auto& [linesToRuling, resolutionClass] : {std::pair{1, 400}, {10, 600}}) {
        // A row of 3200 pixels takes 400 bytes.
        hostara::BitImage page{.width = 3200, .height = 2400, .xDpi = 600, .yDpi = 600, .bytesPerRow = 400};
        page.rows.resize(size_t(page.height) * size_t(page.bytesPerRow));
        for (int line = 0; line < 40; line++)
            for (int x = 100; x < 3100; x++) {
                // Lines are 60 rows apart. With a ruling at each line the table rows are 60 high
                // and the class is 400; with one at every tenth they are 600 high and it is 600.
                if (line % linesToRuling == 0) setInk(page, x, 60 * line);
                // Strokes 4 wide and 24 high, one every 20 columns, stand in for print.
                for (int y = 20; y < 44 && x % 20 < 4; y++) setInk(page, x, 60 * line + y);
            }
        ASSERT_EQ(D_StartSession(), 0);
        ASSERT_TRUE(giveImage(page, 24));
        EXPECT_EQ(Eng_PageResolution().xClass, resolutionClass);
        D_EndPage();
        D_EndSession();
    }
    QuorvexQuit();
}

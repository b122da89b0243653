/*
 * Runs one printed page twice and checks that its measure is cached after each run, holds a value,
 * and is gone once the page has ended and the same image is loaded anew.
 */
#include "engine/Parameters.h"
#include "engine/RunControl.h"
#include "pipeline/EnginePage.h"
#include "pipeline/PassFlags.h"
#include "pipeline/PipelineHooks.h"

namespace {

using PrintEdges = EnginePage;

// They are measured once, however often a run asks.
TEST_F(PrintEdges, AreKnownUntilAnotherPageComes) {
    std::string text;
    for (int line = 0; line < 12; line++) text += "When the evening came, the ships lay still before the harbour\n";
    const hostara::BitImage page = printPage(text, {.font = serifFont}).image;
    load(page);
    EXPECT_FALSE(Pg_PageMeasureCached());
    for (int run = 0; run < 2; run++) {
        ASSERT_EQ(D_ProcessPageImage(PassFlag::MayLowerQuality), Result::Ok);
        EXPECT_TRUE(Pg_PageMeasureCached());
        EXPECT_TRUE(Pg_PageMeasureNonZero());
    }
    // The image does not change, so an empty cache afterwards comes from the change of page alone.
    endPage();
    load(page);
    EXPECT_FALSE(Pg_PageMeasureCached());
}

} // namespace

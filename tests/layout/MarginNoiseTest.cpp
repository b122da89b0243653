/*
 * Sets five strokes without letters beside 400 blocks of text and expects the search for noise in
 * the margin to take away the strokes and leave the names.
 */
#include "layout/BoxPage.h"
#include "layout/LayoutPasses.h"
#include "layout/page/RegionImport.h"

#include <gtest/gtest.h>

namespace {

// Names in rows, and strokes down the edge of the sheet that hold no letters
struct SheetOfNames : BoxPage {
    static constexpr int names = 400, strokes = 5;

    SheetOfNames() {
        page = a4Page();
        for (int i = 0; i < names + strokes; ++i) {
            // The names make 25 rows of 16 and begin at 150. The strokes lie between 10 and 20,
            // left of them all.
            const int x = i < names ? 150 + i % 16 * 110 : 10, y = i < names ? 150 + i / 16 * 100 : 300 * (i - names);
            blocks[i].box = i < names ? boxOf(x, y, x + 70, y + 30) : boxOf(x, y, x + 10, y + 100);
        }
    }
    std::optional<ObjectReading> QueryObject(int block) override {
        const int letters = block < names ? 4 : 0;
        return ObjectReading{.characters = letters, .solidCharacters = letters};
    }
    // The test counts what is left in blocks, so an excluded block has to leave it.
    void ExcludeBlock(int block) override { blocks.erase(block); }
};

} // namespace

TEST(MarginNoise, GoesHoweverManyNamesStandBesideIt) {
    SheetOfNames sheet;
    LA la(sheet);
    La_ImportTextZones(la, sheet);
    computeTextStats(la);
    removeMarginNoise(la);
    EXPECT_EQ(sheet.blocks.size(), size_t{SheetOfNames::names});
}

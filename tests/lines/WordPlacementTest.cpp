#include "lines/finder/WordPlacement.h"

#include "engine/RegionObject.h"
#include "lines/MadeLine.h"
#include "lines/flow/RegionLines.h"

// A line was found in two pieces. The word between them belongs to both.
TEST_F(MadeLine, AWordBetweenTheHalvesOfALineMakesThemOne) {
    addWord("left", 100);
    fileLine(*line);
    newLine();
    addWord("right", 400);
    fileLine(*line);
    newLine();
    WordChunk* word = addWord("and", 260);
    EXPECT_EQ(Ln_PlaceAmongLines(word, ReferenceNeed::Sure), LineFound::InLine);
    EXPECT_EQ(line->firstWord, nullptr);
    Ln_FreeLine(line);
    line = Obj_At(region)->firstLine;
    EXPECT_EQ(text(), "left and right");
    EXPECT_EQ(line->next, nullptr);
}

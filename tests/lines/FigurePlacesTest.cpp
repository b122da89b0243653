/*
 * Makes the 4 in a number 6 pixels wider and expects FigurePlaces to report a missed point when
 * the other figures stand evenly, but none when their distances differ as well.
 */
#include "lines/proofreading/FigurePlaces.h"

#include "lines/MadeLine.h"
#include "lines/proofreading/Proofreading.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

using FiguresOfALine = MadeLine;

// The 4 has a point at its foot, or it is one of several wide figures.
TEST_F(FiguresOfALine, HideNoPointsWhereTheirWidthsDiffer) {
    for (const bool haveOneWidth : {true, false}) {
        newLine();
        WordChunk* words[] = {addWord("30264582", 300)};
        int shift = 0;
        for (SChunk& chunk : chunksOf(*words[0])) {
            chunk.box.left += shift;
            chunk.box.right += shift;
            if (isReadAs(chunk, '4')) {
                chunk.box.right += 6;
                shift += 6;
            } else if (!haveOneWidth) {
                // The box itself keeps its width; only the figures after it move. After the 3 they
                // stand 5 further right, after the 2 only 1.
                shift += isOneOf("36", firstCharacter(&chunk)) ? 5 : isOneOf("25", firstCharacter(&chunk)) ? -4 : 0;
            }
        }
        const NumberMarks marks = FigurePlaces(words).marksIn(FirstReading(words, currentAlphabet()), true);
        EXPECT_EQ(marks.missed, haveOneWidth ? 1 : 0);
    }
}

/*
 * Lays out one word twice, evenly and with 8 pixels more white before the W, and expects
 * doubtfulPassages to find something only the second time.
 */
#include "lines/proofreading/Doubts.h"

#include "lines/MadeLine.h"
#include "text/Ranges.h"

using DoubtsOfALine = MadeLine;

// As "PARKE WENTLING", whose letters leave no doubt on fine scans
TEST_F(DoubtsOfALine, AreRaisedByWhiteBetweenClearLetters) {
    for (const int white : {0, 8}) {
        newLine();
        WordChunk* words[] = {addWord("PARKEWENTLING", 300)};
        words[0]->confidence = 990;
        int shift = 0;
        for (SChunk& chunk : chunksOf(*words[0])) {
            // The shift holds from the W to the end, so just one gap grows.
            if (isReadAs(chunk, 'W')) shift = white;
            chunk.box.left += shift;
            chunk.box.right += shift;
            chunk.guesses->score = 990;
        }
        EXPECT_EQ(doubtfulPassages(words).empty(), white == 0);
    }
}

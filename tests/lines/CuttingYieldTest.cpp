/*
 * Counts how many of 200 equal words would be cut. What Wc_CuttingPays answers depends on the
 * words noted before, so the rounds of the test build on each other and their order matters: text,
 * noise twice, then text again.
 */
#include "lines/MadeLine.h"
#include "lines/segmentation/Lattice.h"
#include "lines/segmentation/SegmentationSteps.h"

namespace {

class CuttingYields : public MadeLine {
protected:
    // Of 200 words that are alike
    int wordsCut(const std::string& text) {
        const Lattice lattice{.word = *addWord(text, 100), .visit = Visit::Again};
        int cut = 0;
        for (int i = 0; i < 200; ++i) {
            // A word that isn't cut isn't noted either.
            if (!Wc_CuttingPays()) continue;
            Wc_NoteCutWord(lattice);
            ++cut;
        }
        return cut;
    }
};

}

// A page of noise would take minutes.
TEST_F(CuttingYields, FewWordsAreCutWhereThatFindsNoLetters) {
    EXPECT_EQ(wordsCut("harbour master's"), 200);
    EXPECT_LT(wordsCut("????????????????"), 150);
    EXPECT_LT(wordsCut("????????????????"), 20);
    EXPECT_GT(wordsCut("harbour master's"), 100) << "noise is forgotten where text follows";
}

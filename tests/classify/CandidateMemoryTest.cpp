/*
 * Checks when CandidateMemory::recall reuses a verdict. Each verdict carries the count of
 * questions so far, so a number that comes again was remembered and a new one was worked out.
 */
#include "classify/CandidateMemory.h"
#include "classify/DrawnInk.h"
#include "text/ActiveChars.h"
#include "text/SChunk.h"

#include <gtest/gtest.h>

TEST(CandidateMemory, AnswersOnlyForTheSameInkInTheSameCircumstances) {
    Ink ink;
    int asked = 0;
    const auto answerFor = [&](const std::vector<std::string>& rows, int left, int circumstance) {
        Comb comb{nullptr, ink.fragment(rows, left, left)};
        SChunk chunk{};
        chunk.combs = &comb;
        chunk.box = comb.item->box;
        const int best = CandidateMemory::recall(chunk, {circumstance}, [&] { return ShapeVerdict{{}, ++asked}; }).best;
        EXPECT_EQ(chunk.ink, comb.item->ink);
        return best;
    };
    const CandidateMemory memory;
    const std::vector<std::string> hook{"###", "#..", "#.."};
    EXPECT_EQ(answerFor(hook, 0, 0), 1);
    // The place of the ink does not matter, only its shape.
    EXPECT_EQ(answerFor(hook, 5000, 0), 1);
    EXPECT_EQ(answerFor({"###", "#..", ".#."}, 0, 0), 2);
    EXPECT_EQ(answerFor(hook, 0, 1), 3);
    ++activations;
    // A change of activations makes even a known shape be asked about anew.
    EXPECT_EQ(answerFor(hook, 0, 0), 4);
}

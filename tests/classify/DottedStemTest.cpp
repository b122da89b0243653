/*
 * Holds the reading of an i by its dot to small pictures drawn as text. A stem with one dot above
 * it must win a guess, while a bare stroke, a hooked foot, a dot below or two dots side by side
 * must win none. Two further tests take strokes without a free dot: l must come before i, and a
 * waist must not pass as an even stroke. Every case wraps one drawn fragment in a chunk of its
 * own.
 */
#include "classify/DottedStem.h"

#include "classify/DrawnInk.h"
#include "classify/PoolsForTests.h"
#include "classify/languages/CharLookups.h"

namespace {

using Rows = std::vector<std::string>;

struct Picture {
    const char* name;
    bool isI;
    Rows rows;
};

const Picture pictures[] = {
    {"i", true, {".##.", ".##.", "....", ".##.", ".##.", ".##.", ".##.", ".##.", ".##.", ".##."}},
    {"i with serifs", true, {"..##.", "..##.", ".....", "####.", ".###.", "..##.", "..##.", "..##.", "..##.", "#####"}},
    {"leaning i", true, {"...##", "...##", ".....", "..##.", "..##.", ".##..", ".##..", ".##..", "##...", "##..."}},
    {"l", false, {".##.", ".##.", ".##.", ".##.", ".##.", ".##.", ".##.", ".##.", ".##.", ".##."}},
    {"j", false, {"..##", "..##", "....", "..##", "..##", "..##", "..##", "..##", "..##", "###."}},
    {"!", false, {".##.", ".##.", ".##.", ".##.", ".##.", ".##.", ".##.", "....", ".##.", ".##."}},
    {":", false, {"##", "##", "..", "..", "..", "..", "..", "..", "##", "##"}},
    {"i with two dots",
     false,
     {"##.##", "##.##", ".....", "..##.", "..##.", "..##.", "..##.", "..##.", "..##.", "..##."}},
};

}

class DottedStem : public WithPools {};

TEST_F(DottedStem, IsReadAsI) {
    // The table of active characters is global, so the entry is copied here and put back at the
    // end, or later tests would run with this i enabled.
    const ActiveChar before = activeChars['i'];
    activeChars['i'].enabled = true;
    for (const Picture& picture : pictures) {
        Ink ink;
        SChunk* chunk = Sc_Alloc();
        ScanFragment* fragment = ink.fragment(picture.rows);
        Sc_AppendComb(chunk, fragment);
        chunk->box = fragment->box;
        Cls_ReadDottedStem(chunk);
        EXPECT_EQ(chunk->guesses != nullptr, picture.isI) << picture.name;
        Sc_Destroy(chunk);
    }
    activeChars['i'] = before;
}

// Where ink ran, an i may have taught its shape as a bare stroke.
TEST_F(DottedStem, BareStrokesAreRatherAnL) {
    Ink ink;
    SChunk* chunk = Sc_Alloc();
    ScanFragment* fragment = ink.fragment(Rows(10, ".##."));
    Sc_AppendComb(chunk, fragment);
    chunk->box = fragment->box;
    const ActiveChar i = activeChars['i'], l = activeChars['l'];
    activeChars['i'].enabled = activeChars['l'].enabled = true;
    // The i starts two points ahead, 965 to 963, so an l in front afterwards can only come from
    // the call.
    Lex_InsertGuess(chunk, "i", nullptr, 965);
    Lex_InsertGuess(chunk, "l", nullptr, 963);
    Cls_ReadDottedStem(chunk);
    EXPECT_TRUE(isReadAs(*chunk, 'l'));
    Sc_Destroy(chunk);
    activeChars['i'] = i;
    activeChars['l'] = l;
}

TEST_F(DottedStem, HasAWaistWhereItsDotRanIntoIt) {
    // The second stroke narrows from three pixels to one in its third row and two in its fourth;
    // the first keeps three in all ten rows.
    const std::pair<Rows, bool> strokes[] = {
        {Rows(10, ".###."), true},
        {{".###.", ".###.", "..#..", ".##..", ".###.", ".###.", ".###.", ".###.", ".###.", ".###."}, false}};
    for (const auto& [rows, isEven] : strokes) {
        Ink ink;
        SChunk* chunk = Sc_Alloc();
        ScanFragment* fragment = ink.fragment(rows);
        Sc_AppendComb(chunk, fragment);
        chunk->box = fragment->box;
        EXPECT_EQ(isEvenStroke(*chunk), isEven);
        Sc_Destroy(chunk);
    }
}

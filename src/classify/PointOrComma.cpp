#include "classify/LookalikeChecks.h"
#include "classify/languages/CharLookups.h"
#include "engine/PageGeometry.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkRuns.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

// Height in 64ths of the usual width.
constexpr int surelyComma = 121, surelyPoint = 89;

int slenderness(const SChunk& chunk) {
    std::vector<int> runs;
    forEachInkRun(chunk, [&](int, int first, int last) { runs.push_back(last - first + 1); });
    if (runs.empty()) return 0;
    const bool startsAsItEnds = runs.front() == runs.back();

    const int rows = Box_Height(chunk.box), yDpi = std::max(Eng_Page().yDpi, 1);
    const int measure = (rows * Eng_Page().xDpi + yDpi / 2) / yDpi * 64 / medianOf(runs);
    // So few pixels say little.
    if (measure > surelyPoint && measure < surelyComma && rows < 8) return surelyPoint;
    if (measure == 128 && rows <= 4 && startsAsItEnds) return surelyPoint;
    return measure;
}

// An apostrophe has the picture of a comma: the word's lines tell them apart.
void addApostrophes(SChunk& chunk, int score) {
    Lex_InsertGuess(&chunk, "'", nullptr, --score);
    std::string text;
    int pieces = 0;
    for (VariantCursor cursor; Lang_NextCharVariant('\'', Variant::SamePicture, text, pieces, cursor);)
        if (text != ",") Lex_InsertGuess(&chunk, text.c_str(), nullptr, --score);
}

} // namespace

int Wd_DecidePointOrComma(SChunk& chunk) {
    const Guess* best = chunk.guesses;
    const bool isMark = best && (nameOf(*best) == "." || nameOf(*best) == ",");
    if (!isMark || best->score == 0 || chunk.pieces != 1) return bestScore(chunk);
    const int measure = slenderness(chunk);
    if (measure >= surelyComma) {
        Guess* comma = Lex_FindGuessByName(&chunk, ",");
        const int score = Sc_PromoteGuess(&chunk, comma, Lex_FindGuessByName(&chunk, "."), ',');
        if (!comma) addApostrophes(chunk, score);
        return score;
    }
    if (measure > 0 && measure <= surelyPoint) {
        return Sc_PromoteGuess(&chunk, Lex_FindGuessByName(&chunk, "."), Lex_FindGuessByName(&chunk, ","), '.');
    }
    return bestScore(chunk);
}

/*
 * Looks for a known word behind the one that was read, by taking some of its ink for other
 * letters. Each chunk's reading is searched for the look-alikes, one of them is replaced within
 * the whole word, and the lexicons are asked about the result.
 */
#include "lines/proofreading/TouchingLetters.h"

#include "classify/languages/Lexicons.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

// What a piece of ink was read as, and other letters that look so when they touch.
struct LookAlike {
    std::string_view read, touching;
};
constexpr LookAlike lookAlikes[] = {{"m", "rn"}, {"m", "in"},  {"h", "ll"},  {"h", "li"}, {"k", "ll"},
                                    {"t", "tt"}, {"it", "ir"}, {"ty", "fy"}, {"D", "ID"}};

bool isKnown(std::string_view word, const std::vector<LexCursor>& lexicons) {
    return std::ranges::any_of(lexicons, [&](const LexCursor& lexicon) { return Lex_IsWord(word, lexicon); });
}

}

bool hidesKnownWord(const WordChunk& word) {
    std::string text;
    std::vector<std::string_view> pieces;
    // Chunks that don't begin with a letter are left out, so marks around the word don't spoil the
    // search.
    for (const SChunk& chunk : chunksOf(word))
        if (beginsWith(&chunk, Char::Letter)) text += pieces.emplace_back(nameOf(*chunk.guesses));
    const std::vector<LexCursor> lexicons = Lex_WordLexicons();
    size_t start = 0;
    for (const std::string_view piece : pieces) {
        for (const auto& [read, touching] : lookAlikes) {
            const size_t place = piece.find(read);
            if (place == piece.npos) continue;
            // Each try starts from the unchanged text, so only one place differs at a time. In
            // "modem" the last m stands at 4, and "rn" in its place gives "modern".
            if (isKnown(std::string(text).replace(start + place, read.size(), touching), lexicons)) return true;
        }
        start += piece.size();
    }
    return false;
}

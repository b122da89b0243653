#include "lines/proofreading/TouchingLetters.h"

#include "classify/languages/Lexicons.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

struct OneForSeveral {
    char letter;
    std::string_view touching;
};
constexpr OneForSeveral lookAlikes[] = {{'m', "rn"}, {'m', "in"}, {'m', "ill"}, {'h', "ll"},
                                        {'h', "li"}, {'k', "ll"}, {'t', "tt"}};

bool isKnown(std::string_view word, const std::vector<LexCursor>& lexicons) {
    return std::ranges::any_of(lexicons, [&](const LexCursor& lexicon) { return Lex_IsWord(word, lexicon); });
}

}

bool hidesKnownWord(const WordChunk& word) {
    std::string text;
    for (const SChunk& chunk : chunksOf(word))
        if (beginsWith(&chunk, Char::Letter)) text += nameOf(*chunk.guesses);
    const std::vector<LexCursor> lexicons = Lex_WordLexicons();
    for (const auto& [letter, touching] : lookAlikes)
        for (size_t place = text.find(letter); place != text.npos; place = text.find(letter, place + 1))
            if (isKnown(std::string(text).replace(place, 1, touching), lexicons)) return true;
    return false;
}

/*
 * Tries letter swaps on a word the lexicon doesn't know and keeps the first that makes it a known
 * one. restoreWornLetters goes through the chunks with the cut and joined letters first, then with
 * the thinned ones. readsAsKnown makes each trial in the word itself and takes it back on failure.
 * Short words get only trials that the shapes of their strokes support.
 */
#include "classify/DottedStem.h"
#include "classify/languages/WordVerification.h"
#include "lines/finishing/ReadingDecisions.h"
#include "lines/punctuation/ChunkRuns.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

// Two characters in seen stand for two neighbouring chunks, which become one if the trial
// succeeds.
struct WornLetter {
    std::string_view seen, printed;
};
// Letters that are cut apart, or touch.
constexpr WornLetter cutAndJoined[] = {{"ri", "n"}, {"li", "h"}, {"ii", "n"}, {"ii", "u"}, {"rn", "m"}, {"ni", "m"},
                                       {"in", "m"}, {"tn", "m"}, {"vv", "w"}, {"cl", "d"}, {"rr", "n"}, {"h", "li"},
                                       {"h", "ri"}, {"n", "ri"}, {"d", "ri"}, {"m", "rn"}, {"m", "ni"}, {"m", "in"},
                                       {"d", "cl"}, {"k", "ic"}, {"b", "li"}, {"b", "ti"}, {"u", "ti"}, {"w", "vi"},
                                       {"h", "it"}, {"n", "ii"}, {"u", "il"}};
// Letters that lost thin strokes.
constexpr WornLetter thinned[] = {{"c", "e"}, {"c", "o"}, {"e", "c"}, {"i", "r"}, {"i", "t"}, {"r", "t"},
                                  {"t", "r"}, {"l", "f"}, {"l", "t"}, {"n", "u"}, {"u", "n"}, {"h", "b"},
                                  {"b", "h"}, {"l", "i"}, {"i", "l"}, {"t", "f"}, {"o", "a"}, {"a", "o"}};

bool isKnown(const WordChunk& word) { return Lex_CheckWordCopy(&word, Visit::Last) & Pass::InLexicon; }

// An unknown word that is so long doesn't become a known one by chance.
bool isLong(const WordChunk& word) {
    constexpr int fewest = 6;
    return std::ranges::count_if(chunksOf(word),
                                 [](const SChunk& chunk) { return beginsWith(&chunk, Char::Letter); }) >= fewest;
}

// A stem without a dot is a part of some letter, and one with a dot is none.
bool areParts(const SChunk& left, const SChunk& right) {
    const auto isStem = [](const SChunk& chunk) { return isReadAs(chunk, 'i'); };
    if (isStem(left) && !lacksDot(left)) return false;
    // Without a bare stem, a left chunk cut through ink still counts before an n, as in rn for m.
    return (isStem(left) || (isStem(right) && lacksDot(right))) ||
           (left.flags & Chunk::RightCutInInk && isReadAs(right, 'n'));
}

bool readsAsKnown(const WordChunk& word, SChunk& chunk, const WornLetter& worn) {
    SChunk* right = worn.seen.size() > 1 ? chunk.next : nullptr;
    if (!isReadAs(chunk, worn.seen.front()) || (right ? !isReadAs(*right, worn.seen.back()) : worn.seen.size() > 1))
        return false;
    // Unlinked for the trial, so that the lexicon sees both chunks as one letter; a failed trial
    // links it again.
    if (right) chunk.next = right->next;
    Lex_SetGuessName(chunk.guesses, std::string(worn.printed).c_str());
    const bool isWord = word.schunks->next && isKnown(word); // any letter is known
    if (!isWord) Lex_SetGuessName(chunk.guesses, std::string(1, worn.seen.front()).c_str());
    if (right) chunk.next = right;
    if (right && isWord) absorbNext(chunk);
    return isWord;
}

} // namespace

void restoreWornLetters(WordChunk& word) {
    constexpr int surelyRead = 600;
    // A chunk without guesses counts as a digit, so such a word is left alone and the loops below
    // can use guesses unchecked.
    const auto hasDigit = [](const SChunk& chunk) { return !chunk.guesses || startsWith(*chunk.guesses, Char::Digit); };
    if (word.passFlags & Pass::Numeric || std::ranges::any_of(chunksOf(word), hasDigit) || isKnown(word)) return;
    const bool isSure = isLong(word);
    // With six letters, rnodem is long: r and n become m, and modem is looked up. A shorter word
    // needs a pair that passes areParts.
    for (SChunk& chunk : chunksOf(word))
        for (const WornLetter& worn : cutAndJoined)
            if ((isSure || (worn.seen.size() > 1 && chunk.next && areParts(chunk, *chunk.next))) &&
                readsAsKnown(word, chunk, worn))
                return;
    for (SChunk& chunk : chunksOf(word))
        if (isSure && chunk.guesses->score < surelyRead)
            for (const WornLetter& worn : thinned)
                if (readsAsKnown(word, chunk, worn)) return;
}

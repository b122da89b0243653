#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

// What people say of themselves. No number stands before these words.
constexpr std::string_view verbsAfterI[] = {
    "agree",  "always", "am",     "appreciate", "ask",    "assure", "beg",   "believe", "called", "came",     "can",
    "could",  "did",    "do",     "enclose",    "expect", "feel",   "felt",  "find",    "fear",   "found",    "gave",
    "get",    "got",    "had",    "have",       "hear",   "heard",  "hope",  "knew",    "know",   "like",     "love",
    "made",   "may",    "mean",   "met",        "might",  "must",   "need",  "never",   "note",   "received", "regret",
    "remain", "said",   "saw",    "say",        "see",    "sent",   "shall", "should",  "spoke",  "suggest",  "suppose",
    "take",   "thank",  "think",  "thought",    "told",   "took",   "trust", "wanted",  "want",   "was",      "went",
    "will",   "wish",   "wonder", "would",      "write",  "wrote"};

// Marks that are chunks of their own are left out, so "think," still matches the list, while
// "don't" gives "dont" and does not. Case is kept, and "AM" is not found either.
std::string lettersOf(const WordChunk& word) {
    std::string letters;
    for (const SChunk& chunk : chunksOf(word))
        if (beginsWith(&chunk, Char::Letter)) letters += nameOf(*chunk.guesses);
    return letters;
}

// The only text of the word, perhaps behind a quotation mark.
SChunk* findLoneStroke(WordChunk& word) {
    SChunk* last = word.schunks;
    while (beginsWith(last, Char::OpensWord)) last = last->next;
    // A word of opening marks alone has run to null here and has no stroke. Anything behind the
    // stroke rules it out, too, as in "1." or "12", which are rather numbers.
    if (!last || last->next || !last->guesses) return nullptr;
    const std::string_view name = nameOf(*last->guesses);
    return name == "1" || name == "|" ? last : nullptr;
}

} // namespace

void Ln_ReadLoneI(TextLine& line) {
    for (WordChunk& word : wordsOf(line)) {
        if (!word.next || !(word.next->passFlags & Pass::InLexicon)) continue; // other languages lack these words
        SChunk* stroke = findLoneStroke(word);
        if (stroke && std::ranges::find(verbsAfterI, lettersOf(*word.next)) != std::end(verbsAfterI))
            Lex_SetGuessCode(stroke->guesses, 'I');
    }
}

/*
 * Counts the words of a page by their letters, so that later readings can be compared with what
 * came before.
 */
#include "lines/search/PageWords.h"

#include "text/Ranges.h"
#include "text/ReadingList.h"

void PageWords::learn(const WordChunk& word) {
    constexpr size_t shortest = 3;
    std::string text;
    bool hasEnded = false;
    for (const SChunk& chunk : chunksOf(word)) {
        const bool isLetter = beginsWith(&chunk, Char::Letter);
        // Letters on both sides of another sign, as in "ab-cd", leave the word uncounted.
        if (isLetter && hasEnded) return;
        if (isLetter) text += nameOf(*chunk.guesses);
        hasEnded = !isLetter && !text.empty();
    }
    if (text.size() >= shortest) ++counts[text];
}

bool PageWords::cameOften(std::string_view text, bool isWhole) const {
    // Words that begin alike lie side by side in the sorted map; three sightings are needed.
    for (auto word = counts.lower_bound(text); word != counts.end() && word->first.starts_with(text); ++word)
        if (word->second > 2 && (!isWhole || word->first == text)) return true;
    return false;
}

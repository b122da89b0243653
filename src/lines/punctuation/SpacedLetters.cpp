/*
 * Joins neighbouring words of one letter each, as spaced-out print leaves them, when together they
 * spell a word of a lexicon. From each lone letter it gathers the followers that stand evenly
 * apart, spells out their best readings and merges them into the first word. Nothing is changed
 * before a lexicon agrees.
 */
#include "classify/languages/Lexicons.h"
#include "imaging/Median.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

// Perhaps with a mark.
bool isLoneLetter(const WordChunk* word) {
    return word && !(word->passFlags & Pass::DropCapital) && countChunks(*word, isText) == 1 &&
           Wc_CountSChunks(word) <= 2;
}

// Letters that stand apart evenly, and not as far as the columns of a table, from this one on.
std::vector<WordChunk*> spacedLetters(WordChunk& first) {
    std::vector<WordChunk*> letters{&first};
    std::vector<int> gaps;
    // A mark after a letter ends the run there, but the letter itself still belongs to it.
    for (WordChunk* word = &first; isText(*lastChunk(*word)) && isLoneLetter(word->next); word = word->next) {
        letters.push_back(word->next);
        gaps.push_back(word->next->box.left - word->box.right - 1);
    }
    const int usual = gaps.empty() ? 0 : medianOf(gaps);
    // Gaps of 10, 10 and 16 have the median 10; 2 * 16 > 30 makes the last one a space, so three
    // letters stay.
    const auto isSpace = [&](int gap) { return 2 * gap > 3 * usual || gap > first.line->metrics.charHeight; };
    letters.resize(size_t(std::ranges::find_if(gaps, isSpace) - gaps.begin()) + 1);
    return letters;
}

// An O that stands alone passes for a figure.
bool spellWord(const std::vector<WordChunk*>& letters) {
    std::string text;
    for (const WordChunk* letter : letters)
        for (const SChunk& chunk : chunksOf(*letter))
            if (isText(chunk)) text += isReadAs(chunk, "0") ? "O" : nameOf(*chunk.guesses);
    return std::ranges::any_of(Lex_WordLexicons(), [&](LexCursor words) { return Lex_IsWord(text, words); });
}

}

void Ln_JoinSpacedLetters(TextLine& line) {
    constexpr size_t fewest = 3;
    for (WordChunk* word = line.firstWord; word; word = word->next) {
        if (!isLoneLetter(word)) continue;
        std::vector<WordChunk*> letters = spacedLetters(*word);
        if (letters.size() < fewest || !spellWord(letters)) continue;
        for (size_t i = 1; i < letters.size(); ++i) Wc_JoinTwoKeepFont(word, letters[i]);
        // The lexicon was asked with O for 0, so the readings must now say the same.
        for (SChunk& chunk : chunksOf(*word))
            if (isReadAs(chunk, "0")) Lex_SetGuessCode(chunk.guesses, 'O');
        word->passFlags |= Pass::InLexicon;
    }
}

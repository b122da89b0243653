// Worn print loses thin strokes, so that letters come apart: an h reads as l and i, an m as i and n.

#include "lines/rereading/JoinedLetter.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <utility>
#include <vector>

bool Wd_TryTornLetters(WordChunk* word) {
    constexpr int legible = 300;
    struct Torn {
        SChunk** place; // what leads to the left piece
        OwnedChunk letter;
    };
    std::vector<Torn> letters;
    for (SChunk** place = &word->schunks; *place && (*place)->next; place = &(*place)->next) {
        const SChunk &left = **place, &right = *left.next;
        if (!mayBeTorn(left, right)) continue;
        OwnedChunk letter = joinedLetter(*word, left, right);
        const int score = bestScore(*letter);
        if (score >= legible && score > std::min(bestScore(left), bestScore(right)))
            letters.push_back({place, std::move(letter)});
    }
    std::ranges::stable_sort(letters, std::ranges::greater{}, [](const Torn& torn) { return bestScore(*torn.letter); });
    for (auto& [place, letter] : letters) {
        SChunk* left = std::exchange(*place, letter.get());
        letter->next = left->next->next;
        const bool isWord = isAccepted(word);
        *place = left;
        if (!isWord) continue;
        replacePieces(*place, std::move(letter));
        return true;
    }
    return false;
}

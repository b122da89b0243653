// Worn print loses thin strokes, so that letters come apart: an h reads as l and i, an m as i and n.

#include "classify/ClassifierDecision.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace {

struct Destroy {
    void operator()(SChunk* chunk) const { Sc_Destroy(chunk); }
};

// Two neighbours read as one letter.
struct JoinedLetter {
    SChunk** place; // what leads to the left one
    std::unique_ptr<SChunk, Destroy> letter;
};

bool isLetter(const SChunk& chunk) { return beginsWith(&chunk, Char::Letter | Char::Digit); }

// Ink that was cut has been tried whole already, and no letter falls into two marks.
bool mayBeTorn(const SChunk& left, const SChunk& right) {
    return left.combs && right.combs && !(left.flags & Chunk::RightCutInInk) && !(right.flags & Chunk::LeftCutInInk) &&
           (isLetter(left) || isLetter(right));
}

// "th" is no "h", though that fits most of the ink: no letter swallows another one.
void dropReadingOf(const SChunk& piece, const SChunk& other, SChunk& letter) {
    Guess* same =
        piece.guesses && isLetter(other) ? Lex_FindGuessByName(&letter, readingText(*piece.guesses)) : nullptr;
    if (!same) return;
    Sc_DetachGuess(&letter, same);
    Lex_FreeGuess(same);
}

JoinedLetter join(WordChunk& word, SChunk** place) {
    const SChunk &left = **place, &right = *left.next;
    JoinedLetter joined{place, std::unique_ptr<SChunk, Destroy>(Sc_NewFromFragment(left.combs->item))};
    SChunk& letter = *joined.letter;
    for (const Comb* comb = left.combs->next; comb; comb = comb->next) Sc_AppendComb(&letter, comb->item);
    for (const Comb* comb = right.combs; comb; comb = comb->next) Sc_AppendComb(&letter, comb->item);
    letter.box = left.box;
    Box_Union(letter.box, right.box);
    letter.pieces = left.pieces + right.pieces;
    letter.joinGap = std::max({left.joinGap, right.joinGap, right.box.left - left.box.right});
    Cls_ClassifySChunk(&word, &letter, Visit::Last, ChunkReading::Trial);
    dropReadingOf(left, right, letter);
    dropReadingOf(right, left, letter);
    return joined;
}

} // namespace

bool Wd_TryTornLetters(WordChunk* word) {
    constexpr int legible = 300;
    std::vector<JoinedLetter> letters;
    for (SChunk** place = &word->schunks; *place && (*place)->next; place = &(*place)->next) {
        const SChunk &left = **place, &right = *left.next;
        if (!mayBeTorn(left, right)) continue;
        JoinedLetter joined = join(*word, place);
        const int score = bestScore(*joined.letter);
        if (score >= legible && score > std::min(bestScore(left), bestScore(right)))
            letters.push_back(std::move(joined));
    }
    std::ranges::stable_sort(letters, std::ranges::greater{},
                             [](const auto& joined) { return bestScore(*joined.letter); });
    for (auto& [place, letter] : letters) {
        SChunk *left = *place, *right = left->next;
        letter->next = right->next;
        *place = letter.get();
        if (isAccepted(word)) {
            letter.release();
            right->next = nullptr;
            Sc_DestroyChain(left);
            return true;
        }
        *place = left;
    }
    return false;
}

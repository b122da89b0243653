/*
 * Builds a trial letter from the ink of two neighbouring chunks and, if the caller wants it, puts
 * it into the word. The caller asks mayBeTorn first, since joinedLetter relies on both chunks
 * having combs. Until replacePieces runs, the word's chain is unchanged and the letter belongs to
 * its OwnedChunk.
 */
#include "lines/rereading/JoinedLetter.h"

#include "classify/ClassifierDecision.h"
#include "imaging/rects/BoxUnion.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <utility>

namespace {

bool isLetter(const SChunk& chunk) { return beginsWith(&chunk, Char::Letter | Char::Digit); }

// "th" is no "h", though that fits most of the ink: no letter swallows another one.
void dropReadingOf(const SChunk& piece, const SChunk& other, SChunk& letter) {
    // Only the piece's top reading is dropped, and only if the other piece is a letter or digit.
    // An l beside a mere mark may still make an l.
    Guess* same =
        piece.guesses && isLetter(other) ? Lex_FindGuessByName(&letter, readingText(*piece.guesses)) : nullptr;
    if (!same) return;
    Sc_DetachGuess(&letter, same);
    Lex_FreeGuess(same);
}

}

void DestroyChunk::operator()(SChunk* chunk) const { Sc_Destroy(chunk); }

bool mayBeTorn(const SChunk& left, const SChunk& right) {
    return left.combs && right.combs && !(left.flags & Chunk::RightCutInInk) && !(right.flags & Chunk::LeftCutInInk) &&
           (isLetter(left) || isLetter(right));
}

OwnedChunk joinedLetter(WordChunk& word, const SChunk& left, const SChunk& right) {
    OwnedChunk letter(Sc_NewFromFragment(left.combs->item));
    for (const Comb* comb = left.combs->next; comb; comb = comb->next) Sc_AppendComb(letter.get(), comb->item);
    for (const Comb* comb = right.combs; comb; comb = comb->next) Sc_AppendComb(letter.get(), comb->item);
    letter->box = left.box;
    Box_Union(letter->box, right.box);
    letter->pieces = left.pieces + right.pieces;
    // Keeps the widest gap bridged so far: an edge at 40 and the next at 43 give 3, unless a piece
    // already holds more.
    letter->joinGap = std::max({left.joinGap, right.joinGap, right.box.left - left.box.right});
    Cls_ClassifySChunk(&word, letter.get(), Visit::Last, ChunkReading::Trial);
    dropReadingOf(left, right, *letter);
    dropReadingOf(right, left, *letter);
    return letter;
}

void replacePieces(SChunk*& link, OwnedChunk letter) {
    SChunk *left = link, *right = left->next;
    // Cuts the tail off behind the right piece first, since the chain destroyed below would
    // otherwise take the rest of the word along.
    letter->next = std::exchange(right->next, nullptr);
    link = letter.release();
    Sc_DestroyChain(left);
}

#pragma once

// The readings of a chunk, best first. Who changes scores in place calls Sc_SortGuesses, or adds a reading, before the
// next one relies on the order.

#include "text/ActiveChars.h"
#include "text/Guess.h"
#include "text/SChunk.h"

#include <string_view>

int Lex_RegisterGuessPool();
Guess* Lex_AllocGuess(); // an empty reading
void Lex_FreeGuess(Guess*);

inline const char* readingText(const Guess& guess) { return reinterpret_cast<const char*>(guess.name); }
inline std::string_view nameOf(const Guess& guess) { return readingText(guess); }
inline bool isOneCharacter(const Guess& guess) { return guess.name[0] && !guess.name[1]; }
inline bool startsWith(const Guess& guess, uint32_t charFlags) { return Lang_CharHasFlags(guess.name[0], charFlags); }
inline bool isUnread(const Guess& guess) { return guess.name[0] == CharCode::WordFiller && !guess.name[1]; }
// 0 without a reading
inline uint8_t firstCharacter(const SChunk* chunk) { return chunk && chunk->guesses ? chunk->guesses->name[0] : 0; }
// Whether the best reading starts with such a character, and whether it is just that
inline bool beginsWith(const SChunk* chunk, uint32_t charFlags) {
    return chunk && chunk->guesses && startsWith(*chunk->guesses, charFlags);
}
inline bool isReadAs(const SChunk& chunk, std::string_view name) {
    return chunk.guesses && nameOf(*chunk.guesses) == name;
}
inline bool isReadAs(const SChunk& chunk, char letter) { return isReadAs(chunk, std::string_view(&letter, 1)); }
inline int bestScore(const SChunk& chunk) { return chunk.guesses ? chunk.guesses->score : 0; }
inline bool Lex_IsSingleChar(const Guess* guess) { return !guess->name[1]; }
void Lex_SetGuessName(Guess*, const char* name); // keeps the first five bytes
void Lex_SetGuessCode(Guess*, int code);
int Lex_SetGuessScore(Guess*, int score, uint32_t bits = 0); // the score

// Adds a reading, or strengthens one of the same name. Null: the character may not be read on this page. The pair may
// be null; `bits` are of Evidence, `marks` of Mark.
Guess* Lex_InsertGuess(SChunk*, const char* name, const CodePair*, int score, uint32_t bits = 0, uint32_t marks = 0);
// Takes over a ready record. The reading that now stands for it.
Guess* Lex_InsertGuessRecord(SChunk*, Guess*);
// Puts every reading of a chain at its place, joining none.
void Lex_InsertGuessChain(SChunk*, Guess* chain);

Guess* Lex_FindGuessByName(const SChunk*, const char* name); // null: none
// The best one that starts with such a character (of Char); null: none.
Guess* findReadingThatStarts(const SChunk&, uint32_t charFlags);
// Whether one is a capital and the other a digit, and the first reads so much better that it stays in a word that would
// be of one kind without it: "$2.5B", "FY18E".
bool isClearlyNot(const Guess& best, const Guess& other);
void Lex_DropFlaggedGuesses(SChunk*, uint32_t marks); // of Mark

// Walks the readings: null becomes the first one, the last one null.
Guess* Sc_NextGuess(const SChunk*, Guess*& cursor);
// Both leave the cursor so that the walk goes on with the reading after the one taken out.
void Sc_UnlinkGuess(SChunk*, Guess*& cursor);
void Sc_DeleteGuess(SChunk*, Guess*& cursor);
Guess* Sc_DetachGuess(SChunk*, Guess*); // the reading before it, or null
void Sc_FreeGuesses(SChunk*);
void Sc_SortGuesses(SChunk*); // equal scores keep their order

// Gives the reading the best score and the first place.
void Sc_PromoteToFront(SChunk*, Guess*, uint32_t bits = 0);
// Puts `favoured` before `rival`; null: the character `code` is added for it, if the page may have it. The chunk's best
// score.
int Sc_PromoteGuess(SChunk*, Guess* favoured, Guess* rival, int code);
// Ends readings that trail the best by more than `margin`. c and e, which wear into each other, keep each other.
void Sc_DropTrailingGuesses(int margin, SChunk*);

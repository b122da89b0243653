/*
 * Tries other readings on a word and keeps them according to the lexicon's answer, which
 * isAccepted gives for each attempt. Split pairs are added together, judged once and taken back
 * entirely on refusal; a y beside a v stays as an alternative; lookalike characters are exchanged
 * in place and restored one by one. A single unread chunk is filled only if both the lexicon and
 * the ink agree. Chunks are replaced by joined letters only after acceptance, because the
 * collected readings point to the old ones.
 */
#include "classify/Reclassification.h"
#include "classify/languages/CharLookups.h"
#include "classify/languages/WordCategories.h"
#include "classify/languages/WordVerification.h"
#include "lines/rereading/JoinedLetter.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"
#include "text/Words.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

bool isAccepted(WordChunk* word) {
    int categories = 0;
    // Checks a copy first, so that a refused word doesn't go through Lex_PassWordCheck. A match of
    // the last resort counts as a refusal.
    const uint32_t flags = Lex_CheckWordCopy(word, Visit::Last, &categories);
    if (!(flags & Pass::InLexicon) || categories & Category::LastResort) return false;
    Lex_PassWordCheck(word, Visit::Last);
    return true;
}

namespace {

// A reading to add, made from another one.
struct NewReading {
    SChunk* chunk;
    // Points into the chunk's own list and is valid only until readings are inserted or freed.
    const Guess* from;
    std::string name;
    OwnedChunk letter; // what takes the place of this chunk and the next; null: only the reading is new
};

// Two chunks as one letter, if their ink looks like it. Where they look better alone, nothing but the lexicon speaks
// for the letter: it stays in doubt as one that was filled in, and is not learnt.
OwnedChunk wholeLetter(WordChunk& word, const SChunk& left, const SChunk& right, const std::string& name) {
    constexpr int alike = 560; // hardly any c and l look so much like a d
    if (!mayBeTorn(left, right) || isShiftedAgainst(left, right)) return {};
    OwnedChunk letter = joinedLetter(word, left, right);
    Guess* reading = Lex_FindGuessByName(letter.get(), name.c_str());
    if (!reading || reading->score < alike) return {};
    // The weaker piece is the measure: a letter of 600 beside pieces of 650 and 580 keeps its
    // score, but beside 650 and 620 it falls to 0 and counts as filled in.
    if (reading->score <= std::min(bestScore(left), bestScore(right))) {
        reading->score = 0;
        reading->evidence = Evidence::Filled;
        reading->marks |= Mark::Learned;
    }
    // Detached before the others are freed, so that this reading alone survives.
    Sc_DetachGuess(letter.get(), reading);
    Sc_FreeGuesses(letter.get());
    letter->guesses = reading;
    return letter;
}

// Where the end of one reading and the start of the next are one character, split.
void addJoined(WordChunk& word, SChunk* left, const Guess& a, const Guess& b, std::vector<NewReading>& found) {
    SChunk* right = left->next;
    const std::string first = readingText(a), second = readingText(b);
    if (first.empty() || second.empty()) return;
    const bool isBeforeG = right->next && right->next->guesses && right->next->guesses->name[0] == 'g';
    for (const auto& [x, y, whole] : Lang_GetSplitPairs()) {
        if (uint8_t(first.back()) != x || uint8_t(second.front()) != y) continue;
        // Leaves the ending "ing" alone, where i and n are real letters.
        if (x == 'i' && y == 'n' && isBeforeG) continue;
        const std::string name(1, char(whole));
        // Two single characters need a joined chunk, since one of them would be left empty.
        // Otherwise both chunks keep some text: if r and n make m, "r" and "na" become "m" and
        // "a", while "ar" and "n" become "a" and "m".
        if (first.size() + second.size() == 2) {
            if (OwnedChunk letter = wholeLetter(word, *left, *right, name))
                found.push_back({left, &a, name, std::move(letter)});
        } else if (first.size() == 1) {
            found.push_back({left, &a, name});
            found.push_back({right, &b, second.substr(1)});
        } else {
            found.push_back({left, &a, first.substr(0, first.size() - 1)});
            found.push_back({right, &b, name + second.substr(1)});
        }
    }
}

// The letters that were found for two chunks take their place.
void putInLetters(WordChunk& word, std::vector<NewReading>& found) {
    for (SChunk** link = &word.schunks; SChunk* chunk = *link; link = &(*link)->next) {
        // Relies on the accepted readings being on top. A joined letter that wasn't chosen is
        // dropped, as its reading covers the next chunk too.
        if (!(chunk->guesses->marks & Mark::TakesNext)) {
            Lex_DropFlaggedGuesses(chunk, Mark::TakesNext);
            continue;
        }
        const auto isFound = [=](const NewReading& one) {
            // Several letters may have been found for one chunk; the name on top tells which was
            // accepted.
            return one.letter && one.chunk == chunk && isReadAs(*chunk, one.name);
        };
        replacePieces(*link, std::move(std::ranges::find_if(found, isFound)->letter));
    }
}

// The readings of a word before something is tried with them.
class KeptReadings {
public:
    explicit KeptReadings(const WordChunk& word) {
        for (SChunk& chunk : chunksOf(word))
            for (const Guess& guess : readingsOf(chunk)) kept.emplace_back(&chunk, guess);
    }
    void putBack() const {
        // All lists are freed before any is refilled. A chunk occurs once for each of its
        // readings, so doing both in one loop would free those just put back.
        for (const auto& [chunk, guess] : kept) Sc_FreeGuesses(chunk);
        for (const auto& [chunk, guess] : kept) {
            Guess* reading = Lex_AllocGuess();
            *reading = guess;
            // The copied pointer leads into the old list, which is gone.
            reading->next = nullptr;
            Lex_InsertGuessChain(chunk, reading);
        }
    }

private:
    std::vector<std::pair<SChunk*, Guess>> kept;
};

struct Hole {
    SChunk* chunk = nullptr;
    size_t place = 0; // in the word's text
};

// The only chunk without a reading.
Hole findHole(const WordChunk& word) {
    Hole hole;
    size_t place = 0;
    for (SChunk& chunk : chunksOf(word)) {
        if (chunk.guesses) {
            place += std::strlen(readingText(*chunk.guesses));
            continue;
        }
        if (hole.chunk) return {};
        // Counts the characters before the gap: 2 for a gap behind "ca".
        hole = {&chunk, place};
    }
    return hole;
}

bool wantsCapital(const std::string& text, size_t hole) {
    const auto isCapital = [&](size_t place) {
        return place < text.size() && Lang_CharHasFlags(uint8_t(text[place]), Char::Capital);
    };
    // The first test looks at the character that follows the gap. For a gap at the end of "NATO"
    // there is none, and the first two capitals decide.
    return isCapital(hole) || (isCapital(0) && isCapital(1));
}

bool fits(const WordChunk* word, SChunk& hole, const std::string& name) {
    Guess trial{};
    Lex_SetGuessName(&trial, name.c_str());
    // The trial lives on the stack, so the chunk must let go of it before returning. Its own list
    // must be empty beforehand, or it would be lost.
    hole.guesses = &trial;
    const bool isWord = Lex_FindWordInLexicons(word) != 0;
    hole.guesses = nullptr;
    return isWord;
}

} // namespace

bool Wd_TrySplitPairs(WordChunk* word) {
    const int count = Wc_CountSChunks(word);
    if (count < 2) return false;
    const Guess* last = word->schunks->next->guesses;
    // In a word of two chunks, a closing character in second place leaves no pair to join.
    if (count == 2 && last && Lang_CharHasFlags(last->name[0], Char::ClosesWord)) return false;

    std::vector<NewReading> found;
    for (SChunk* left = word->schunks; SChunk* right = left->next; left = right)
        for (const Guess* a = left->guesses; a; a = a->next)
            for (const Guess* b = right->guesses; b; b = b->next) addJoined(*word, left, *a, *b, found);
    if (found.empty()) return false;

    struct Source {
        CodePair pair;
        int score;
    };
    const KeptReadings before(*word);
    std::vector<Source> sources; // adding a reading may change the others
    // Copied before the first insertion, since from may not outlast it.
    for (const NewReading& reading : found) sources.push_back({reading.from->codePair, reading.from->score});
    for (size_t i = 0; i < found.size(); ++i)
        Lex_InsertGuess(found[i].chunk, found[i].name.c_str(), &sources[i].pair, std::max(sources[i].score - 1, 0),
                        Evidence::Substituted, found[i].letter ? Mark::TakesNext : 0);
    if (isAccepted(word)) {
        putInLetters(*word, found);
        return true;
    }
    before.putBack(); // half of a character says nothing by itself
    return false;
}

bool Wd_TryVToY(WordChunk* word) {
    constexpr int clear = 700; // such a v is none of a worn y, but of a name or a word of another language
    bool accepted = false;
    for (SChunk* chunk = word->schunks; chunk; chunk = chunk->next) {
        const Guess* v = Lex_FindGuessByName(chunk, "v");
        if (!v || v->score >= clear || Lex_FindGuessByName(chunk, "y")) continue;
        const CodePair pair = v->codePair;
        // A v of 650 adds a y of 585. It stays even if the lexicon refuses the word.
        Lex_InsertGuess(chunk, "y", &pair, v->score * 9 / 10, v->evidence);
        // isAccepted stands first so that it runs for each new y, also after an earlier success.
        accepted = isAccepted(word) || accepted;
    }
    return accepted;
}

bool Wd_TryLookalikeStrings(WordChunk* word) {
    bool accepted = false;
    for (SChunk& chunk : chunksOf(*word)) {
        for (size_t i = 0; chunk.guesses && chunk.guesses->name[i]; ++i) {
            uint8_t& code = chunk.guesses->name[i];
            const uint8_t before = code;
            std::string text;
            int pieces = 0;
            VariantCursor cursor;
            // Only the first variant is tried, and only if it is one character, so that the name
            // keeps its length and i its meaning.
            if (!Lang_CharIsConfusable(code) ||
                !Lang_NextCharVariant(code, Variant::SamePicture, text, pieces, cursor) || text.size() != 1)
                continue;
            Guess* changed = chunk.guesses;
            code = uint8_t(text[0]);
            accepted = isAccepted(word);
            // Without this, a refused exchange would distort the attempts at the following
            // characters.
            if (!accepted) changed->name[i] = before;
        }
    }
    return accepted;
}

bool Wd_TryReclassify(WordChunk* word) {
    constexpr size_t shortest = 4, longest = 64;
    constexpr int leastMatch = 160;
    if (word->passFlags & Pass::InLexicon) return false;
    const Hole hole = findHole(*word);
    const std::string text = textOf(*word);
    // The gap counts as one character: three that were read are enough, 64 are too many.
    if (!hole.chunk || text.size() + 1 < shortest || text.size() >= longest) return false;
    const bool isCapital = wantsCapital(text, hole.place);
    for (const uint8_t candidate : Lang_GetSubstitutes()) {
        // A candidate without another case is tried as it is.
        const int other = Lang_OtherCaseChar(candidate);
        const std::string name(1, char(isCapital && other ? other : candidate));
        if (!fits(word, *hole.chunk, name)) continue;
        // The first candidate that makes a word and matches the ink wins, so the order of the
        // substitutes matters.
        if (Cls_RematchSChunk(hole.chunk, word, Visit::Last, name.c_str()) >= leastMatch) {
            Lex_InsertGuess(hole.chunk, name.c_str(), nullptr, 0, Evidence::Filled);
            return true;
        }
        // Empties the chunk again, because fits overwrites its list for the next candidate.
        Lex_DropFlaggedGuesses(hole.chunk, Mark::Rematched);
    }
    return false;
}

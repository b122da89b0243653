/*
 * Repairs Greek accents that were read as quotation marks of their own, and takes accents off
 * capitals inside a word. Wd_GreekAccents walks the chunk links, so that it can unlink a chunk in
 * place, and joins at most one mark per call with the vowel behind it, even when that vowel opens
 * the next word. Wd_GreekCapitals changes only codes, and only on the Greek code page.
 */
#include "classify/languages/CharLookups.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/LexiconConstants.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/WordChunk.h"

#include <string_view>
#include <utility>

namespace {

// The two strings run in parallel: \xBC at index 4 becomes \xCF at index 4. A new capital must go
// into both at the same place.
constexpr std::string_view accentedCapitals = "\xA2\xB8\xB9\xBA\xBC\xBE\xBF", // ΆΈΉΊΌΎΏ
    plainCapitals = "\xC1\xC5\xC7\xC9\xCF\xD5\xD9";

// The test for a zero code comes first, so that an empty reading can't match a quote constant that
// is zero.
bool isMark(const Guess& reading) {
    const LexiconConstants& constants = Lang_LexiconConstants();
    const uint8_t code = reading.name[0];
    return code == '\'' || (code && (code == constants.singleClose() || code == constants.singleOpen()));
}

// The vowel with its accent; 0: there is none.
uint8_t accented(const SChunk* chunk) {
    constexpr int greekAccent = 13;
    if (!chunk || !chunk->guesses || isMark(*chunk->guesses)) return 0;
    const int vowel = chunk->guesses->name[0];
    const ConfusionEntry* group = Lang_CharHasFlags(vowel, Char::GreekVowel) ? Lang_FindConfusionEntry(vowel) : nullptr;
    return group ? group->members[greekAccent - 1] : 0;
}

// Takes the link itself: it leads to the following chunk before the old one is destroyed.
void remove(SChunk*& link) {
    SChunk* chunk = std::exchange(link, link->next);
    chunk->next = nullptr;
    Sc_Destroy(chunk);
}

} // namespace

bool Wd_GreekAccents(WordChunk& word) {
    bool isBehindLetter = false;
    for (SChunk** link = &word.schunks; *link; link = &(*link)->next) {
        SChunk* mark = *link;
        if (!mark->guesses) continue;
        if (!isMark(*mark->guesses)) {
            // A mark behind a letter is left alone as an apostrophe or closing quote. Behind a
            // digit, or at the start, it may be an accent.
            isBehindLetter = Lang_CharHasFlags(mark->guesses->name[0], Char::Letter);
            continue;
        }
        if (isBehindLetter) continue;
        // Of two marks in a row, only the one next to the vowel can be its accent.
        if (mark->next && mark->next->guesses && isMark(*mark->next->guesses)) continue;
        SChunk* vowel = mark->next ? mark->next : word.next ? word.next->schunks : nullptr;
        const uint8_t letter = accented(vowel);
        // The first mark that gets this far decides: without a fitting vowel, later marks aren't
        // tried.
        if (!letter) return false;
        // Inside one word the mark's chunk becomes the letter. It needs the vowel's score and box
        // before that chunk is destroyed.
        if (vowel == mark->next) {
            Lex_SetGuessCode(mark->guesses, letter);
            mark->guesses->score = vowel->guesses->score;
            Box_Union(mark->box, vowel->box);
            remove(mark->next);
        } else {
            Lex_SetGuessCode(vowel->guesses, letter);
            // If the mark was the word's only chunk, the word has no chunks from here on.
            remove(*link);
        }
        return true;
    }
    return false;
}

// The accent of a first letter stays, also behind a quotation mark, and so does a diaeresis: "ΕΥΡΩΠΑΪΚΗ".
void Wd_GreekCapitals(WordChunk& word) {
    if (Lang_CodePage() != WindowsPage::Greek) return;
    for (const SChunk& before : chunksOf(word)) {
        const size_t place = accentedCapitals.find(char(firstCharacter(before.next)));
        // The chunk before must begin with a letter, so a capital behind a quotation mark keeps
        // its accent.
        if (place != accentedCapitals.npos && beginsWith(&before, Char::Letter))
            Lex_SetGuessCode(before.next->guesses, uint8_t(plainCapitals[place]));
    }
}

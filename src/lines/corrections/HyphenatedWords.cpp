/*
 * Treats the last word of one line and the first of the next as a single word when the lexicon
 * knows them together. The chunk lists of both are linked only while a local copy of the first
 * word is checked, and are parted again at the end, so each word keeps its own chunks. On success
 * both halves carry the same lexicon result and the hyphen stays a soft one; otherwise the printed
 * sign is put back.
 */
#include "classify/languages/WordVerification.h"
#include "lines/corrections/CorrectionSteps.h"
#include "lines/flow/WordPassTable.h"
#include "text/ChunkReadings.h"
#include "text/Signs.h"

#include <utility>

namespace {

struct Parts {
    WordChunk *first = nullptr, *second = nullptr;
};

// The word and its other half across the line's end.
Parts partsOf(WordChunk& word) {
    const TextLine *line = word.line, *above = line->prev, *below = line->next;
    // A word alone in its line has no neighbour on either side. This test comes first, so it is
    // paired with the line above, not with the one below.
    if (!word.prev) return {above ? above->lastWord : nullptr, &word};
    if (!word.next) return {&word, below ? below->firstWord : nullptr};
    return {};
}

bool isReadable(const WordChunk* part) {
    if (!part || !part->schunks || !part->schunks->guesses || !lastChunk(*part)->guesses) return false;
    return part->schunks->next || !isOneCharacter(*part->schunks->guesses);
}

// The last character of the chunk's first reading that ends in a hyphen, or null. Other readings with one go.
uint8_t* onlyHyphen(SChunk& chunk) {
    uint8_t* hyphen = nullptr;
    for (Guess* cursor = nullptr; Sc_NextGuess(&chunk, cursor);) {
        const uint8_t last = lastCharacter(cursor);
        if (!Lang_CharHasFlags(last, Char::Hyphen) && (hyphen || last != Sign::SoftHyphen)) continue;
        if (hyphen)
            Sc_DeleteGuess(&chunk, cursor);
        else
            hyphen = &cursor->name[nameOf(*cursor).size() - 1];
    }
    // Points into the reading's own name, so that the caller changes the reading by writing
    // through it.
    return hyphen;
}

// The hyphen's chunk must be in the first word's list, or the walk runs past its end.
bool Wd_HyphenBetweenLetters(const WordChunk& first, const SChunk& hyphen, const WordChunk& second) {
    const SChunk* before = first.schunks;
    if (before == &hyphen) return false;
    // Of a single letter only one that is read together with the hyphen is half a word.
    const bool isShort = before->next == &hyphen;
    while (before->next != &hyphen) before = before->next;
    return beginsWith(before, Char::Letter) && beginsWith(isShort ? &hyphen : second.schunks, Char::Letter);
}

void shareFont(WordChunk& first, WordChunk& second) {
    if (bool(first.fontNumber) == bool(second.fontNumber)) return;
    // One of the two is zero here, so the sum is the other one: 0 and 7 give 7.
    first.fontNumber = second.fontNumber = first.fontNumber + second.fontNumber;
    first.passFlags |= Pass::FontDone;
    second.passFlags |= Pass::FontDone;
}

} // namespace

void Wd_JoinHyphenatedWord(WordChunk& word, Visit visit) {
    const auto [first, second] = partsOf(word);
    if (!isReadable(first) || !isReadable(second)) return;
    SChunk* last = lastChunk(*first);
    uint8_t* hyphen = onlyHyphen(*last);
    if (!hyphen) return;
    const uint8_t printed = std::exchange(*hyphen, Sign::SoftHyphen);
    last->next = second->schunks;
    WordChunk whole = *first;
    whole.next = second->next;
    if (Lex_CheckWordCopy(&whole, visit) & Pass::InLexicon && Wd_HyphenBetweenLetters(*first, *last, *second)) {
        WordChunk* checked = &whole;
        Lex_PassWordCheck(checked, visit);
        for (WordChunk* part : {first, second}) {
            part->passFlags |= Pass::Chunked | Pass::InLexicon;
            part->lexiconCategories = whole.lexiconCategories;
            part->lexiconFlags = whole.lexiconFlags;
            part->lexiconSignature = whole.lexiconSignature;
            part->kind = wordIsKept;
        }
        shareFont(*first, *second);
    } else {
        *hyphen = printed;
    }
    // Needed on both paths: otherwise the first word's chunks would run on into those of the
    // second.
    last->next = nullptr;
}

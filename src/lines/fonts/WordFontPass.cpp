// Gives every word the number of its font, and the font what the word shows of it.

#include "engine/Parameters.h"
#include "imaging/rects/BoxSize.h"
#include "lines/flow/LaterPasses.h"
#include "lines/fonts/FontSteps.h"
#include "lines/fonts/FontStore.h"
#include "lines/fonts/GlyphRuns.h"
#include "lines/fonts/WordMeasures.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <cstring>

namespace {

// 0 stands for no font: no neighbour, one on another line, or one not yet given a font.
int fontBeside(const WordChunk* neighbour, const WordChunk& word) {
    return neighbour && neighbour->line == word.line ? neighbour->fontNumber : 0;
}

// Looks ahead from the second word on, then back from the word before, and stays on the line.
// Where the two neighbours differ, a font further ahead thus wins over the one before.
int nearestFont(const WordChunk& word) {
    const WordChunk* other = word.next ? word.next->next : nullptr;
    for (; other && other->line == word.line; other = other->next)
        if (other->fontNumber) return other->fontNumber;
    for (other = word.prev; other && other->line == word.line; other = other->prev)
        if (other->fontNumber) return other->fontNumber;
    return 0;
}

// The font both neighbours share, or that of the only one that has any. If they differ or neither
// has one, the answer is 0 except in repair, which takes what the line offers.
int Font_NeighbourFont(const WordChunk& word, bool isRepair) {
    const int before = fontBeside(word.prev, word), after = fontBeside(word.next, word);
    if (before && (!after || before == after)) return before;
    if (after && !before) return after;
    return isRepair ? nearestFont(word) : 0;
}

int Font_PreviousLineFont(const WordChunk& word) {
    if (!word.line || !word.line->prev) return 0;
    for (const WordChunk& other : wordsOf(*word.line->prev))
        if (other.fontNumber) return other.fontNumber;
    return 0;
}

// `beside` comes only from the word's own line; `expected` may also come from the line before, and
// is a weaker hint.
struct Neighbourhood {
    int beside = 0, expected = 0;
};

// Drop capitals have nothing to do with the text beside them.
Neighbourhood neighbourhoodOf(const WordChunk& word, bool isRepair) {
    if (readingsOf(word) == Readings::Any) return {};
    const int beside = Font_NeighbourFont(word, isRepair);
    // Font 1 beside the word gives no hint at all, and the line before is not asked either.
    if (beside == 1) return {};
    if (beside) return {beside, beside};
    const int before = Font_PreviousLineFont(word);
    return {0, before >= firstTextFont ? before : 0};
}

struct Census : WordCensus {
    int chunks = 0, read = 0;
};

// A raised or lowered chunk counts as read but gives no letters. Letters are counted by character,
// so a chunk read as two letters adds two.
void count(const WordChunk& word, Readings which, Census& census) {
    for (const SChunk& chunk : chunksOf(word)) {
        const Guess* reading = scoredReading(chunk, which);
        if (!reading) continue;
        ++census.read;
        if (!isOnTheLine(*reading)) continue;
        ++census.cleanChunks;
        census.letters +=
            int(std::count_if(readingText(*reading), readingText(*reading) + std::strlen(readingText(*reading)),
                              [](char code) { return isMeasurable(uint8_t(code)); }));
    }
}

Census censusOf(const WordChunk& word, bool isRepair) {
    Census census;
    for (const SChunk& chunk : chunksOf(word)) {
        ++census.chunks;
        census.tallestChunk = std::max(census.tallestChunk, Box_Height(chunk.box));
    }
    count(word, readingsOf(word), census);
    // The second count takes readings of any score. It cannot count letters twice, since the first
    // found no chunk on the line.
    if (isRepair && !census.cleanChunks) count(word, Readings::Any, census);
    return census;
}

// -1, 0 or 1; a bare majority is no verdict on a font.
int8_t clearVerdict(const FontVotes& votes) {
    // More than one and a half times the others, plus one: against 0 votes it takes 2, against 4
    // it takes 8. Both directions can't hold at once, so the difference stays within -1 to 1.
    const auto outweighs = [](int some, int others) { return some > others + others / 2 + 1; };
    return int8_t(outweighs(votes.yes, votes.no) - outweighs(votes.no, votes.yes));
}

// Letters of upright print may look like slanted ones; a slash leans.
bool leans(const SChunk& chunk) {
    constexpr int leastLean = 150; // in 1/1024 pixels for each row
    // 150 is about 3 pixels over 20 rows. A chunk without a measurable drift counts as upright.
    return Font_RunDrift(Font_RunProfile(chunk, 0)).value_or(0) <= -leastLean;
}

// In upright print a slanted stroke is a slash.
void readSlash(SChunk& chunk) {
    // The caller makes sure that there is a first guess. The search starts behind it, so the slash
    // found is never the head of the list.
    Guess* first = chunk.guesses;
    if (first->codePair.slant != 1 || !Lex_IsSingleChar(first) || !Lang_CharHasAttr(first->name[0], Look::SingleStroke))
        return;
    Guess* slash = first->next;
    while (slash && slash->name[0] != '/') slash = slash->next;
    if (!slash || !leans(chunk)) return;
    Lex_SetGuessScore(slash, std::min(first->score + 2, 1000));
    // Detach before linking: setting slash->next first would lose the guesses that follow it.
    Sc_DetachGuess(&chunk, slash);
    slash->next = first;
    chunk.guesses = slash;
}

void Font_ApplyStyleToWord(int number, WordChunk& word) {
    const FontRecord& font = *fontAt(number);
    const CodePair verdicts{clearVerdict(font.serif), clearVerdict(font.italic)};
    for (SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses) continue;
        // This must come before the slant is overwritten, as readSlash looks for a guess still
        // marked as slanted. The pair is fetched afterwards because the first guess may have
        // changed.
        if (verdicts.slant < 0) readSlash(chunk);
        CodePair& pair = chunk.guesses->codePair;
        // A verdict of 0 leaves what the guess itself says.
        if (verdicts.serif) pair.serif = verdicts.serif;
        if (verdicts.slant) pair.slant = verdicts.slant;
    }
}

// The flag keeps later visits, other than the last, from choosing again.
void give(WordChunk& word, int font) {
    word.fontNumber = font;
    word.passFlags |= Pass::FontDone;
}

// The first one is often that of a headline.
int mostUsedFont() {
    // Text fonts are numbered without gaps, so the first missing record ends the search. Of
    // equally used fonts the earliest wins.
    int most = firstTextFont;
    for (int font = firstTextFont; fontAt(font); ++font)
        if (fontAt(font)->weight.count > fontAt(most)->weight.count) most = font;
    return most;
}

void giveWithoutMeasuring(WordChunk& word, int expected, bool isRepair) {
    if (expected) return give(word, expected);
    if (!isRepair) return;
    // Font_ApplyStyleToWord needs a record to read, so the first text font is made when there is
    // none.
    if (!fontAt(firstTextFont)) Font_NewRecord(firstTextFont);
    const int font = mostUsedFont();
    give(word, font);
    Font_ApplyStyleToWord(font, word);
}

// A letter or two are too few to stand out from the words on both sides of them, unless they lean.
int fontAround(const WordChunk& word, const FontRecord& measured, const Census& census) {
    const int font = fontBeside(word.prev, word);
    if (census.letters > 2 || !fontAt(font) || font != fontBeside(word.next, word)) return 0;
    const bool fits = Font_CompareSlant(measured, *fontAt(font)) >= 0 &&
                      Font_CompareRecords(measured, *fontAt(font), Tolerance::Wide) >= 0;
    return fits ? font : 0;
}

bool Font_WordFontMismatch(const WordChunk& word) {
    const FontRecord* font = fontAt(word.fontNumber);
    if (!word.fontNumber || !font) return true;
    FontRecord measured{};
    Font_MeasureWord(word, readingsOf(word), true, measured);
    // 0 counts as a mismatch here, while fontAround and followNeighbours accept it as a fit.
    return Font_CompareRecords(measured, *font, Tolerance::Wide) <= 0;
}

// Words that were read early had few fonts to choose from, as those below a headline. One that has neither font of the
// words beside it takes theirs when its print is as near to that; little print tells little.
void followNeighbours(WordChunk& word) {
    constexpr int pixel = 1024;
    const int before = fontBeside(word.prev, word), after = fontBeside(word.next, word);
    if (!fontAt(word.fontNumber) || word.fontNumber == before || word.fontNumber == after) return;
    const Census census = censusOf(word, true);
    if (!census.letters) return;
    FontRecord measured{};
    Font_MeasureWord(word, readingsOf(word), true, measured);
    Font_MeasureGlyphs(word, census, measured);
    const auto distance = [&](int font) { return std::abs(strokeWidth(*fontAt(font)) - strokeWidth(measured)); };
    for (const int font : {before, after}) {
        if (font < firstTextFont || !fontAt(font) || Font_CompareSlant(measured, *fontAt(font)) < 0 ||
            Font_CompareRecords(measured, *fontAt(font), Tolerance::Usual) < 0)
            continue;
        // The allowance shrinks with the letters: a full pixel for one letter, a quarter for four.
        // After a change to the font before, the font after is compared with that new one.
        if (distance(font) <= distance(word.fontNumber) + pixel / census.letters) word.fontNumber = font;
    }
}

} // namespace

void Font_WordFontPass(WordChunk*& pointer, Visit visit) {
    WordChunk& word = *pointer;
    const bool isRepair = visit == Visit::Last;
    // Weakly found words wait for the last visit, unless the print is poor throughout.
    const bool isDoubtful = word.passFlags & Pass::FoundWeakly && !readsPoorPrint();
    if (!isRepair && (word.passFlags & Pass::FontDone || isDoubtful)) return;

    const Neighbourhood neighbours = neighbourhoodOf(word, isRepair);
    if (neighbours.expected && word.wordFlags & Word::Leader) return give(word, neighbours.expected);
    const Census census = censusOf(word, isRepair);
    // More than half of the chunks must be read: 3 of 6 are too few, 4 are enough.
    if (!isRepair && 2 * census.read <= census.chunks) return;
    if (!census.letters) return giveWithoutMeasuring(word, neighbours.expected, isRepair);

    FontRecord measured{};
    Font_MeasureWord(word, readingsOf(word), isRepair, measured);
    Font_MeasureGlyphs(word, census, measured);
    int font = isRepair ? fontAround(word, measured, census) : 0;
    if (!font) font = Font_ChooseFont({word, measured, census, neighbours.beside, neighbours.expected, isRepair});
    // Without a font the word isn't marked as done, so a later visit can try again.
    if (!font) return;
    // The evidence goes in first, so that the verdicts applied to the word below already include
    // it.
    Font_AddWordEvidence(word, font, measured);
    give(word, font);
    Font_ApplyStyleToWord(font, word);
}

// The last visit ignores the done flag, so a mismatched word is chosen for anew. The neighbours
// are compared afterwards, with whichever font the word then has.
void Font_RecheckWord(WordChunk* word) {
    if (Font_WordFontMismatch(*word)) Font_WordFontPass(word, Visit::Last);
    followNeighbours(*word);
}

/*
 * Finds where the reference lines of a word lie, from its own chunks and from the estimate of its
 * text line, and keeps the pools that estimates and entries are taken from. Est_BuildLineEstimate
 * projects the line's estimate to the word's first letter, builds a second one from the chunks
 * with the line's slope, and then mixes the two or chooses between them. One goes to the caller,
 * the other back to its pool.
 */
#include "classify/referencelines/ReferenceLines.h"

#include "classify/referencelines/ChunkLines.h"
#include "classify/referencelines/EstimateEntries.h"
#include "classify/referencelines/LineSlope.h"
#include "engine/Memory.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

struct {
    RecordPool<Estimate> estimates;
    RecordPool<EstEntry> entries;
} module;

// The sums are copied along with the divisor, so that a later sample continues the line's totals
// and does not start from nothing.
void takeSlope(Estimate& estimate, const Estimate& from) {
    estimate.tally = from.tally;
    estimate.sumDx = from.sumDx;
    estimate.sumDv = from.sumDv;
    estimate.divisor = from.divisor;
    estimate.level = from.level;
    estimate.samples = from.samples;
}

// What the estimate says at x, with one piece for each line.
Estimate* Est_ProjectAt(const Estimate& source, int x) {
    Estimate* projected = Est_New();
    projected->box = source.box;
    takeSlope(*projected, source);
    for (int line = 0; line < RefLine::Count; ++line) {
        const EstEntry* found = Est_FindEntry(source.lines[line], x);
        if (!found) continue;
        int confidence = found->conf;
        const int farAway = slopeLimits().sampleSpan / 2;
        // While the slope is no more than guessed, its level caps the confidence once x is over 90
        // pixels (at 300 dpi) from the entry's left end. Otherwise the entry keeps its confidence
        // up to 600 pixels beyond either end and is weak farther out.
        if (source.level < SlopeLevel::Known && std::abs(found->x0 - x) > slopeLimits().near)
            confidence = std::min(confidence, source.level);
        else if (found->x0 - x > farAway || x - found->x1 > farAway)
            confidence = std::min(confidence, EntryTrust::Weak);
        const int value = valueAt(source, line, *found, x);
        // The field before the value is refilled as value times count, so that the two still fit
        // after the move: a count of 3 at row 200 gives 600.
        projected->lines[line] = Est_NewEntry();
        *projected->lines[line] = {nullptr,    value * found->count, value, x, std::max(found->x1, x),
                                   confidence, found->count};
    }
    Est_PruneLines(*projected);
    return projected;
}

// A line that only one of the two has is no contradiction, so estimates without a common line
// agree.
bool agree(const Estimate& ofLine, const Estimate& ofWord) {
    for (int line = 0; line < RefLine::Count; ++line) {
        const EstEntry *a = ofLine.lines[line], *b = ofWord.lines[line];
        if (a && b && !Est_CanMerge(ofWord, line, *a, *b)) return false;
    }
    return true;
}

// The chunk's own estimate is made just for this comparison and given back here. A chunk that
// yields none does not agree.
bool saysTheSame(const SChunk& chunk, const Estimate& ofWord) {
    Estimate* own = Est_FromChunk(chunk);
    const bool agrees = own && agree(*own, ofWord);
    if (own) Est_Destroy(own);
    return agrees;
}

// Signs before the letters may stand higher or lower, as the colon of another face does.
SChunk* firstOfLetters(const WordChunk& word) {
    for (SChunk& chunk : chunksOf(word))
        if (beginsWith(&chunk, Char::Letter | Char::Digit)) return &chunk;
    return word.schunks;
}

// From the chunks alone, but with the slope of the line where that is known. Null: no chunk says anything.
Estimate* estimateOfChunks(WordChunk& word, SChunk* first, const Estimate* ofLine) {
    Estimate* estimate = nullptr;
    for (SChunk& chunk : LinkedRange(first)) {
        if (estimate) {
            Est_Merge(&word, &chunk, estimate);
            continue;
        }
        estimate = Est_FromChunk(chunk);
        if (!estimate) continue;
        Est_PruneLines(*estimate);
        // The slope goes in as soon as the estimate exists, before the next chunk is merged into
        // it.
        if (ofLine) takeSlope(*estimate, *ofLine);
    }
    // The chunks skipped before the first letter are tried last, against what the letters have
    // shown, and each is merged only if it fits. Without such signs, first is the head of the list
    // and nothing happens.
    for (SChunk* sign = word.schunks; estimate && sign != first; sign = sign->next)
        if (saysTheSame(*sign, *estimate)) Est_Merge(&word, sign, estimate);
    // A word found in the lexicon lifts its lines to at least Good. Lines that are surer already
    // stay as they are.
    if (!estimate || !(word.passFlags & Pass::InLexicon)) return estimate;
    for (EstEntry* line : estimate->lines)
        if (line) line->conf = std::max(line->conf, EntryTrust::Good);
    return estimate;
}

int countOf(const Estimate& estimate) {
    int count = 0;
    for (const EstEntry* line : estimate.lines) count += line ? line->count : 0;
    return count;
}

// Whether the line has but the raised mark of a note before a longer word
bool isOfMark(const Estimate& ofLine, const Estimate& ofWord, int topOfWord) {
    // The line's base must lie above the word's by more than a third of the word's height over its
    // base. With the word's base at row 100 and its top at 60, a line base at 86 passes, as 3 * 14
    // > 40, but one at 87 does not, as 3 * 13 = 39.
    const EstEntry *raised = ofLine.lines[RefLine::Base], *own = ofWord.lines[RefLine::Base];
    return raised && own && 3 * (own->value - raised->value) > own->value - topOfWord &&
           countOf(ofWord) > 2 * countOf(ofLine);
}

}

int Est_RegisterPools() {
    constexpr int pageRecord = Lifetime::Page | Lifetime::Recognition;
    module.estimates.create("estimate", pageRecord, 50);
    module.entries.create("estentry", pageRecord, 50);
    return 0;
}

Estimate* Est_New() { return module.estimates.take(); }
EstEntry* Est_NewEntry() { return module.entries.take(); }
void Est_FreeEntry(EstEntry* entry) { module.entries.give(entry); }

void Est_Destroy(Estimate* estimate) {
    for (EstEntry*& line : estimate->lines) freeLine(line);
    module.estimates.give(estimate);
}

// If a reading's characters usually have 2 pieces together and the chunk has 5, then 3 are in
// excess and the whole length of the reading counts as broken.
void Est_TallyGuessPieces(SChunk* chunk, Guess* guess, PieceTally* tally) {
    if (!tally) return;
    const char* text = readingText(*guess);
    const int length = int(std::strlen(text));
    int usualPieces = 0;
    for (int i = 0; i < length; ++i) usualPieces += Lang_CharPieceCount(uint8_t(text[i]));
    tally->characters += length;
    tally->scoreSum += guess->score;
    if (chunk->pieces > usualPieces) {
        tally->broken += length;
        tally->excessPieces += chunk->pieces - usualPieces;
    }
    // A reading of several characters counts as joined by its length. A shorter one whose right
    // side was cut through ink counts 2, like a joined pair.
    if (length > 1)
        tally->joined += length;
    else if (chunk->flags & Chunk::RightCutInInk)
        tally->joined += 2;
}

// The line's sums stay untouched, so the next sample that Est_SampleSlope accepts replaces this
// divisor with one from those sums. The levels are not compared here; the caller has to know that
// the estimate is the surer one.
void Ln_SeedEstimate(TextLine& line, const Estimate& estimate) {
    if (!line.estimate) line.estimate = Est_New();
    line.estimate->level = SlopeLevel::Guessed;
    line.estimate->divisor = estimate.divisor;
}

bool Est_BuildLineEstimate(Estimate** out, WordChunk* word) {
    SChunk* first = firstOfLetters(*word);
    const int left = first ? first->box.left : word->box.left;
    Estimate* ofLine = word->line && word->line->estimate ? Est_ProjectAt(*word->line->estimate, left) : nullptr;
    Estimate* ofWord = estimateOfChunks(*word, first, ofLine);
    if (!ofWord) {
        *out = ofLine ? ofLine : Est_FromBox(word->box);
        return true;
    }
    *out = ofWord;
    if (!ofLine) return true;
    if (agree(*ofLine, *ofWord)) {
        // The surer entry of each line moves by a swap, so that each entry keeps exactly one owner
        // and the weaker one goes away with ofLine below. Entries of equal confidence stay with
        // the word.
        for (int line = 0; line < RefLine::Count; ++line) {
            EstEntry *&known = ofLine->lines[line], *&own = ofWord->lines[line];
            if (known && known->conf && (!own || own->conf < known->conf)) std::swap(known, own);
        }
    } else if (ofLine->lines[RefLine::Base] && ofLine->lines[RefLine::Base]->conf >= EntryTrust::Good &&
               !isOfMark(*ofLine, *ofWord, word->box.top)) {
        // On a contradiction the line wins only with a base that is at least Good and does not
        // come from a raised mark. After the swap ofLine points to the word's estimate, and that
        // is the one given back.
        std::swap(*out, ofLine);
    }
    Est_Destroy(ofLine);
    return true;
}

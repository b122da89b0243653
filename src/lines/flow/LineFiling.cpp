#include "lines/flow/Lines.h"

#include "classify/referencelines/ReferenceLines.h"
#include "imaging/rects/BoxSize.h"
#include "lines/cutting/WordCutting.h"
#include "lines/finder/WordPlacement.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/RegionLines.h"
#include "text/Ranges.h"
#include "text/SegmentChunk.h"
#include "text/Words.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

bool isKnown(const Estimate& estimate, int line) {
    for (const EstEntry* entry = estimate.lines[line]; entry; entry = entry->next) {
        if (entry->conf >= EntryTrust::Good) return true;
    }
    return false;
}

bool isSolid(const Estimate& estimate) {
    return isKnown(estimate, RefLine::Base) &&
           (isKnown(estimate, RefLine::SmallTop) || isKnown(estimate, RefLine::CapitalTop));
}

int topOfSmallLetters(const WordChunk& word, const Estimate& estimate, int base) {
    if (estimate.lines[RefLine::SmallTop]) return estimate.lines[RefLine::SmallTop]->value;
    if (!estimate.lines[RefLine::CapitalTop]) return word.box.top;
    const int cap = estimate.lines[RefLine::CapitalTop]->value;
    return cap + (base - cap) / 4;
}

// How tall a word with letters like this one's may be. A taller one is a piece of several lines, or larger print.
int tallestBeside(const WordChunk& word, const Estimate& estimate) {
    const int base = estimate.lines[RefLine::Base] ? estimate.lines[RefLine::Base]->value : word.box.bottom;
    const int bodyHeight = base - topOfSmallLetters(word, estimate, base) + 1;
    return bodyHeight > 1 ? bodyHeight / 2 + 2 * bodyHeight : 0;
}

// A word is also tall where one of its letters touches a frame.
bool hasLargeLetters(const WordChunk& word, int tallest) {
    const auto isLarge = [tallest](const SChunk& chunk) { return 5 * Box_Height(chunk.box) > 4 * tallest; };
    return 2 * std::ranges::count_if(chunksOf(word), isLarge) > Wc_CountSChunks(&word);
}

// Gives words in larger print a line of their own, which leaves with this one. False: one may still be to be read.
bool partFromLargePrint(TextLine& line, int tallest, ReferenceNeed need) {
    std::vector<WordChunk*> large;
    for (WordChunk& word : wordsOf(line)) {
        if (Box_Height(word.box) <= tallest) continue;
        const bool isRead = !(word.passFlags & Pass::Fresh);
        if (!isRead && need == ReferenceNeed::Sure) return false;
        if (isRead && hasLargeLetters(word, tallest)) large.push_back(&word);
    }
    if (large.empty()) return true;
    TextLine* part = Ln_New();
    if (!line.partOf) line.partOf = ++currentRun().feed.linesInParts;
    part->partOf = line.partOf;
    for (WordChunk* word : large) Ln_PlaceWordInLine(*word, *part);
    for (TextLine* each : {&line, part}) {
        Ln_AdoptWords(each);
        Ln_ComputeMetrics(each->firstWord, each->lastWord, each->metrics);
    }
    return true;
}

// A word that lost its raw line.
void makeLineFor(WordChunk* word) {
    TextLine* line = Ln_New();
    line->firstWord = line->lastWord = word;
    line->box = word->box;
    word->line = line;
    Ln_ComputeMetrics(word, word, line->metrics);
}

// The line takes over what the word knows; the rest of the word's estimate goes.
void giveEstimate(TextLine& line, Estimate* found) {
    if (!line.estimate) {
        line.estimate = found;
        return;
    }
    line.estimate->box = found->box;
    for (int i = 0; i < RefLine::Count; ++i) {
        if (!found->lines[i]) continue;
        std::swap(line.estimate->lines[i], found->lines[i]);
        EstEntry*& others = line.estimate->lines[i]->next;
        while (EstEntry* entry = others) {
            others = entry->next;
            Est_FreeEntry(entry);
        }
    }
    Est_Destroy(found);
}

} // namespace

bool Ln_EnsureLineData(WordChunk*& word, ReferenceNeed need) {
    const bool isFoundBySizes =
        word->line && (word->line->flags & (LineFlag::FoundBySizes | LineFlag::Filed)) == LineFlag::FoundBySizes;
    if (isFoundBySizes) {
        const LineFound found = Ln_PlaceAmongLines(word, need);
        if (found == LineFound::InLine) return true;
        if (found == LineFound::Undecided && need == ReferenceNeed::Sure) return false;
    }
    // A part of a line has more than one large letter: a number, or a headline.
    if (word->wordFlags & Word::TallInitial && !(word->line && word->line->partOf)) {
        word->passFlags &= ~Pass::CorrectionsDone;
        word->passFlags |= Pass::DropCapital;
    }
    Estimate* found = nullptr;
    if (!Est_BuildLineEstimate(&found, word)) found = nullptr;
    const int tallest = found ? tallestBeside(*word, *found) : 0;
    const bool isSure = found && isSolid(*found) && Box_Height(word->box) <= tallest &&
                        (!isFoundBySizes || partFromLargePrint(*word->line, tallest, need));
    if (need == ReferenceNeed::Sure && !isSure) {
        if (found) Est_Destroy(found);
        return false;
    }
    if (!word->line) makeLineFor(word);
    fileLine(*word->line);
    if (found) giveEstimate(*word->line, found);
    return true;
}

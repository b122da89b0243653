#include "lines/flow/Lines.h"

#include "classify/referencelines/ReferenceLines.h"
#include "imaging/rects/BoxSize.h"
#include "lines/cutting/WordCutting.h"
#include "lines/finder/WordPlacement.h"
#include "lines/flow/RegionLines.h"

#include <utility>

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

// Whether the word is about as tall as its letters say, and no piece of several lines.
bool fitsItsLetters(const WordChunk& word, const Estimate& estimate) {
    const int base = estimate.lines[RefLine::Base] ? estimate.lines[RefLine::Base]->value : word.box.bottom;
    const int top = topOfSmallLetters(word, estimate, base);
    const int bodyHeight = base - top + 1;
    return top < base && Box_Height(word.box) <= bodyHeight / 2 + 2 * bodyHeight;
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
    if (word->line && (word->line->flags & (LineFlag::FoundBySizes | LineFlag::Filed)) == LineFlag::FoundBySizes) {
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
    const bool isSure = found && isSolid(*found) && fitsItsLetters(*word, *found);
    if (need == ReferenceNeed::Sure && !isSure) {
        if (found) Est_Destroy(found);
        return false;
    }
    if (!word->line) makeLineFor(word);
    fileLine(*word->line);
    if (found) giveEstimate(*word->line, found);
    return true;
}

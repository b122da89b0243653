/*
 * Describes paragraphs by measures of their lines and lets those that look alike share one kept
 * description. A description of the page begins with one line, then either merges into an equal
 * one of the kept chain or enters that chain itself. The chain and the last kept id stand in one
 * static object, so what is kept stays until the whole list is reset. A count of uses decides when
 * a description goes.
 */
#include "format/paragraphs/ParagraphStyles.h"

#include "format/CharacterWidths.h"
#include "format/DescriptionChain.h"
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "pagetext/PageTextModel.h"

#include <algorithm>

namespace {

struct KeptParagraphs {
    DescriptionChain<PpdRecord> chain;
    int lastId; // of kept descriptions of all sorts
};
KeptParagraphs kept{};

// Every mode but OneRightEdge, an undecided one too, answers with the gutter.
int slotOfMode(int mode) { return mode == ParagraphMode::OneRightEdge ? Measure::RightEdge : Measure::RightGutter; }

void dropSlots(PpdRecord& paragraph) {
    for (FuzzyAverage*& slot : paragraph.slots) Fa_DropSlot(slot, paragraph.isKept);
}

// The first line may be indented, hang out, or begin where the others do. Both must do the same.
bool indentsAgree(int indentA, int indentB) {
    // In item units. An indent of 8 agrees with 1 or more, one of -8 with anything below 0, one of
    // 3 with -6 to 6. At exactly 6 or -6 whatever the other has will pass.
    if (indentA < -6) return indentB < 0;
    if (indentA >= 7) return indentB >= 1;
    return indentA < -5 || indentA > 5 || (indentB >= -6 && indentB <= 6);
}

// Both descriptions must have the slot and OtherLeft, which are read without a check.
bool indentsAgree(const PpdRecord& a, const PpdRecord& b, int slot) {
    const auto indent = [slot](const PpdRecord& paragraph) {
        return Fa_MeanInItemUnits(*paragraph.slots[size_t(slot)]) -
               Fa_MeanInItemUnits(*paragraph.slots[Measure::OtherLeft]);
    };
    return indentsAgree(indent(a), indent(b));
}

// A second line that stands nearer than the lines of the other paragraph do
bool isTooClose(const PpdRecord& lines, const PpdRecord& start) {
    const FuzzyAverage* distance = lines.slots[Measure::LineDistance];
    // Less than one unit nearer still passes: against a mean of 12, a second line at 11 fits and
    // one at 10 is too close. Without a distance or a second line nothing speaks against the
    // match.
    return distance && start.toSecondLine != unset &&
           Fa_ItemUnits(start.toSecondLine, *distance) + 1 < Fa_MeanInItemUnits(*distance);
}

bool leftAlignedMatch(const PpdRecord& a, const PpdRecord& b) {
    // A mode that is not above zero fits every other.
    if (a.mode > 0 && b.mode > 0 && a.mode != b.mode) return false;
    // A label on one side only ends it here, so the indent behind the label can later be read on
    // both sides.
    if (!a.slots[Measure::AfterLabel] != !b.slots[Measure::AfterLabel]) return false;
    if (!std::ranges::equal(a.slots, b.slots, AreItemsFontCompatible)) return false;
    if (a.slots[Measure::OtherLeft] && b.slots[Measure::OtherLeft]) {
        if (a.slots[Measure::FirstLeft] && b.slots[Measure::FirstLeft] && !indentsAgree(a, b, Measure::FirstLeft))
            return false;
        if (a.slots[Measure::AfterLabel] && !indentsAgree(a, b, Measure::AfterLabel)) return false;
    }
    // Asked both ways, as either may have the second line that is too near.
    return !isTooClose(a, b) && !isTooClose(b, a);
}

void fillUnset(int& a, int& b, int none) {
    if (a == none)
        a = b;
    else if (b == none)
        b = a;
}

} // namespace

int nextKeptId() { return ++kept.lastId; }
// With 4 as the last id, 9 makes the next one 10, while 2 changes nothing.
void useKeptId(int id) { kept.lastId = std::max(kept.lastId, id); }
PpdRecord* keptParagraphs() { return kept.chain.first; }

PpdRecord* newDescription(int type) {
    PpdRecord* paragraph = Fa_NewPpd();
    paragraph->type = type;
    // Ids of the page count down, those of kept descriptions count up.
    paragraph->id = --Out_PageModel().paragraphCounter;
    return paragraph;
}

PpdRecord* copiedDescription(const PpdRecord& paragraph) {
    PpdRecord* copy = newDescription(paragraph.type);
    // Set aside because the assignment below overwrites it with the id of the source.
    const int id = copy->id;
    *copy = paragraph;
    // The copied links would lead into the chain of the source, where the copy does not stand.
    copy->next = copy->prev = nullptr;
    copy->id = id;
    copy->isKept = false;
    for (FuzzyAverage*& slot : copy->slots) {
        if (!slot) continue;
        // Averages with keptRefs below zero are duplicated, so new samples do not reach the
        // source. The others stay shared and only count one more reference.
        if (slot->keptRefs < 0) {
            FuzzyAverage* own = Fa_NewFuzzyAverage();
            *own = *slot;
            own->pageRefs = 0;
            slot = own;
        }
        slot->pageRefs++;
    }
    return copy;
}

PpdRecord* Fa_NewParagraph(const PageLine& line, int type) {
    PpdRecord* paragraph = newDescription(type);
    paragraph->uses = 1;
    paragraph->font = line.formatFont;
    const bool isCentred = type == ParagraphType::Centred;
    // For a centred line the slot holds its middle: edges at 100 and 500 give 300. Fa_PpdMatch
    // compares nothing but this slot for centred paragraphs.
    Fa_AddDescriptionSample(isCentred ? (line.left + line.right) / 2 : line.left, *paragraph, Measure::FirstLeft);
    if (!isCentred && line.referenceGap)
        Fa_AddDescriptionSample(line.referenceGap->gapRight, *paragraph, Measure::AfterLabel);
    if (const PageLine* next = Fa_NextLine(&line)) paragraph->toSecondLine = next->baseline - line.baseline;
    return paragraph;
}

BlockEntry* Fa_GetBlockEntry(PageLine& line, int type, BlockEntry* before) {
    // Points at the link rather than the entry, so putting one in at the head of the list works as
    // it does in the middle. The search begins behind `before`, which must therefore stand above
    // the line.
    BlockEntry** place = before ? &before->next : &line.block->paragraphs;
    while (*place && (*place)->line->index < line.index) place = &(*place)->next;
    // An entry that is there keeps its own type, whatever type was asked for.
    if (*place && (*place)->line == &line) return *place;
    BlockEntry* entry = Fa_NewBlockEntry();
    PpdRef* reference = Fa_NewPpdRef();
    *entry = {*place, &line, reference};
    reference->entry = entry;
    reference->line = &line;
    reference->description = Fa_NewParagraph(line, type);
    return *place = entry;
}

void Fa_SetPpdMode(PpdRecord& paragraph, int mode) {
    const int other = mode == ParagraphMode::OneRightEdge ? ParagraphMode::Ragged : ParagraphMode::OneRightEdge;
    // Drops the right edge that belongs to the other mode, so a description never keeps a measure
    // that its mode does not use.
    Fa_DropSlot(paragraph.slots[size_t(slotOfMode(other))], paragraph.isKept);
    paragraph.mode = mode;
}

bool Fa_PpdMatch(const PpdRecord& a, const PpdRecord& b) {
    if (a.type != b.type) return false;
    if (a.type == ParagraphType::Centred)
        return AreItemsFontCompatible(a.slots[Measure::FirstLeft], b.slots[Measure::FirstLeft]);
    // Types other than centred and left aligned match nothing, not even their own kind.
    return a.type == ParagraphType::LeftAligned && leftAlignedMatch(a, b);
}

bool Fa_PpdMatchSameFont(const PpdRecord& a, const PpdRecord& b) { return a.font == b.font && Fa_PpdMatch(a, b); }

PpdRecord* Fa_FindEqualPpd(const PpdRecord& wanted) {
    // The first match from the front wins, and merging moves a description to the front, so the
    // one used last is met first.
    PpdRecord* paragraph = keptParagraphs();
    while (paragraph && !Fa_PpdMatchSameFont(*paragraph, wanted)) paragraph = paragraph->next;
    return paragraph;
}

void Fa_ExchangeUnsetPpd(PpdRecord& a, PpdRecord& b) {
    fillUnset(a.font, b.font, noFont);
    fillUnset(a.toSecondLine, b.toSecondLine, unset);
    // Goes through Fa_SetPpdMode instead of fillUnset, because the slot of the other right edge
    // has to go as well.
    if (a.mode == ParagraphMode::Undecided && b.mode != ParagraphMode::Undecided) Fa_SetPpdMode(a, b.mode);
    if (b.mode == ParagraphMode::Undecided && a.mode != ParagraphMode::Undecided) Fa_SetPpdMode(b, a.mode);
}

// Leaves `from` with its averages and its uses; whoever calls this must still free it or have it
// freed.
void Fa_MergePpd(PpdRecord& from, PpdRecord& into) {
    if (into.mode == ParagraphMode::Undecided && from.mode != ParagraphMode::Undecided) Fa_SetPpdMode(into, from.mode);
    // The nearest second line stays: 14 and 12 give 12. An unset one never replaces a measure.
    if (into.toSecondLine == unset || (from.toSecondLine != unset && from.toSecondLine < into.toSecondLine))
        into.toSecondLine = from.toSecondLine;
    for (size_t slot = 0; slot < from.slots.size(); slot++) mergeAverages(from.slots[slot], into.slots[slot]);
    into.uses += from.uses;
    kept.chain.moveToFront(into);
}

void Fa_MergePpdAndFree(PpdRecord& from, PpdRecord& into) {
    Fa_MergePpd(from, into);
    Fa_FreePpd(from);
}

void Fa_KeepPpd(PpdRecord& paragraph) {
    for (FuzzyAverage*& slot : paragraph.slots) keepAverage(slot);
    paragraph.isKept = true;
    // Must be a new id, since the one it had came from the counter of the page.
    paragraph.id = nextKeptId();
    kept.chain.putInFront(paragraph);
}

void keepKnownPpd(PpdRecord& paragraph) {
    paragraph.isKept = true;
    // Raises the counter, so that no later description gets the same id.
    useKeptId(paragraph.id);
    kept.chain.putInFront(paragraph);
}

void Fa_UnchainPpd(PpdRecord& paragraph) {
    // Out of the chain first, or a search could still come upon a description without its
    // averages.
    kept.chain.remove(paragraph);
    Fa_FreePpd(paragraph);
}

void leaveParagraph(PpdRecord& paragraph) {
    if (--paragraph.uses > 0) return;
    if (paragraph.isKept)
        Fa_UnchainPpd(paragraph);
    else
        Fa_FreePpd(paragraph);
}

// Gives back the averages only; the record itself is not released here.
void Fa_FreePpd(PpdRecord& paragraph) { dropSlots(paragraph); }
// Also sets the counter of ids back, so the next kept one gets 1.
void Fa_FreePpdList() { kept = {}; }

void Fa_FreePpdRef(PpdRef& reference) {
    // A kept description stays for others that share it; one of the page goes with its reference.
    if (!reference.description->isKept) Fa_FreePpd(*reference.description);
}

BlockEntry* Fa_FreePpdRefList(BlockEntry& entry) {
    // The step to the next reference reads the one just freed, which works because Fa_FreePpdRef
    // touches only its description.
    for (PpdRef* reference = entry.references; reference; reference = reference->next) Fa_FreePpdRef(*reference);
    entry.references = nullptr;
    return entry.next;
}

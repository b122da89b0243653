/*
 * Lets a paragraph whose first line begins like those of a labelled list take over the list's
 * description. Fa_JoinLabelledParagraph goes through the block's paragraphs, looks for a gap that
 * ends where the other's text begins behind its label, compares the two labels and then tries
 * whether the descriptions would match. The first paragraph that passes is the one joined: its
 * description gains measures it lacks, and the reference moves over to it.
 */
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "text/ActiveChars.h"
#include "text/Signs.h"

#include <algorithm>

namespace {

Characters labelBefore(const WhiteMarkup& gap) {
    const PageLine& line = *gap.line;
    // The clamp gives an empty label for a gap before the first character, and the whole line for
    // one behind the last.
    return charsOf(line).first(size_t(std::clamp(gap.charIndex, line.firstChar, line.lastChar + 1) - line.firstChar));
}

bool isDigit(const PageChar& character) { return Lang_CharHasFlags(character.code, Char::Digit); }

// Labels are alike by their kind, not their value: 12 and 7 pass as figures, and two Roman
// numerals pass when the same sign follows both. An empty label is like no other.
bool Fa_LabelsAlike(const WhiteMarkup& gapA, const WhiteMarkup& gapB) {
    const Characters a = labelBefore(gapA), b = labelBefore(gapB);
    if (a.empty() || b.empty()) return false;
    const auto areBoth = [&](auto test) { return test(a) && test(b); };
    const bool endAlike = a.back().code == b.back().code;
    const bool areTokens = areBoth([](Characters label) { return Fa_TokenClass(label) != Token::None; });
    if (areTokens && (endAlike || (isDigit(a.back()) && isDigit(b.back())))) return true;
    if (areBoth(Fa_IsRomanNumeral)) return true;
    const auto isMarkedNumeral = [](Characters label) {
        return label.size() > 1 && Fa_IsRomanNumeral(label.first(label.size() - 1));
    };
    if (endAlike && areBoth(isMarkedNumeral)) return true;
    return areBoth([](Characters label) { return std::ranges::all_of(label, isDigit); });
}

// Labels of several words need a sign that ends them.
bool endWithSameSign(const WhiteMarkup& gapA, const WhiteMarkup& gapB) {
    const Characters a = labelBefore(gapA), b = labelBefore(gapB);
    if (a.empty() || b.empty() || a.back().code != b.back().code) return false;
    const uint8_t sign = a.back().code;
    return sign == ':' || sign == '.' || sign == '-' || sign == ')' || Sign::isDash(sign);
}

// The gap behind a label like that of the other paragraph, where the text behind its labels begins
WhiteMarkup* gapBehindLabel(const PageLine& line, const BlockEntry& labelled) {
    // The caller has made sure that labelled has a referenceGap and an average for AfterLabel;
    // both are read here without a test.
    const FuzzyAverage& afterLabel = *labelled.references->description->slots[Measure::AfterLabel];
    const WhiteMarkup& known = *labelled.line->referenceGap;
    for (WhiteMarkup* gap = line.markup.first; gap && gap->charIndex <= line.lastChar; gap = gap->next) {
        if (!Fa_NearRange(gap->gapRight, afterLabel)) continue;
        if (gap == line.markup.first ? Fa_LabelsAlike(known, *gap) : endWithSameSign(known, *gap)) return gap;
    }
    return nullptr;
}

bool wouldMatchWithLabel(const PpdRef& reference, const PpdRecord& labelled) {
    // Slots are exchanged in a copy, so a paragraph that fails the match keeps its own.
    PpdRecord trial = *reference.description;
    trial.slots[Measure::AfterLabel] = labelled.slots[Measure::AfterLabel];
    // A paragraph of one line has no distance or left edge of further lines to compare, so it
    // borrows the list's.
    if (reference.entry->line == reference.line)
        for (const int slot : {Measure::LineDistance, Measure::OtherLeft})
            trial.slots[size_t(slot)] = labelled.slots[size_t(slot)];
    return Fa_PpdMatchSameFont(trial, labelled);
}

} // namespace

void Fa_JoinLabelledParagraph(BlockEntry& entry) {
    PpdRef& reference = *entry.references;
    PpdRecord& paragraph = *reference.description;
    for (const BlockEntry* other = entry.line->block->paragraphs; other; other = other->next) {
        PpdRecord& labelled = *other->references->description;
        if (!other->line->referenceGap || labelled.type != ParagraphType::LeftAligned || &labelled == &paragraph ||
            !labelled.slots[Measure::AfterLabel])
            continue;
        WhiteMarkup* gap = gapBehindLabel(*entry.line, *other);
        if (!gap || !wouldMatchWithLabel(reference, labelled)) continue;
        Fa_ExchangeUnsetPpd(paragraph, labelled);
        for (const int slot : {Measure::OtherLeft, Measure::LineDistance})
            if (const FuzzyAverage* own = paragraph.slots[size_t(slot)]; own && !labelled.slots[size_t(slot)])
                Fa_AddDescriptionSample(Fa_RoundedMean(*own), labelled, slot);
        entry.line->referenceGap = gap;
        reference.description = &labelled;
        labelled.uses++;
        // Comes last, because the averages of the old description are still read above.
        leaveParagraph(paragraph);
        return;
    }
}

/*
 * Weeds out sets of lines that only look like tables. All lines are first marked NotText; a set
 * that fails a test is dissolved, which takes the mark from its lines again. The test by white
 * runs both before and after the one for two columns, and single lines are judged last, among the
 * sets that are left.
 */
#include "format/tables/TabSetVerification.h"

#include "format/FuzzyAverages.h"
#include "format/tables/RelationTables.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabStyles.h"

// The description is given up before the set is erased, and its pointer is then null, so
// Fa_RemoveTabSet does not free it a second time. Later sets move down by one index.
void dissolve(TabSetArray& array, size_t index) {
    TabSet& set = *array.sets[index];
    forLinesOf(set, [](PageLine& line) { line.formatFlags &= ~uint32_t(FormatFlag::NotText); });
    if (ReltRecord* table = Fa_RemoveTabSetFromRelation(set)) Fa_SplitRelation(*table);
    leaveTabDescription(set);
    Fa_RemoveTabSet(&array, int(index));
}

namespace {

void markLines(const TabSetArray& array) {
    for (const TabSet* set : array.sets)
        forLinesOf(*set, [](PageLine& line) { line.formatFlags |= FormatFlag::NotText; });
}

template<class Test> void dissolveWhere(TabSetArray& array, Test isNone) {
    // After a dissolve the next set stands at the same index, so i stays.
    for (size_t i = 0; i < array.sets.size();) {
        if (isNone(*array.sets[i]))
            dissolve(array, i);
        else
            i++;
    }
}

// The lines become text again, with the gap behind their label as a tab.
void Fa_DissolveIntoLabelledLines(TabSetArray& array, size_t index) {
    const TabSet& set = *array.sets[index];
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    Fa_AddFuzzySample(texts.left, Measure::OtherLeft, set.lastLine->formatFont);
    bool isLabelled = false;
    forLinesOf(set, [&](PageLine& line) {
        const TextInColumn label = textIn(labels, line);
        // Lines above the first label get no flag; those below it are flagged even without a label
        // of their own, as they continue the paragraph.
        isLabelled = isLabelled || label.words;
        if (!isLabelled) return;
        line.formatFlags |= FormatFlag::Labelled;
        line.formatFlags &= ~uint32_t(FormatFlag::InGroup);
        if (!label.words) return;
        line.referenceGap = Fa_FirstGapEndingAfter(line, label.right);
        if (line.referenceGap) line.referenceGap->gapFlags |= GapFlag::Tab;
    });
    // Comes last, since labels and texts refer into the set that goes here.
    dissolve(array, index);
}

void Fa_CheckTwoColumnSets(TabSetArray& array) {
    for (size_t i = 0; i < array.sets.size();) {
        switch (Fa_TestTwoColumnSet(*array.sets[i])) {
        case TwoColumns::Table: i++; break;
        case TwoColumns::NoTable: dissolve(array, i); break;
        // Dissolves the set as well, hence no step of i.
        case TwoColumns::LabelledParagraph: Fa_DissolveIntoLabelledLines(array, i);
        }
    }
}

} // namespace

void Fa_VerifyTabSets(TabSetArray& array) {
    markLines(array);
    dissolveWhere(array, isWeak);
    Fa_CheckTwoColumnSets(array);
    dissolveWhere(array, isWeak);
    dissolveWhere(array, isUnconfirmedLine);
}

#pragma once

// The steps that cut the text lines of a block into paragraphs.

#include "format/FormatRecords.h"
#include "pagetext/PageTextModel.h"

void AnalyseBlockFormat(TextBlockRecord&);

void Fa_AdvancePpdRef(PpdRef&); // to the next line, whose measures its description takes
void VoteBlockRules(PpdRef&);   // whether the paragraph ends behind its line

// Lines that stand evenly one beneath the other: a list of short items, or ordinary text.
void Fa_MarkLineGroups(TextBlockRecord&);   // sets InGroup. The first line without it closes a group
void Fa_DecideLineGroups(TextBlockRecord&); // sets KeptAlone on the lines that are items of their own

// Sets Hangs on a block whose paragraphs begin left of their other lines.
void Fa_MarkHangingIndents(TextBlockRecord&);
bool standsOut(const PageLine&); // at the left edge of its block

// Sets EndsVerse on lines that their writer ended: in verse, addresses and listings.
void Fa_MarkVerse(TextBlockRecord&);
// The next line goes on with a small letter, and its first word had no room in this one.
bool isWrappedInsideSentence(const PageLine&);
bool endsInsideSentence(const PageLine&); // Many words fill it, and no end.

// What speaks for an end of the paragraph behind the line of a reference: 0 nothing, 100 all, now and then more.
int Fa_RuleSentenceEnd(const PpdRef&);
int Fa_RuleShortLine(const PpdRef&);
int Fa_RuleNextWordFits(const PpdRef&);
int Fa_RuleLastLineShort(const PpdRef&);
int Fa_RuleFirstLineOffCentre(const PpdRef&);

// Takes centred lines, as of headings and verse, out of the paragraphs around them: each is one of its own.
void Fa_CentredLinesPass(TextBlockRecord&);

// How the text of a table's cell stands in it
void Fa_BlockAlignment(TextBlockRecord&);

bool Fa_IsCentredRef(const PpdRef&);

// The gap behind a label: "1.", a bullet, or what else stands before the text of a paragraph that hangs.

// Finds them in the first lines of the block's paragraphs, whose descriptions take where the text behind them begins.
void Fa_SampleReferenceGaps(TextBlockRecord&);

// Of the first line of a paragraph that ends with the reference. Null: there is none.
WhiteMarkup* Fa_FindReferenceGap(const PageLine&, const PpdRef&);

// Of all ways to cut a block into paragraphs, takes the one whose paragraphs are most alike. Each entry of the block
// keeps the reference that was chosen; entries without one go.
void Fa_ChooseSegmentation(TextBlockRecord&);

// Paragraphs take the kept description that equals theirs, or theirs is kept.
void Fa_ShareParagraphStyles(TextBlockRecord&);

// Tables of two columns whose lines are like labelled paragraphs found before become such paragraphs, and paragraphs
// that go on with a list get their label. The block's paragraphs must have their kept descriptions.
void Fa_CheckTabSets(TextBlockRecord&);

// A paragraph that goes on with a list gets its label, and the description of the list's paragraphs.
void Fa_JoinLabelledParagraph(BlockEntry&);

// What the paragraphs of a block have in common.
namespace AlignClass {
enum { OneRightEdge = 1, Ragged, Centred, SingleLines };
}

// Sets the block's alignClass, and its usual margins and line distance. Its paragraphs must be there.
void measureParagraphs(TextBlockRecord&);

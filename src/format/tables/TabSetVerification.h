#pragma once

// Tells tables from labelled paragraphs and from lines whose gaps stand above each other by chance.

#include "format/FormatRecords.h"

#include <cstdint>

// Ends sets that are none. The lines of those that stay are marked NotText.
void Fa_VerifyTabSets(TabSetArray&);

void dissolve(TabSetArray&, size_t index); // the lines of that set become text again

// Whether a table may be text whose gaps stand above each other by chance.
bool isWeak(TabSet&); // by its white
// A single line that looks like a row needs more than its own white when text is around it.
bool isUnconfirmedLine(TabSet&);

// How much of the white in the lines of a tab set parts its columns.
struct TabSetWhite {
    int64_t score; // in percent of all its white, more when numbers stand at both sides
    int mostLines; // that one boundary parts
};
TabSetWhite Fa_TabSetWhiteScore(const TabSet&);
int Fa_CountBoundaryWhite(const TabSet&); // boundaries at which a line has white, of all lines

// Tells a table of two columns from paragraphs that hang behind their labels.
inline constexpr int wideGap = 24; // in quarters of a character

enum class TwoColumns { NoTable, Table, LabelledParagraph };
TwoColumns Fa_TestTwoColumnSet(const TabSet&); // a set of more columns is a table

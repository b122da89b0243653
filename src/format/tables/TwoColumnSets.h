#pragma once

// Tells a table of two columns from paragraphs that hang behind their labels.

#include "format/FormatRecords.h"

inline constexpr int wideGap = 24; // in quarters of a character

enum class TwoColumns { NoTable, Table, LabelledParagraph };
TwoColumns Fa_TestTwoColumnSet(const TabSet&); // a set of more columns is a table

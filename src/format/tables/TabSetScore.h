#pragma once

// How well lines stand in the columns of a tab set.

#include "format/FormatRecords.h"

struct TabSetTrial {
    PageLine *contextFirst, *contextLast; // white outside the set's own lines counts against it
    int score;
    TabSet set;
};

enum class ScoreRule { Plain, EveryTabStop }; // the latter: text in a right column has to start at a tab stop
int Fa_ScoreTabSet(const TabSetTrial&, ScoreRule);
int Fa_GapCoverage(const WhiteMarkup&, const TabSet&); // how much of the gap lies between columns

// The line below belongs to the set's first line rather than that one to the line above.
bool Fa_LineJoinsNext(const TabSet&);
bool Fa_LineFitsTabSet(const PageLine&, const TabSet&);

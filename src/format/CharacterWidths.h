#pragma once

// Distances counted in the characters or line heights of a font. A font that nobody described counts as entry 0.

#include "pagetext/FontTableEntry.h"

struct PageLine;
struct FuzzyAverage;

int Fa_ScaleToUnit(int distance, int font);        // in quarters of the font's average character width
int Fa_QuartersToDistance(int quarters, int font); // and back; rounds down
int quarters(int count, const PageLine&);          // of the line's characters, as a distance

int Fa_InQuarters(int distance, int unit);   // 4 without a unit
int Fa_FromQuarters(int quarters, int unit); // rounds down
int Fa_TwiceRatioRounded(int a, int b);      // 1 without a divisor

// The distance in the unit of an average's kind, in quarters.
int Fa_ItemUnits(int distance, const FuzzyAverage&);

// Whole characters between two positions. An unknown font or no distance counts as one character, or none.
int Fa_GapInCharWidths(int from, int to, bool atLeastOne, int font);
// The white space between two characters of the line, in characters: at least one for each gap.
int Fa_CharsInRange(const PageLine&, int first, int last);

// 0 at a, most at b, and a straight line between them.
int Fa_LinearRamp(int x, int a, int b, int most);

int Fa_XHeightFromSize(int points);
int Fa_AscentFromSize(int points);

// Where the first word of the next text line would end if it stood behind this line.
int Fa_NextLineFitEnd(const PageLine&);
// Whether the line stands as far from the line above as from the one below.
bool Fa_EvenLineSpacing(const PageLine&);

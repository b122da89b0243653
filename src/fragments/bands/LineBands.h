#pragma once

// The steps that turn a zone's fragments into bands, one for each text line.

#include "fragments/DKDecomposer.h"
#include "fragments/bands/DeskewedRows.h"

#include <functional>

inline RowRange claimRows(const FragmentGroupRecord& band) { return {band.claimTop, band.claimBottom}; }

// Gives every fragment of the list that is tall enough for a letter to the first band that claims most of its rows.
void Dk_AssignTallFragments(OCR::FragmentList&, FragmentGroupList& bands, int minLineHeight);

// Measures where each band's text lies, and how far the lines reach towards one another.
void Dk_SetBandExtents(DKDecomposer&);

void Dk_MergeSmallBands(DKDecomposer&);                 // rows of accents and dots go to the line that they belong to
void Dk_AssignAccents(DKDecomposer&, bool amongSpecks); // gives them to their letters, wherever they lie

// Dashes or equal signs that were typed in a row between two lines become a line of their own. The test tells what lies
// between the lines.
void Dk_MakeRowOfSigns(DKDecomposer&, FragmentGroupRecord& above, const FragmentGroupRecord& below, int letterHeight,
                       const std::function<bool(const FragmentRecord&)>& isBetween);

// A dash that stands alone is dirt, but in a cell of a table it is an entry.
void Dk_MakeLineOfDash(DKDecomposer&);

void Dk_RefineBands(DKDecomposer&);          // hands out the short fragments
void Dk_AssignSmallFragments(DKDecomposer&); // hands out the long strokes

inline int longerSide(const Box& box) { return std::max(Box_Height(box), Box_Width(box)); }

// Among specks only what is as thick as the strokes of a line can be one of its dots.
int smallestDot(const FragmentGroupRecord& line, const DKDecomposer&);

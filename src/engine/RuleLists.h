#pragma once

// Straight strokes that were found among the text: underlines, strike lines, rules that cross letters.

#include "engine/RuleSegment.h"

struct ScanFragment;

// Files the stroke, which was made with Mem_New, and takes it over. Pieces that continue one another become one.
void Ln_AddRule(RuleSegment*);

// Takes a straight stroke out of a fragment: then the fragment is gone and `pieces` holds the ink that touched it.
// Orientation 1: upright strokes, 0: level ones.
bool Ln_ScanRegionForRules(ScanFragment*, int orientation, ScanFragment*& pieces);

// Makes a stroke of a thin fragment, which is gone afterwards.
void Ln_FragmentToRule(ScanFragment*, int orientation);

RuleSegment* Ln_HorizontalStrokes();
int Ln_CountHorizontalStrokes();
int Ln_CountVerticalStrokes();
int Ln_RuleWeight(const RuleSegment&);

void Ln_FreeRuleLists();
void Ln_RulePageStart();

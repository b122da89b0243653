#pragma once

// Straight strokes that were found among the text: underlines, strike lines, rules that cross letters.

#include "engine/RuleSegment.h"

// Files the stroke, which was made with Mem_New, and takes it over. Pieces that continue one another become one.
void Ln_AddRule(RuleSegment*);

RuleSegment* Ln_HorizontalStrokes();
int Ln_CountHorizontalStrokes();
int Ln_CountVerticalStrokes();
int Ln_RuleWeight(const RuleSegment&);

void Ln_FreeRuleLists();
void Ln_RulePageStart();

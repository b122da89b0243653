#pragma once

// Level strokes at the foot of text: underlines and underscores.

#include "engine/RuleSegment.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

int Ln_RuleRowAt(const RuleSegment&, int x);

// How far below text a stroke still belongs to it.
int underStrokeReach(const TextLine&);

// Whether the stroke is no part of the line's text in a region: it reaches beyond the region or the text.
bool Ln_RejectRule(int region, const RuleSegment&, const TextLine&);

// Marks the word and its neighbours as far as the stroke reaches.
void Ln_SetUnderline(RuleSegment&, WordChunk&);

// Marks the word alone.
void underline(RuleSegment&, WordChunk&);

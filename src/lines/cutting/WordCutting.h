#pragma once

// Cutting a line into words where its spaces are.

#include "text/TextLine.h"
#include "text/WordChunk.h"

void Ln_CutWords(TextLine&, const LetterGrid& neighbour = {});

// Joins raw lines of the same region that lie beside the line, and cuts the whole again.
void Ln_JoinSideways(TextLine&);

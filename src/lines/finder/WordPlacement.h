#pragma once

// Finds the line of a word that was cut off from it. Lines that are found by the sizes of their ink can come in pieces.

#include "lines/flow/Lines.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

struct RegionObject;

enum class LineFound { InLine, Undecided, NoLine };

// Offers a word of a line that is not filed yet to the region's lines, which all must be filed. InLine: the word moved
// there, or was joined with a word there and is null; its old line may be left without words. Where any reference lines
// will do, this is the last offer: what would stay undecided goes by its rows.
LineFound Ln_PlaceAmongLines(WordChunk*&, ReferenceNeed);

// A piece may have been read before the rest of its line. Puts both together if the region's first line is one of them.
void Ln_JoinPieces(const RegionObject&);

// Whether a word belongs to a line that was found before it.
namespace Membership {
inline constexpr int LineIsBelow = -1, None = 0, Likely = 50, Certain = 100;
}

// From Membership::None to Certain, or LineIsBelow: the line, and all after it, lie below the word.
int Ln_MembershipScore(const TextLine&, const WordChunk&);

#pragma once

// Whether a word belongs to a line that was found before it.

#include "text/TextLine.h"
#include "text/WordChunk.h"

namespace Membership {
inline constexpr int LineIsBelow = -1, None = 0, Likely = 50, Certain = 100;
}

// From Membership::None to Certain, or LineIsBelow: the line, and all after it, lie below the word.
int Ln_MembershipScore(const TextLine&, const WordChunk&);

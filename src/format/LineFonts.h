#pragma once

// The fonts of whole lines.

#include "pagetext/PageTextModel.h"

// Sets each line's main and largest font, and whether it is bold, italic or underlined throughout.
void AssignBlockFont(TextBlockRecord&);

// Characters from first to last in that font, which must be in effect at the first. `changes` are those behind it.
int Fa_CharsInFont(const TextChange* changes, int first, int last, int font);

#pragma once

// What stands upright between texts and parts them: a ruling, or marks below each other, as the caption of a court
// paper has them.

#include "imaging/rects/Box.h"

enum class TextSide { None, Left, Right };
TextSide sideOf(const Box& upright, const Box& text); // on which it has the text, whose middle must lie in its rows

bool isMarkColumn(const Box&); // by its shape

#pragma once

// Texts that the columns of their band flow around.

#include "layout/LA.h"

void makeInset(LATextRgn&, InsetReason);
bool findInsets(LA&); // false: no text became one

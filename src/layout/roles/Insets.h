#pragma once

// Texts that the columns of their band flow around.

#include "layout/LA.h"

void makeInset(LATextRgn&, InsetReason);
bool findInsets(LA&); // false: no text became one

// Forms, charts, advertisements and sheets with several small pages are made up of boxes, none of which is an inset.
bool isPageOfBoxes(const LA&);

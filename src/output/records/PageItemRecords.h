#pragma once

// Records of single things on the page: fonts and rulings.

#include "imaging/rects/Box.h"
#include "lines/fonts/FontRecord.h"

void sendFont(int number, const FontRecord&);
void sendRulings(Point pageExtent); // specks are left out

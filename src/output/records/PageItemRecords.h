#pragma once

// Records of what is no text.

#include "imaging/rects/Box.h"
#include "lines/fonts/FontRecord.h"

void sendFont(int number, const FontRecord&);
void sendRulings(Point pageExtent); // specks are left out

// The records that stand before the text of a page: document, page, zones and regions.
void EmitTavoHeader();
void sendPageStart();
void sendGrid(int handle); // of a table

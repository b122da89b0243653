#pragma once

// What kind of text the lines of a zone look like.

#include "layout/zones/ZoneNode.h"

bool isShortEntries(ZoneNode&); // a word or two a line, as in a list
bool isRagged(ZoneNode&);
bool looksTabular(ZoneNode&);
bool isIrregularTable(ZoneNode&);
bool isPlainText(ZoneNode&);
bool isRunningText(ZoneNode&);

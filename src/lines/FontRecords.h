#pragma once

// The fonts found in the text of the session, by number.

#include "lines/FontRecord.h"

const FontRecord* Font_At(int number); // null: there is none
// Derives size, width, style and face from what was measured. Ask for it before reading them.
void Font_PrepareRecords();

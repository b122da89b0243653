#pragma once

// The fonts found in the text of the session, by number.

#include "lines/fonts/FontRecord.h"

const FontRecord* Font_At(int number); // null: there is none
// Derives size, width, style and face from what was measured. Ask for it before reading them.
void Font_PrepareRecords();

// False for a number without a font.
bool Font_IsItalic(int number);
bool Font_IsFixedPitch(int number);

// The fonts of a recognition run stay only when it ends well.
void Font_SaveRecords();
void Font_RestoreRecords();
void Font_ClearTables();

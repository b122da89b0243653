// No fonts are told apart yet.

#include "lines/FontRecords.h"

const FontRecord* Font_At(int) { return nullptr; }
void Font_PrepareRecords() {}

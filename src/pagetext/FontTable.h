#pragma once

// The fonts of the page text, by number. Entry 0 stands in for every font that nobody has described.

#include "pagetext/FontTableEntry.h"

#include <span>

struct PageLine;
struct TextBlockRecord;

inline constexpr int highestFont = 1000;

void Out_ResetFontTable();
std::span<FontTableEntry> Out_FontTable();

bool isUsableFont(int number); // it was described

// Entry 0 for a font that is not usable, so width and lineHeight are always above 0.
const FontTableEntry& Fa_Font(int number);

// The usable font in effect at a character of the line.
int Out_FontAtPosition(const PageLine&, int charIndex);

int Fa_DominantFont(const TextBlockRecord&); // of most lines; 1 without any

int lineHeightOfSize(int points); // tenths of a millimetre

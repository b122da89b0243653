#pragma once

// Where a paragraph stands across its column, or across the page when its block is all that it has.

#include "output/BlockParts.h"
#include "output/html/MarginWords.h"

enum class TextAlignment {
    Left,
    Centre,
    Right,
    SetIn // at the left edge of a narrow place at the right, as the end of a letter is
};

// Distances are from the left edge of the block, and count for text at the left and set in.
struct ParagraphPlace {
    TextAlignment alignment = TextAlignment::Left;
    int firstLine = 0, otherLines = 0;
    const WhiteMarkup* afterLabel = nullptr; // the first line goes on behind it where the others begin
};

ParagraphPlace placeOf(const BlockPart&, const MarginWords&);

#pragma once

// Lines of text as the boxes of their letters show them, however they slant or bend.

#include "repair/PrintedLetters.h"

// Points, dashes and rulings do not tell where a line stands.
bool showsLine(const Box&, int letterHeight);

// Letters one after another, without a gap as wide as between columns.
using PrintedLine = std::vector<Box>;

std::vector<PrintedLine> printedLines(const PrintedLetters&);

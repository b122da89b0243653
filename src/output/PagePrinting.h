#pragma once

// Text of the languages that describe printed pages, PDF and PostScript. It goes to the output text.

#include "output/OutputText.h"

#include <string>
#include <string_view>

// The languages measure in points.
inline constexpr int pointsPerInch = 72, tenthsOfMmPerInch = 254;
inline double pointsOf(int tenthsOfMm) { return double(tenthsOfMm) * pointsPerInch / tenthsOfMmPerInch; }

void printItem(double); // with one decimal at most
void printItem(std::string_view);

// A line of numbers and words with blanks between them.
template<class First, class... Rest> void printLine(const First& first, const Rest&... rest) {
    printItem(first);
    ((Out_PutChar(' '), printItem(rest)), ...);
    Out_PutChar('\n');
}

// What stands for a character of the page text, in its code page. Nothing for blanks.
std::string shownForm(uint8_t code);

void printInString(uint8_t code);

#pragma once

// A page of real type of which it is known to what line every pixel belongs.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <string>
#include <vector>

struct TypesetImage {
    int width = 0, height = 0;
    std::vector<uint8_t> lines; // the line's number for each pixel, 0 for paper

    uint8_t lineAt(int x, int y) const { return lines[size_t(y) * width + x]; }
    Box boxOfLines(int first, int last) const;
};

// Positions and sizes are points, from the page's lower left corner. An A4 page.
class TypesetPage {
public:
    enum Font { Roman = 1, Bold = 2, Sans = 3 };

    int addLine(double x, double baseline, double size, Font, const std::string& latin1); // its number, from 1

    // Lines of about so many characters, with accents and punctuation, down to a lowest row. Returns the last baseline.
    double addText(double x, double baseline, double size, double leading, Font, int characters, double lowest);

    // A positive angle turns the lines so that they rise to the right.
    TypesetImage render(int dpi, double degrees = 0) const;
    int lineCount() const { return count; }

private:
    std::string content;
    int count = 0;
    unsigned wordSeed = 1;
};

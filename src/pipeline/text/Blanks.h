#pragma once

// Blanks that stand below each other look like the white between columns, most of all the wide ones of a typewriter.
// White that is no wider than the blanks of its page parts columns only where it runs on between many lines.

#include "imaging/bitmap/Bitmap.h"

// Lengths are those of the middle scale.
class Blanks {
public:
    explicit Blanks(const Bitmap& large);

    int heightOfLines(int lines) const { return lines * wordHeight * 5 / 6; }
    // The print with its blanks as ink, but for those at a gutter
    Bitmap filledIn(const Bitmap& print) const;

private:
    int wordHeight; // in the large image
    int widest;     // a fifth more than the usual blank, but hardly more than the type is large
};

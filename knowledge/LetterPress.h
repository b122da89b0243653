// Prints letters from font files, worn as paper and scanner wear them.
#pragma once

#include "FontList.h"
#include "RandomNumbers.h"
#include "imaging/bitmap/ByteRaster.h"

#include <memory>
#include <optional>
#include <string_view>

namespace maker {

// How one letter gets onto the page image. Lengths in pixels.
struct Impression {
    double emSize;
    double turn = 0;     // radians, to the left
    double lean = 0;     // sideways shift for each row up
    double widening = 1; // width over the width of the design
    double shiftX = 0, shiftY = 0;
    double inkSpread = 0; // growth of the strokes' width
    double blur = 0;      // deviation
    double noise = 0;     // deviation, as part of full ink
    double threshold = 0.5;
    double letterGap = 0; // between the letters of a string, beside their own space
    int mostRows = 10000; // from there on nobody wants the letter, and it need not be printed
};

struct PrintedLetter {
    ByteRaster raster; // cropped to the ink
    int top, bottom;   // rows above the baseline, below 0 under it
    int pieces;        // connected pieces of ink
};

class LetterPress {
public:
    explicit LetterPress(const FontEntry& font);
    ~LetterPress();
    LetterPress(LetterPress&&) noexcept;

    bool has(char32_t letter) const;
    // How far its ink stands out of its own space to the right, in parts of the em; below 0: not at all.
    double overhang(char32_t letter) const;
    // None when the font lacks a letter or hardly any ink is left. `wear` gives the noise.
    std::optional<PrintedLetter> print(std::u32string_view text, const Impression&, RandomNumbers& wear);

private:
    struct Face;
    std::unique_ptr<Face> face;
};

// Normal office print and scanning: some heavy, some light, none beyond reading.
Impression officePrint(double points, int dpi, RandomNumbers&);
// Coarse scans and faxes: rough edges, broken and flooded strokes.
Impression coarsePrint(double points, int dpi, RandomNumbers&);

}

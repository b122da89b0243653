#pragma once

// Words that follow each other closely in a finished line, with their ink as the page image has it.

#include "classify/strips/LineStrip.h"
#include "imaging/rects/Box.h"
#include "text/WordChunk.h"

#include <optional>
#include <span>
#include <vector>

using Words = std::span<WordChunk* const>;

// How the words are printed, by the letters that were read in them.
LineScale scaleOf(Words);
// From left to right, the letters that show where the line stands. All chunks where too few do.
std::vector<const SChunk*> measuresOf(Words);
// The last row of those that stand on the line, in the columns of the box or as near as they come.
int baseRowNear(const Box&, const std::vector<const SChunk*>& measures);
std::optional<int> baseRowOf(const WordChunk&); // the same of one word, if it has such letters

class Passage {
public:
    // The words are a part of `row`, all of which tells where the baseline runs.
    Passage(Words, Words row, const LineScale&);

    const LineScale& lineScale() const { return scale; }
    // As if that were its scale, and with the letters so many rows further up.
    LineStrip strip(const LineScale&, float rowsUp = 0) const;
    // Between frames of the strip in its own scale and columns of the page
    int columnOf(float frame) const;
    int frameAt(int column) const;

    int capitalHeight() const { return int(scale.capitalHeight); }
    int baseRowAt(int column) const; // the last row of letters that stand on the line
    // Marks a letter that stands above the line or a digit below it, which a word by itself may not show.
    void markShift(SChunk&) const;
    // The column with the least ink, near the middle between these.
    int cutBetween(int left, int right) const;
    // The width of the white between two letters with their middles there; 0 where there is ink in it.
    int whiteBetween(int left, int right) const;
    // Of the line's ink between these columns. Where there is none, of a point on the baseline.
    Box inkBox(int left, int right) const;

private:
    LineScale scale;
    int firstColumn, rowsAbove /*the baseline, in `ink`*/;
    std::vector<int> baseRows; // for each column
    ByteRaster ink;            // with a level baseline

    size_t placeOf(int column) const;
    int firstLetterRow() const;
    int lastLetterRow() const;
    void copyInk(const WordChunk&, int first, int last, int baseRow);
};

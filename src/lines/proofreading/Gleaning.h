#pragma once

// Print that the first reader has left lying: struck out, cut by a streak, in crumbs, or one with a watermark. The line
// network is shown all ink of a zone in which no word was read, and what it reads surely is taken.

#include "imaging/rects/Box.h"

#include <vector>

struct RegionObject;
struct TextLine;

// Of one zone, in one recognition run. Its lines come by from the top down, when they are finished.
class Gleaning {
public:
    explicit Gleaning(const RegionObject&);

    // Gives the line the words that it lacks, and takes from it those that were gleaned before it came: it may have
    // none left. What nobody believes is read afresh, as it may be the upper or lower half of a line.
    void complete(TextLine&);
    // The next line that nobody has read above this one, or below all others. The caller owns it. Null: no more.
    TextLine* lineAbove(const TextLine&);
    TextLine* lineBelowAll();

private:
    const RegionObject& zone;
    int nextRow;            // those above it have been looked at
    int firstRow = 0;       // of those looked at last
    std::vector<Box> bands; // of these, what is still to be read: the last one first
    std::vector<Box> taken; // by the words of the last lines
    std::vector<Box> gleaned;
    int typedHeight = 0; // of the capitals of the last line with a fixed pitch

    void dropWhatWasGleaned(TextLine&) const;
    void readWeakWordsAfresh(TextLine&);
    void fillGaps(TextLine&);
    bool readSigns(TextLine&, Box ink) const;
    TextLine* lineAbove(int row);
};

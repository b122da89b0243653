#pragma once

// Two columns of print that stand side by side are rows, as items and prices or the cells of a table, or texts that are
// read one after the other. Many things speak for the one or the other, and none decides alone.

#include "pipeline/text/PrintLines.h"

#include <cstddef>
#include <vector>

// Pieces of print below each other. Lengths are those of the large image.
struct PrintColumn {
    std::vector<PrintLine> lines; // from top to bottom
    Box box{};                    // around them
    int lineHeight = 0;
    size_t frame = 0; // that it stands in
    bool isHeadline = false;
    bool areLabels = false;  // that end in colons
    size_t gutters = 0;      // between columns of its own
    bool hasLeaders = false; // at the ends of its lines
    bool hasMarks = false;   // before them
};

struct Between {
    bool isWhite = false;      // from top to bottom, as between columns of text
    bool isEven = false;       // no third column stands beside them, or one that is as far away
    bool areOfPage = false;    // the second begins at the middle of the page, or a third is as far away
    bool areCells = false;     // of rows that end together
    int end = 0;               // where the next column begins behind the right one, or all print ends
    float ruled = 0;           // how many of their lines, from 0 to 1, rulings part that reach over both
    bool hasRuledHead = false; // above them, between two rulings as wide as both
};

// The logarithm of the odds: more than 0 for rows, less for texts
float oddsOfRows(const PrintColumn& left, const PrintColumn& right, const Between&);

// Which may have a ruling between them
bool areLabelsAndValues(const PrintColumn& left, const PrintColumn& right);

// Their feet, heads or middles stand at one height. Small letters stand beside tall ones, as "yes" beside "Frank".
bool areInRow(const PrintLine&, const PrintLine&, int lineHeight);

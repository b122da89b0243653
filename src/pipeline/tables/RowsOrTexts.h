#pragma once

// Two columns of print that stand side by side are rows, as items and prices or the cells of a table, or texts that are
// read one after the other. Many things speak for the one or the other, and none decides alone.

#include "pipeline/tables/RowsOfCells.h"

struct Between {
    float cellsEndAlike = 0; // how sure that is, from 0 to 1
    float hanging = 0;       // how much of them, from 0 to 1, are terms before their paragraphs
    bool isWhite = false;    // from top to bottom, as between columns of text
    bool isEven = false;     // no third column stands beside them, or one that is as far away
};

// The logarithm of the odds: more than 0 for rows, less for texts
float oddsOfRows(const PrintColumn& left, const PrintColumn& right, const Between&);

// Their feet, heads or middles stand at one height. Small letters stand beside tall ones, as "yes" beside "Frank".
bool areInRow(const PrintLine&, const PrintLine&, int lineHeight);

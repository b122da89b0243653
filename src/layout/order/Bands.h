#pragma once

// Cuts the page into bands: pieces in which text flows in one arrangement of columns.
//
// White across all of a piece parts it, unless its columns go on below. Then the white between columns parts it, and
// each side is looked at by itself. Columns side by side are one band.

#include "layout/order/TextRows.h"

void findBands(LA&); // sets bandCount and the band of every text, in reading order

void mergeBands(LA&, TextRows&, int lineGap); // rows whose columns go on in the row below become one with it

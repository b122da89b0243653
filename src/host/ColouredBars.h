#pragma once

// Bars of one grey with lighter print on them, as the heads of tables are. Many are too narrow to be a ground for spots
// of a twelfth of an inch.

#include "host/PnmImage.h"

#include <functional>
#include <vector>

namespace hostara {

// A row of a bar, with its print
struct BarRow {
    int y, first, last;
    uint8_t limit; // between the bar's grey and that of the print
};

// From the top down. Black is the darkest grey of the page's print, lightAt(x, y) that of the paper nearby.
std::vector<BarRow> rowsOfBars(const GreyImage&, int dpi, int black, const std::function<int(int, int)>& lightAt);

}

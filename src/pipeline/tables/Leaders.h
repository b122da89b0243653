#pragma once

// Rows of dots, or of other small signs, lead the eye from the text before them to the one behind them.

#include "pipeline/text/PrintLines.h"

#include <vector>

std::vector<Box> leadersOf(const Bitmap& large); // without rulings

// As those of a list do, unlike those of a text. Long entries take several lines.
bool haveLeaders(const std::vector<PrintLine>&, const std::vector<Box>& leaders);

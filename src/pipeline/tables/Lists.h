#pragma once

// The columns of an index, a dictionary or a list of names stand in step as those of a table do, and have lines as
// short. They are read one after the other.

#include "pipeline/text/PrintLines.h"

#include <vector>

// Zones below each other. Lengths are those of the large image.
struct Stack {
    std::vector<int> zones;
    std::vector<PrintLine> lines; // from top to bottom
    Box box;                      // around them
    bool isDivided;               // has columns of its own
};

// Of the zones that look like a table, from top to bottom. None where they are one.
std::vector<Stack> listsAmong(std::vector<Stack> zones);

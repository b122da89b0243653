#pragma once

// Zones as columns of print, and the tables that they make up.

#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/text/PrintLines.h"

#include <vector>

// A zone, or some that make up a table
struct PrintColumn {
    std::vector<int> zones;
    Box box; // on the page
    std::vector<PrintLine> lines;
    bool isText = false; // running text
    bool isTable = false;
    bool mayBeHalved = true; // its lines may go on in the next zone
};

// Columns whose lines stand in rows become one, the others stay as they are. Each must have lines.
std::vector<PrintColumn> joinedTables(std::vector<PrintColumn>, const ColumnGutters&);

// Columns of words or names that are all alike are read one after the other when they are long, as those of an index,
// or stand far apart.
bool areLists(const PrintColumn& table, const std::vector<PrintColumn>& zones);

#pragma once

#include "format/FormatRecords.h"

// Leaves the rows of tables: text between and beside them goes, and columns that only such text has made.
void keepTables(TabSetArray& found);

#pragma once

// Lines that were taken for text and belong to a table.

#include "format/FormatRecords.h"

#include <optional>

// Whether the paragraph was an entry of the table above or below, which now holds it.
bool joinTableBeside(const BlockEntry&);
// The line as a row of a table nearby. None: it is like no table.
std::optional<TabSet> Fa_TryTabLayout(PageLine&);
// A table that begins at the paragraph and was not found before. The lines that are searched count down the second.
std::optional<TabSet> searchTable(const BlockEntry&, int& linesToSearch);

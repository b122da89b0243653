#pragma once

// Tells a table's cells apart within one line: fragments get their mark by turns, changing at every column given.

#include "fragments/FragmentGroupRecord.h"

#include <span>

void markBetweenColumns(FragmentGroupRecord&, std::span<const int> ascendingColumns);

#pragma once

// Whether a table may be text whose gaps stand above each other by chance.

struct TabSet;

bool isWeak(TabSet&); // by its white
// A single line that looks like a row needs more than its own white when text is around it.
bool isUnconfirmedLine(TabSet&);

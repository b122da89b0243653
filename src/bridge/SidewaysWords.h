#pragma once

// Words that run up the page or down it: the titles of a chart's axes, heads of narrow columns, stamps of archives.
// Read as level text they are rubbish, and what stands beside them becomes a column of theirs. So they are off the page
// until the level ones are read, and join these as they are written.

#include "imaging/bitmap/Bitmap.h"
#include "output/records/InsertedWords.h"

#include <vector>

std::vector<Box> findSidewaysWords(const Bitmap& page);        // lines of them
Bitmap takeWords(Bitmap& page, const std::vector<Box>& lines); // off the page. Empty: there are none.

// What they say. Lines of which the engine is not sure are taken out: they may be level ones. It reads them as a page
// of their own: then it wants the other one again.
std::vector<InsertedWord> readSidewaysWords(const Bitmap& page, std::vector<Box>& lines);

// Each gets the region where it stands, or one of its own, once the others are found. What archives stamp on the margin
// goes.
void findRegionsOf(std::vector<InsertedWord>&);

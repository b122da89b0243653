#pragma once

#include <vector>

struct PageLine;
struct TextBlockRecord;

int lowerMedian(std::vector<int>&); // 0 of nothing

// The distance that lines of a block keep, where no white parts them.
int linePitch(const TextBlockRecord&);

inline constexpr int mostLineEnds = 3;
// Line ends between baselines of that distance, 1 to 3.
int lineEnds(int distance, int pitch);
// Whether white parts a line from the one above it. Between paragraphs it may be much less than a line; large type
// needs more room.
bool standsApart(const PageLine&, const PageLine& above, int pitch);
// Those between two lines: the white between paragraphs counts as a line, double spacing within one does not.
int lineEndsBetween(const PageLine&, const PageLine& next, int pitch);
// Those between a line and the next one, by the size of its font. 0 after the last line.
int Ps_LineFeedCount(const PageLine&);

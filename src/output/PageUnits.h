#pragma once

struct PageLine;

inline constexpr int mostLineEnds = 3;
// Line ends between baselines of that distance, 1 to 3.
int lineEnds(int distance, int lineHeight);
// Those between a line and the next one. 0 after the last line.
int Ps_LineFeedCount(const PageLine&);

#pragma once

struct PageLine;

// Line ends between a line and the next one, 1 to 3. 0 after the last line.
int Ps_LineFeedCount(const PageLine&);

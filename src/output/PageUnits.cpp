#include "output/PageUnits.h"

#include "format/LineWalkers.h"
#include "pagetext/FontTable.h"

int lineEnds(int distance, int lineHeight) {
    const int count = (distance + lineHeight / 2) / lineHeight;
    if (count == 0) return 1;
    return count < 0 || count > mostLineEnds ? mostLineEnds : count; // a line above this one is far away too
}

int Ps_LineFeedCount(const PageLine& line) {
    const PageLine* next = Fa_NextLine(&line);
    return next ? lineEnds(next->baseline - line.baseline, Fa_Font(line.formatFont).lineHeight) : 0;
}

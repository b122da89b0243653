#include "output/PageUnits.h"

#include "format/LineWalkers.h"
#include "pagetext/FontTable.h"

int Ps_LineFeedCount(const PageLine& line) {
    constexpr int most = 3;
    const PageLine* next = Fa_NextLine(&line);
    if (!next) return 0;
    const int height = Fa_Font(line.formatFont).lineHeight;
    const int count = (next->baseline - line.baseline + height / 2) / height;
    if (count == 0) return 1;
    return count < 0 || count > most ? most : count; // a line above this one is far away too
}

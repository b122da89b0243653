#include "layout/page/PageAccessTable.h"

bool PageAccessTable::TestBlockFlag(int block, uint32_t flag) {
    const LayoutValues* values = GetBlockValues(block);
    return values && values->flags & flag;
}

void PageAccessTable::SetBlockFlag(int block, uint32_t flag, bool on) {
    if (LayoutValues* values = GetBlockValues(block)) values->flags = on ? values->flags | flag : values->flags & ~flag;
}

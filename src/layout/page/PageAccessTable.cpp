/*
 * Reads and changes flag words through the virtual getters and setters, so a page that overrides
 * those needs no flag code of its own.
 */
#include "layout/page/PageAccessTable.h"

namespace {

// The lowest bit wins: 6 gives 2, while 0 or 16 gives 8.
int leadingFlag(int flags) {
    for (const int flag : {1, 2, 4})
        if (flags & flag) return flag;
    return 8;
}

} // namespace

int PageAccessTable::GetZoneFlags(int zone) {
    const std::optional<ZoneRecord> record = GetZone(zone);
    return record ? leadingFlag(record->kindBits) : 0;
}

void PageAccessTable::SetZoneFlags(int zone, int flags) {
    std::optional<ZoneRecord> record = GetZone(zone);
    if (!record) return;
    // Bits are only added, so after 1 is set, setting 4 still leaves GetZoneFlags at 1.
    record->kindBits |= leadingFlag(flags);
    SetZone(*record);
}

bool PageAccessTable::TestBlockFlag(int block, uint32_t flag) {
    const LayoutValues* values = GetBlockValues(block);
    return values && values->flags & flag;
}

void PageAccessTable::SetBlockFlag(int block, uint32_t flag, bool on) {
    if (LayoutValues* values = GetBlockValues(block)) values->flags = on ? values->flags | flag : values->flags & ~flag;
}

/*
 * Holds the session's page and finds numbers for new blocks, regions and tables: with blocks 1 and
 * 2 and region 4 taken, lowestFreeNumber gives 3.
 */
#include "pagetext/PageTextModel.h"

#include "pagetext/PageModelChains.h"

#include <algorithm>

PageContext& Out_PageModel() {
    static PageContext page;
    return page;
}

int lowestFreeNumber(const PageContext& page) {
    const auto isUsed = [&](int number) {
        return findBlock(page, number) || std::ranges::count(page.zoneEntries, number, &ZoneEntry::objectId) ||
               std::ranges::count(page.zoneRecords, number, &ZoneRecord::zoneId);
    };
    int number = 1;
    while (isUsed(number)) ++number;
    return number;
}

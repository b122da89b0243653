#pragma once

// Zones that hang on one another: the cells of a table.

#include "engine/ObjectTable.h"

#include <vector>

inline bool isPlainText(const RegionObject& zone) {
    return zone.type == ObjectType::Text || zone.type == ObjectType::TextCaption;
}

inline bool isTable(const RegionObject& zone) { return zone.chainNext > 0 && zone.chainHead < 1; }

// Those that hang on the zone, in order.
inline std::vector<const RegionObject*> chainOf(const RegionObject& zone) {
    std::vector<const RegionObject*> chain;
    const RegionObject* last = &zone;
    while (last->chainNext > 0 && chain.size() < size_t(highestHandle)) {
        last = Obj_At(last->chainNext);
        if (!last) break;
        chain.push_back(last);
    }
    return chain;
}

#pragma once

// Texts that belong together: a column of a band, an inset, or what is left over.

#include "layout/LA.h"

struct LARegionGroup {
    int band = -1, column = -1;
    TextList members;
    TextList setAside;               // stood side by side in the column
    int slotLeft = 0, slotRight = 0; // where the column is expected
    int mergeCount = 0;

    bool contains(const LATextRgn& region) const;
    void add(LATextRgn&); // once
    void add(const TextList&);
    void remove(const LATextRgn& region) { std::erase(members, &region); }
    void moveAllTo(LARegionGroup&);

    Box box() const { return extentOf(members); }
    int width() const;
    int lineTotal() const;
    int64_t areaTotal() const;
};

using RegionGroups = std::vector<LARegionGroup>;

// From the leftmost member on, always the nearest neighbour next.
void orderAsChain(LA&, LARegionGroup&);

// Of the members with so many lines, by lines; -1 when there are none.
float medianOnColumns(const RegionGroups&, int fewestLines, float (*property)(const LATextRgn&));

// Puts the pieces of insets together: what touches or nearly touches, one above the other, becomes one region; stacks
// side by side with no other text between them become one of several parts.
void assembleInsets(LA&, const LARegionGroup& leftover);

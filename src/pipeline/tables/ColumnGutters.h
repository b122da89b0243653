#pragma once

// What parts columns: white that runs down between running texts, rulings and pictures. No line goes on across it, even
// where the lines of both columns happen to stand in step: what is left and right of it must not become one region.
// Only the rows of a table may reach over such white, and labels may have a ruling before their values.

#include "pipeline/PassImages.h"
#include "pipeline/regions/RegionMerging.h"

#include <vector>

class ColumnGutters {
public:
    ColumnGutters(const PassImages&, RegionMerger&); // of the text zones there are; both must outlive it

    // Regions that have rows in common
    bool part(int a, int b) const { return haveWhiteBetween(a, b) || haveDividerBetween(a, b); }
    bool haveWhiteBetween(int a, int b) const; // as some tables have, too
    bool haveDividerBetween(int a, int b) const { return havePictureBetween(a, b) || haveRulingBetween(a, b); }
    bool havePictureBetween(int a, int b) const;
    bool haveRulingBetween(int a, int b) const; // as some labels and values have, too
    bool partLists(int a, int b) const;         // as no table has

    bool cross(const Box& rulingOnPage) const; // as those above and below a quotation

private:
    const RegionMerger& regions;
    std::vector<WhiteLane> gutters;
};

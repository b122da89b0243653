#pragma once

// The line candidates of every region, made when they are first asked for and kept with the region.

#include "fragments/FragmentGroupRecord.h"

#include <memory>

// Sizes that follow from the page's resolution.
struct GroupLimits {
    int xDpi, yDpi;
    int tallestLine;             // twice the vertical resolution
    int smallWidth, smallHeight; // 40 thousandths of an inch: below, ink is a dot or an accent
    int speckWidth, speckHeight; // 6 thousandths of an inch
};
const GroupLimits& groupLimits();

// Where one is worn, or ends short of the level ruling between two cells, slim pieces are left that would pass for
// signs.
bool isOfUprightRuling(const Box& piece);

void Grp_PageSetup();  // a new page: forgets all groups and measures the limits
void Grp_ClearReady(); // all groups are forgotten at the next request

void Grp_ClearAllRegionGroups();
void Grp_ClearRegionGroups(int handle);

// Never null. Whoever walks the list holds it: it may leave the region meanwhile.
std::shared_ptr<FragmentGroupList> Grp_GetRegionFragmentGroups(int handle);

// In a plain zone, marks by turns the fragments that lie between vertical rulings, so that words end there.
void Grp_MarkSeparatedFragments(int handle);

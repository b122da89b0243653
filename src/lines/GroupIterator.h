#pragma once

// Hands the line candidates of one region after another to the line code, as chains of scan fragments.

#include "engine/ObjectSource.h"
#include "fragments/RegionGroups.h"
#include "fragments/ScanFragment.h"

struct GroupIterator {
    ObjectSource* regions = nullptr;
    int region = 0; // 0: none left
    std::shared_ptr<FragmentGroupList> groups;
    std::list<FragmentGroupRecord>::iterator position;
};

// NotNow: words must be finished first, to free span cells.
namespace GroupStep {
enum { Delivered = 0, NotNow = -1, RegionEnd = -4, End = -6 };
}

void Grp_IterInit(GroupIterator&, ObjectSource&);
int Grp_IterNext(GroupIterator&); // a GroupStep

// While on, regions keep their groups when the iterator leaves them.
void Grp_KeepGroupsOn();
void Grp_KeepGroupsOff();

// Takes a span cell for every run: there must be enough of them.
ScanFragment* Grp_NewScanFragment(FragmentRecord&, int region);

#pragma once

// Hands the line candidates of one region after another to the line code, as chains of scan fragments.

#include "engine/ObjectSource.h"
#include "fragments/RegionGroups.h"
#include "fragments/ScanFragment.h"
#include "lines/flow/Supply.h"

class GroupingPass;

struct GroupIterator {
    ObjectSource* regions = nullptr;
    int region = 0; // 0: none left
    std::shared_ptr<FragmentGroupList> groups;
    std::list<FragmentGroupRecord>::iterator position;
    int partOf = 0;                         // as the number of an item before it; see TextLine
    std::shared_ptr<GroupingPass> grouping; // finds the region's lines in place of the groups
};

void Grp_IterInit(GroupIterator&, ObjectSource&);
// Delivers one candidate as a raw line.
Supply Grp_IterNext(GroupIterator&);

// While on, regions keep their groups when the iterator leaves them.
void Grp_KeepGroupsOn();
void Grp_KeepGroupsOff();

// Takes a span cell for every run: there must be enough of them.
ScanFragment* Grp_NewScanFragment(FragmentRecord&, int region);

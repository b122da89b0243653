#pragma once

// Hands the line candidates of one region after another to the line code, as chains of scan fragments.

#include "engine/control/ObjectSource.h"
#include "fragments/RegionGroups.h"
#include "fragments/ScanFragment.h"

struct GroupIterator {
    ObjectSource* regions = nullptr;
    int region = 0;
    std::shared_ptr<FragmentGroupList> groups;
    std::list<FragmentGroupRecord>::iterator position;
    int refusals = 0; // of span cells, in a row
    bool finished = true;
};

// What Grp_IterNext answers.
namespace GroupStep {
enum { Delivered = 0, NotNow = -1, RegionEnd = -4, End = -6 };
}

void Grp_IterInit(GroupIterator&, ObjectSource&);
int Grp_IterNext(GroupIterator&);

// While on, regions keep their groups after these were handed over.
void Grp_KeepGroupsOn();
void Grp_KeepGroupsOff();

ScanFragment* Grp_NewScanFragment(FragmentRecord&, int region);

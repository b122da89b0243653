// Plain answers for what the fragments do not do yet.

#include "fragments/GroupIterator.h"
#include "fragments/RunScanner.h"

// No region has any line candidates.
const GroupLimits& groupLimits() {
    static const GroupLimits none{};
    return none;
}
void Grp_PageSetup() {}
void Grp_ClearReady() {}
void Grp_ClearAllRegionGroups() {}
void Grp_ClearRegionGroups(int) {}
std::shared_ptr<FragmentGroupList> Grp_GetRegionFragmentGroups(int) { return std::make_shared<FragmentGroupList>(); }
void Grp_MarkSeparatedFragments(int) {}
void Grp_IterInit(GroupIterator&, ObjectSource&) {}
int Grp_IterNext(GroupIterator&) { return GroupStep::End; }
void Grp_KeepGroupsOn() {}
void Grp_KeepGroupsOff() {}

// No runs, no fragments.
void Frag_CreatePools() {}
void Frag_SetJoinGap(int) {}
void Frag_SetFetchRetries(int) {}
void Frag_InitScanState(FragmentScanState& state, bool) { state = {}; }
void Frag_SetScanPair(int, int, FragmentScanState&) {}
int Frag_ScanNext(ScanFragment*& fragment, FragmentScanState&, SpanSupply&) {
    fragment = nullptr;
    return ScanEnd::UsedUp;
}
int Frag_MinPosInGroup(const FragmentScanState&) { return -1; }
void Frag_DestroyFragment(ScanFragment*) {}
void Frag_FreeFrontList(FragmentScanState&) {}

// Plain answers for what the fragments do not do yet.

#include "fragments/DKDecomposer.h"
#include "fragments/RunScanner.h"
#include "fragments/pictures/PictureTextSplit.h"
#include "fragments/strips/FragmentGrouper.h"

// Every region is text throughout.
bool SplitZoneFragments(int, OCR::FragmentVector&, OCR::FragmentVector&) { return false; }

// Strokes that run through letters stay with them.
void DKDecomposer::ReanalyseFragments(OCR::FragmentVector& zoneFragments) {
    mainList.assign(zoneFragments.begin(), zoneFragments.end());
    zoneFragments.clear();
}
void DKDecomposer::SplitWideFragments() {}

// All lines are straight.
bool FragmentGrouper::TryGroup() { return false; }

// No runs, no fragments.
void Frag_SetJoinGap(int) {}
void Frag_SetFetchRetries(int) {}
void Frag_InitScanState(FragmentScanState& state, bool) { state = {}; }
void Frag_SetScanPair(int, int, FragmentScanState&) {}
int Frag_ScanNext(ScanFragment*& fragment, FragmentScanState&, SpanSupply&) {
    fragment = nullptr;
    return ScanEnd::UsedUp;
}
int Frag_MinPosInGroup(const FragmentScanState&) { return -1; }
void Frag_FreeFrontList(FragmentScanState&) {}

// Plain answers for what other rooms call and lines does not do yet.

#include "fragments/SpanCell.h"
#include "lines/LineMeasures.h"
#include "lines/Lines.h"
#include "lines/PageLimits.h"
#include "lines/ReadingDecisions.h"
#include "lines/RuleLists.h"
#include "lines/Segmentation.h"
#include "lines/SpanStore.h"
#include "lines/TemplateStore.h"
#include "lines/WordFeed.h"
#include "lines/Words.h"

SpanPool& spanPool() {
    static SpanPool pool;
    return pool;
}
SpanCell* SpanPool::take() { return nullptr; }
void SpanPool::give(SpanCell*) {}
void SpanPool::giveChain(SpanCell*, SpanCell*) {}
int SpanPool::freeCells() { return 0; }
int Ln_EnsureFreeSpans(int& status, int) {
    status = -1;
    return 0;
}
const PageLimits& pageLimits() {
    static const PageLimits none{};
    return none;
}
void Ln_NewLineWithWordchunk(ScanFragment*, bool, const GroupStats*) {}
void Ln_AddRule(RuleSegment*) {}
bool Ln_ScanRegionForRules(ScanFragment*, int, ScanFragment*&) { return false; }
int Ln_ComputeMetrics(const WordChunk*, const WordChunk*, LineMetrics&) { return 0; }
bool Wc_RegionHasWordBefore(int, int) { return false; }
void Ln_SeedEstimate(TextLine&, const Estimate&) {}
void Wc_Destroy(WordChunk*) {}
SChunk* Wc_FirstSChunk(const WordChunk* word) { return word ? word->schunks : nullptr; }
int Wc_CountFragments(const WordChunk*) { return 0; }
int Wd_DecidePointOrComma(SChunk&) { return 0; }
int Wd_ResolveIl1Shape(SChunk&, bool) { return 0; }
void Wc_SegmentByFragmentGroups(WordChunk&, int) {}
int Mpd_CheckCharacter(SChunk&, const WordChunk&, int, int) { return 0; }
void Mpd_FreeTemplate(MpdTemplate*) {}
uint32_t Mpd_Stamp() { return 0; }

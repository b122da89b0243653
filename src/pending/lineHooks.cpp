// Without lines and words there is nothing to prepare, to count or to let go of.

#include "lines/LaterPasses.h"
#include "lines/Lines.h"
#include "lines/PageLimitSetup.h"
#include "lines/ReadingDecisions.h"
#include "lines/RuleLists.h"
#include "lines/SpanStore.h"
#include "lines/TemplateStore.h"
#include "lines/WordFeed.h"
#include "lines/WordPasses.h"
#include "lines/Words.h"

// Nothing is registered; 0 is also what Est_RegisterPools returns once its pools are made.
int Ln_RegisterPools() { return 0; }
void Ln_ReleaseAllLines() {}
void Ln_ResetState() {}
void Ln_GroupingPageLimits(int, int) {}
void Ln_PunctuationPassReset() {}

int Wc_RegisterPool() { return 0; }
void Wc_PageStart() {}
void Wc_ResetState() {}
// The source is dropped, so no candidates are ever asked for from here.
void Wc_SetCandidateSource(CandidateSource) {}

int Wd_InitPassState() { return 0; }
void Wd_ResetPassState() {}
void Wd_SetRoundLimit() {}
void Wd_InitLookalikeTable() {}
void Wd_OrientationVoteReset() {}

int Mpd_RegisterPools() { return 0; }
// Accepts any three values and keeps none of them.
bool Mpd_SelectStore(int, int, int) { return true; }
void Mpd_EndPage() {}
void Mpd_ReleasePage() {}
void Mpd_EndSession() {}

bool Ln_AllocSpanBlock(int, int) { return true; } // nobody takes cells from it
void Ln_ResetSpanPool() {}

// Null is the empty list and agrees with the count of 0 below. Whoever fills the list has to
// change the count with it.
const RuleSegment* Ln_HorizontalStrokes() { return nullptr; }
int Ln_CountHorizontalStrokes() { return 0; }
int Ln_CountVerticalStrokes() { return 0; }
void Ln_FreeRuleLists() {}
void Ln_RulePageStart() {}

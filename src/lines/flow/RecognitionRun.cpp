#include "lines/flow/RecognitionRun.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "lines/flow/LaterPasses.h"
#include "text/PendingWords.h"

namespace {
RecognitionRun* current = nullptr;
}

RecognitionRun& currentRun() { return *current; }

PageLore& pageLore() { return current->lore; }

RecognitionRun::RecognitionRun(ObjectSource& regions) : vote(Wd_StartOrientationVote()) {
    Lang_ResetActiveRegion();
    Grp_IterInit(candidates, regions);
    feed.source = [this] { return Grp_IterNext(candidates); };
    Eng_SetFlags(Engine::Recognising);
    current = this;
}

RecognitionRun::~RecognitionRun() {
    forgetPendingWords();
    Eng_ClearFlags(Engine::Recognising);
    current = nullptr;
}

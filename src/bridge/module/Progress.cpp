#include "bridge/module/Progress.h"

#include "bridge/module/BridgeLog.h"
#include "control/EngineApi.h"
#include "engine/EngineState.h"
#include "engine/Interaction.h"

#include <algorithm>
#include <chrono>

namespace {

using Clock = std::chrono::steady_clock;

struct ProgressState {
    ProgressRecord record;
    ProgressPhase phase = ProgressPhase::BeforeRecognition;
    int reports = 0;
    Clock::time_point told;
    ProgressCallback callback = nullptr;
    void* context = nullptr;
    bool wantsStop = false, endsUpsideDown = false;
};
ProgressState progress;
int lastPercentage = 0; // survives the page

int percentageNow() {
    switch (progress.phase) {
    case ProgressPhase::BeforeRecognition: return std::min(progress.reports / 5, 10);
    case ProgressPhase::Recognition: return std::min(10 + progress.reports / 15, 90);
    case ProgressPhase::WritingText: return std::min(90 + progress.reports / 10, 99);
    }
    return progress.record.percentage;
}

int tellHost() {
    if (!progress.callback) return 0;
    const int answer = progress.callback(&progress.record, progress.context);
    progress.told = Clock::now();
    return answer;
}

// So that it can stop a page whose percentage stands still.
bool waitsLong() {
    constexpr std::chrono::milliseconds longest(100);
    return progress.callback && Clock::now() - progress.told > longest;
}

}

void startProgress(ProgressCallback callback, void* context) {
    progress = {};
    progress.callback = callback;
    progress.context = context;
    progress.wantsStop = tellHost() != 0;
}

void enterPhase(ProgressPhase phase) {
    progress.phase = phase;
    progress.reports = 0;
}

void endWhenUpsideDown(bool ends) { progress.endsUpsideDown = ends; }
bool isUpsideDown() { return Eng_GetState(State::TurnedVote) == LettersStand::UpsideDown; }

void finishProgress() {
    progress.record.percentage = 100;
    progress.wantsStop |= tellHost() != 0;
}

void C_interact(Interaction what) {
    if (const LogContext log("C_interact", "Quorvex"); log) LogEnter(log, "%d", int(what));
    if (what != Interaction::Progress) return;
    if (progress.wantsStop) {
        D_Interrupt(); // each run over the page forgets it at its end
        return;
    }
    const bool mayEnd = progress.endsUpsideDown && progress.phase == ProgressPhase::Recognition;
    if (mayEnd && isUpsideDown()) D_Interrupt();
    ++progress.reports;
    const int percentage = std::max(percentageNow(), progress.record.percentage); // never falls
    if (percentage == lastPercentage && !waitsLong()) return;
    progress.record.percentage = lastPercentage = percentage;
    if (tellHost() == 0) return;
    progress.wantsStop = true;
    D_Interrupt();
}

bool hostWantsStop() { return progress.wantsStop; }

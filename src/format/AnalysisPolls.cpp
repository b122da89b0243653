/*
 * Counts progress reports to the host and goes silent after 100 until restarted.
 */
#include "format/AnalysisPolls.h"

#include "engine/Interaction.h"

namespace {
int polls = 0;
}

void restartPolls() { polls = 0; }

void pollInAnalysis() {
    constexpr int whole = 100;
    if (polls >= whole) return;
    polls++;
    Eng_Interact(Interaction::Progress);
}

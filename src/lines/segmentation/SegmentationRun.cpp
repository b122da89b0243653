#include "lines/Segmentation.h"
bool Wc_IsSegmenting() { return isSegmenting; }

bool mayHideLetters(const WordChunk& word) {
    constexpr int readsBadly = 400;
    const int letterWidth = word.line ? word.line->metrics.charWidth : 0;
    for (const SChunk* chunk = word.schunks; chunk && letterWidth; chunk = chunk->next)
        if (bestScore(*chunk) < readsBadly && 2 * Box_Width(chunk->box) >= 3 * letterWidth) return true;
    return false;
}

void Wc_SegmentByFragmentGroups(WordChunk& word, int mode) {
    if (!word.fragments || Box_Width(word.box) < pageLimits().smallestRuleWidth) return;
    const SegmentingNow now;
    Lattice lattice{.word = word, .mode = mode};
    if (!Wc_BuildSegmentationContext(lattice)) return;
    if (mode == 1) word.passFlags |= Pass::Segmented;
    if (Wc_BuildCutPositions(lattice)) Wc_WorkAgenda(lattice);

    for (SChunk* chunk : lattice.kept) chunk->flags &= ~uint32_t(Chunk::Chosen);
    const std::vector<SChunk*> chosen = Wc_ApplyBestPath(lattice);
    for (SChunk* chunk : chosen) chunk->flags |= Chunk::Chosen;
    link(word, chosen);
    Wc_FreeSegmentationContext(lattice);
}

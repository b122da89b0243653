#include "fragments/ScanFragmentPool.h"

#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"

RecordPool<ScanFragment>& scanFragmentPool() {
    static RecordPool<ScanFragment> pool{};
    return pool;
}

void Frag_CreatePools() { scanFragmentPool().create("fragment", Lifetime::Page | Lifetime::Recognition, 70); }

ScanFragment* newScanFragment(const Box& box, int ink, int region) {
    const PageLimits& limits = pageLimits();
    ScanFragment* fragment = scanFragmentPool().take();
    fragment->box = box;
    fragment->ink = ink;
    fragment->region = region;
    if (box.bottom - box.top >= limits.smallestTextHeight && box.right - box.left >= limits.smallestLetterWidth)
        fragment->flags = FragFlag::TextSized;
    return fragment;
}

void appendCell(ScanFragment& fragment, SpanCell* cell) {
    cell->prev = fragment.lastCell;
    cell->next = nullptr;
    (fragment.lastCell ? fragment.lastCell->next : fragment.firstCell) = cell;
    fragment.lastCell = cell;
}

void Frag_DestroyFragment(ScanFragment* fragment) {
    if (!fragment) return;
    if (fragment->firstCell) spanPool().giveChain(fragment->firstCell, fragment->lastCell);
    scanFragmentPool().give(fragment);
}

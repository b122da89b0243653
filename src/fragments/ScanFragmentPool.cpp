#include "fragments/ScanFragmentPool.h"

#include "fragments/RunScanner.h"

RecordPool<ScanFragment>& scanFragmentPool() {
    static RecordPool<ScanFragment> pool{};
    return pool;
}

void Frag_CreatePools() { scanFragmentPool().create("fragment", Lifetime::Page | Lifetime::Recognition, 70); }

void Frag_DestroyFragment(ScanFragment* fragment) {
    if (!fragment) return;
    if (fragment->firstCell) spanPool().giveChain(fragment->firstCell, fragment->lastCell);
    scanFragmentPool().give(fragment);
}

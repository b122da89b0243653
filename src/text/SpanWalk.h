#pragma once

#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"

// Calls use(span) for every run of the fragment, from the top row down.
template<class Use> void forEachSpan(const ScanFragment& fragment, Use use) {
    for (const SpanCell* span = fragment.firstCell; span; span = span == fragment.lastCell ? nullptr : span->next)
        use(*span);
}

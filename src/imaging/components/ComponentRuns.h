#pragma once

// The runs of one component while it grows.

#include "imaging/components/ConnectedComponents.h"

#include <memory>
#include <vector>

// Runs in reverse reading order, apart from the places where another chain was taken over.
struct RunChain {
    IpRun *first = nullptr, *last = nullptr;
    bool isInOrder = true;

    void putFirst(IpRun* run);
    void takeOver(const RunChain& other); // joins two chains without a walk
    void putInOrder(int topRow, int bottomRow);
};

// Keeps the runs of finished components for the next ones.
class RunStore {
public:
    IpRun* take(ColumnSpan span, int row);
    void give(const RunChain&);
    void reset(); // all runs are free again

private:
    std::vector<std::unique_ptr<IpRun[]>> blocks_;
    size_t takenFromBlocks_ = 0;
    IpRun* free_ = nullptr;
};

inline void RunChain::putFirst(IpRun* run) {
    run->next = first;
    first = run;
    if (!last) last = run;
}

inline constexpr size_t runsPerBlock = 4096;

inline IpRun* RunStore::take(ColumnSpan span, int row) {
    IpRun* run = free_;
    if (run) {
        free_ = run->next;
    } else {
        if (takenFromBlocks_ == blocks_.size() * runsPerBlock)
            blocks_.push_back(std::make_unique<IpRun[]>(runsPerBlock));
        run = &blocks_[takenFromBlocks_ / runsPerBlock][takenFromBlocks_ % runsPerBlock];
        takenFromBlocks_++;
    }
    *run = {nullptr, span.first, span.last, row};
    return run;
}

inline void RunStore::give(const RunChain& chain) {
    if (!chain.first) return;
    chain.last->next = free_;
    free_ = chain.first;
}

inline void RunStore::reset() {
    takenFromBlocks_ = 0;
    free_ = nullptr;
}

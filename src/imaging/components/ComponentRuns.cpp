/*
 * Joins chains of runs end to end in constant time and leaves the sorting, where a join broke the
 * order, to one later call.
 */
#include "imaging/components/ComponentRuns.h"

#include <algorithm>
#include <utility>

namespace {

bool comesLater(const IpRun& a, const IpRun& b) { return std::pair(a.row, a.first) > std::pair(b.row, b.first); }

} // namespace

void RunChain::takeOver(const RunChain& other) {
    // A copy, because first and last change below while front and back are still read. Both chains
    // need at least one run.
    const RunChain mine = *this;
    const bool mineFirst = comesLater(*mine.first, *other.first);
    const RunChain& front = mineFirst ? mine : other;
    const RunChain& back = mineFirst ? other : mine;
    front.last->next = back.first;
    first = front.first;
    last = back.last;
    // Rows 9 to 6 joined with rows 5 to 2 stay in order; joined with rows 7 to 2 they do not.
    isInOrder = front.isInOrder && back.isInOrder && comesLater(*front.last, *back.first);
}

// Deals the runs out to their rows, sorts each row and links them again from the top row down.
void RunChain::putInOrder(int topRow, int bottomRow) {
    if (isInOrder) return;
    // The row indexes this table, so each run must lie within topRow to bottomRow.
    std::vector<IpRun*> rows(bottomRow - topRow + 1);
    for (IpRun *run = first, *next; run; run = next) {
        next = run->next;
        run->next = std::exchange(rows[run->row - topRow], run);
    }
    const auto startsBefore = [](const IpRun* a, const IpRun* b) { return a->first < b->first; };
    std::vector<IpRun*> runsOfRow;
    first = last = nullptr;
    for (IpRun* row : rows) {
        runsOfRow.clear();
        for (IpRun* run = row; run; run = run->next) runsOfRow.push_back(run);
        std::sort(runsOfRow.begin(), runsOfRow.end(), startsBefore);
        // Prepending in reading order puts the last run of the bottom row in front.
        for (IpRun* run : runsOfRow) putFirst(run);
    }
    isInOrder = true;
}

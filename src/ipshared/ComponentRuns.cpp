/*
 * Holds runs as a linked chain from the latest to the earliest, by row and then by first column.
 * Chains are joined by relinking, without copying a run, and isInOrder remembers whether sorting
 * can be skipped.
 */
#include "ipshared/ComponentRuns.h"

#include <utility>

namespace {

bool comesLater(const IpRun& a, const IpRun& b) { return std::pair(a.row, a.first) > std::pair(b.row, b.first); }

// Cuts off the part that is in order, and returns the rest.
IpRun* cutAfterOrder(IpRun* run) {
    while (run->next && comesLater(*run, *run->next)) run = run->next;
    return std::exchange(run->next, nullptr);
}

IpRun* merged(IpRun* a, IpRun* b) {
    IpRun* first = nullptr;
    IpRun** end = &first;
    while (a && b) {
        // A reference to a or b itself, so that moving it on below shortens the list the run came
        // from.
        IpRun*& later = comesLater(*a, *b) ? a : b;
        *end = later;
        end = &later->next;
        later = later->next;
    }
    *end = a ? a : b;
    return first;
}

} // namespace

// Neither chain may be empty. The copy is needed because back.first is still read after first has
// been overwritten.
void RunChain::takeOver(const RunChain& other) {
    const RunChain mine = *this;
    const bool mineFirst = comesLater(*mine.first, *other.first);
    const RunChain& front = mineFirst ? mine : other;
    const RunChain& back = mineFirst ? other : mine;
    front.last->next = back.first;
    first = front.first;
    last = back.last;
    isInOrder = front.isInOrder && back.isInOrder && comesLater(*front.last, *back.first);
}

// Merges neighbouring ordered parts until one is left.
void RunChain::putInOrder() {
    if (isInOrder) return;
    std::vector<IpRun*> parts;
    for (IpRun* rest = first; rest;) {
        parts.push_back(rest);
        rest = cutAfterOrder(rest);
    }
    // Each round halves the number of parts: 5 become 3, then 2, then 1.
    while (parts.size() > 1) {
        size_t count = 0;
        for (size_t i = 0; i < parts.size(); i += 2)
            parts[count++] = i + 1 < parts.size() ? merged(parts[i], parts[i + 1]) : parts[i];
        parts.resize(count);
    }
    first = parts.front();
    for (last = first; last->next;) last = last->next;
    isInOrder = true;
}

#pragma once

// How often each value was met.

#include <cstddef>
#include <vector>

struct ValueCount {
    int value, count;
};

class ValueCounts {
public:
    void add(int value, int times = 1);
    void remove(int value, int times);

    bool empty() const { return entries.empty(); }
    int total() const { return sum; }
    int largest() const { return entries.empty() ? -1 : entries.back().value; }
    const std::vector<ValueCount>& values() const { return entries; } // ascending

    int above(int value) const;

    // Walks up while the next value is within the limit and little more than half of all lie behind. The place reached.
    size_t medianPlace(int limit) const;
    int median(int limit) const { return entries.empty() ? 0 : entries[medianPlace(limit)].value; }

    // The most that a value and its neighbours within 1 have together.
    int peak() const;

private:
    std::vector<ValueCount> entries;
    int sum = 0;
};

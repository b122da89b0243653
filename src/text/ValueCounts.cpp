#include "text/ValueCounts.h"

#include <algorithm>

namespace {

auto lowerBound(std::vector<ValueCount>& entries, int value) {
    return std::lower_bound(entries.begin(), entries.end(), value,
                            [](const ValueCount& entry, int wanted) { return entry.value < wanted; });
}

} // namespace

void ValueCounts::add(int value, int times) {
    if (times <= 0) return;
    const auto place = lowerBound(entries, value);
    if (place != entries.end() && place->value == value)
        place->count += times;
    else
        entries.insert(place, {value, times});
    sum += times;
}

void ValueCounts::remove(int value, int times) {
    const auto place = lowerBound(entries, value);
    if (place == entries.end() || place->value != value) return;
    times = std::min(times, place->count);
    place->count -= times;
    sum -= times;
    if (place->count == 0) entries.erase(place);
}

int ValueCounts::above(int value) const {
    int count = 0;
    for (auto entry = entries.rbegin(); entry != entries.rend() && entry->value > value; ++entry) count += entry->count;
    return count;
}

size_t ValueCounts::medianPlace(int limit) const {
    const int middle = (sum + 1) / 2 + (sum + 1) / 16;
    size_t place = 0;
    int passed = entries.empty() ? 0 : entries[0].count;
    while (place + 1 < entries.size() && entries[place + 1].value <= limit && passed <= middle) {
        passed += entries[++place].count;
    }
    return place;
}

int ValueCounts::peak() const {
    int most = 0;
    for (size_t i = 0; i < entries.size(); ++i) {
        int count = entries[i].count;
        if (i > 0 && entries[i - 1].value == entries[i].value - 1) count += entries[i - 1].count;
        if (i + 1 < entries.size() && entries[i + 1].value == entries[i].value + 1) count += entries[i + 1].count;
        most = std::max(most, count);
    }
    return most;
}

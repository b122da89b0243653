#include "layout/zones/ZoneNode.h"

namespace {

constexpr int atEdge = 20;

struct Samples {
    int64_t sum = 0, squares = 0, count = 0;

    void add(int value) {
        sum += value;
        squares += int64_t{value} * value;
        ++count;
    }
    int64_t variance() const {
        if (count < 2) return count - 1;
        return squares / (count - 1) - sum * sum / ((count - 1) * count);
    }
};

struct Measures {
    Samples left, leftAfterFirst, right, centre, wordCount, continuationLeft, breakRight, firstSpace, lastSpace;
};

void measureNeighbours(const ZoneNode& node, size_t place, Measures& all, ZoneLineStats& stats) {
    const ZoneLine& line = node.lines[place];
    const ZoneLine* before = place ? &node.lines[place - 1] : nullptr;
    const ZoneLine* after = place + 1 < node.lines.size() ? &node.lines[place + 1] : nullptr;
    const int lineEnd = line.words.back().end;
    if (before && !before->words.empty() && line.left - node.box.left < atEdge &&
        node.box.right - before->words.back().end < atEdge)
        all.continuationLeft.add(line.left);
    if (!after || after->words.empty()) return;
    const Stretch& next = after->words.front();
    if (next.start - node.box.left < atEdge) all.breakRight.add(lineEnd);
    stats.fitting += next.end - next.start < node.box.right - lineEnd;
}

void measureWords(const ZoneLine& line, Measures& all, ZoneLineStats& stats) {
    const int start = line.words.front().start, end = line.words.back().end;
    if (all.left.count) all.leftAfterFirst.add(start);
    all.left.add(start);
    all.right.add(end);
    all.centre.add((start + end) >> 1);
    all.wordCount.add(int(line.words.size()));
    stats.words += int(line.words.size());
    stats.extent += end - start;
    for (size_t i = 1; i < line.words.size(); ++i) stats.white += line.words[i].start - line.words[i - 1].end;
}

ZoneLineStats measure(const ZoneNode& node) {
    ZoneLineStats stats{};
    Measures all;
    int heights = 0;
    for (size_t i = 0; i < node.lines.size(); ++i) {
        const ZoneLine& line = node.lines[i];
        heights += line.row - line.topRow;
        all.firstSpace.add(line.spaces.empty() ? node.box.left : line.spaces.front().end);
        all.lastSpace.add(line.spaces.empty() ? node.box.right : line.spaces.back().start);
        if (line.words.empty()) continue;
        measureWords(line, all, stats);
        measureNeighbours(node, i, all, stats);
    }
    const int64_t fewest = all.left.count / 2; // as many lines have to agree
    stats.left = all.left.variance();
    stats.leftAfterFirst = all.left.count > 2 ? all.leftAfterFirst.variance() : -1;
    stats.right = all.right.variance();
    stats.centre = all.centre.variance();
    stats.wordCount = all.wordCount.variance();
    stats.continuationLeft = all.continuationLeft.count > fewest ? all.continuationLeft.variance() : -1;
    stats.breakRight = all.breakRight.count > fewest ? all.breakRight.variance() : -1;
    stats.firstSpace = all.firstSpace.variance();
    stats.lastSpace = all.lastSpace.variance();
    stats.meanHeight = node.lines.empty() ? 0 : heights / int(node.lines.size());
    return stats;
}

} // namespace

const ZoneLineStats& ZoneNode::stats() {
    if (!stats_) stats_ = measure(*this);
    return *stats_;
}

#include "lines/segmentation/ChunkBorders.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkProfiles.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <climits>

namespace {

// Follows the gap between two contours that touch or reach over one another.
class BorderWalk {
public:
    BorderWalk(const Lattice& lattice, const SChunk& left, const SChunk& right)
        : word(lattice.word.box), left(left), right(right), endsOfLeft(Blob_RowExtremes(left)),
          startsOfRight(Blob_RowExtremes(right)),
          lowest(std::max(std::min(left.box.left, right.box.left) - 1, word.left)),
          highest(std::min(std::max(left.box.right, right.box.right) + 1, word.right)) {}

    int narrowestGap = INT_MAX; // in rows where both have ink

    std::vector<int> walk(int middle, bool returnsToMiddle) {
        std::vector<int> path;
        int column = middle;
        for (int row = word.top; row <= word.bottom; ++row) {
            if (returnsToMiddle) column = middle;
            column = pass(row, column);
            path.push_back(std::clamp(column, word.left, word.right) - word.left);
        }
        return path;
    }

    // Whether the right one stands clear of the left one's columns, down to where letters end.
    bool isClear() const {
        const int last = std::min(right.box.bottom, left.box.bottom + 2 * Box_Height(left.box));
        for (int row = right.box.top; row <= last; ++row) {
            const InkExtent& extent = startsOfRight[size_t(row - right.box.top)];
            if (!extent.hasInk() || extent.min < left.box.left) return false;
        }
        return true;
    }

private:
    const Box& word;
    const SChunk &left, &right;
    const std::vector<InkExtent> endsOfLeft, startsOfRight;
    const int lowest, highest;

    static bool covers(const SChunk& chunk, int row) { return row >= chunk.box.top && row <= chunk.box.bottom; }
    int endOfLeft(int row) const {
        const InkExtent& extent = endsOfLeft[size_t(row - left.box.top)];
        return extent.hasInk() ? extent.max : left.box.left;
    }
    int startOfRight(int row) const {
        const InkExtent& extent = startsOfRight[size_t(row - right.box.top)];
        return extent.hasInk() ? extent.min : right.box.right;
    }

    int pass(int row, int column) {
        const bool hasLeft = covers(left, row), hasRight = covers(right, row);
        const int end = hasLeft ? endOfLeft(row) : 0, start = hasRight ? startOfRight(row) : 0;
        if (hasLeft && hasRight) {
            narrowestGap = std::min(narrowestGap, start - end);
            if (end + 1 == start) return start;
        }
        if (hasLeft && column <= end) return std::min(end + 1, highest);
        if (hasRight && column >= start) return std::max(start - 1, lowest);
        return column;
    }
};

}

std::unique_ptr<CutPosition> Wc_CutBetweenChunks(const Lattice& lattice, const SChunk& left, const SChunk& right,
                                                 BorderCut kind) {
    const int cleanGap = std::max({lattice.letterWidth / 4, lattice.gapBound, 1});
    const int middle = (left.box.right + right.box.left) / 2, gap = right.box.left - left.box.right - 1;
    const Box& word = lattice.word.box;
    int distance = std::min(gap, cleanGap);
    std::vector<int> path;
    if (gap >= 1) {
        path.assign(size_t(lattice.ink.height), std::clamp(middle, word.left, word.right) - word.left);
    } else {
        BorderWalk border(lattice, left, right);
        if (kind == BorderCut::OfSmallPiece && !lattice.isItalic && !border.isClear()) return nullptr;
        path = border.walk(middle, kind == BorderCut::OfChunks);
        distance = std::min(border.narrowestGap, cleanGap);
    }
    const bool readsOne = bestScore(left) > readsWell || bestScore(right) > readsWell;
    const int score = 850 + distance * 100 / cleanGap + (readsOne ? 50 : 0);
    return Wc_NewCutPosition(std::clamp(score, 0, surePlace), std::move(path));
}

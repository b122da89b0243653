/*
 * Measures how far the four ends of a stroke stick out beyond its straight middle. The outermost
 * ink of each row gives a left and a right edge, a line is fitted to the middle third of both, and
 * the top and bottom quarters are compared with those lines. Each end is then judged against the
 * largest of the four reaches, so proportions decide and not the size of the print. An edge
 * without a straight middle gives no answer.
 */
#include "classify/StrokeEnds.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkProfiles.h"
#include "text/LeastSquares.h"
#include "text/SChunk.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

constexpr int tallestStroke = 1024;

FittedLine leastSquares(const std::vector<int>& edge, const std::vector<int>& rows) {
    LeastSquares samples;
    for (int row : rows) samples.add(row, edge[row]);
    return samples.line();
}

// A line along the middle third of the edge. Rows that leave it are dropped twice at most, as long as enough remain.
std::optional<FittedLine> fitMiddle(const std::vector<int>& edge) {
    const int height = int(edge.size());
    std::vector<int> rows;
    for (int row = height / 3; row < height - height / 3; ++row) rows.push_back(row);
    // At 40 rows the middle third has 14, from 13 to 26, and 10 of them must be left after
    // dropping.
    const size_t least = size_t(std::max(height / 4, 4));
    if (rows.size() < 4) return {};
    for (int round = 0;; ++round) {
        const FittedLine line = leastSquares(edge, rows);
        const size_t before = rows.size();
        std::erase_if(rows, [&](int row) { return std::abs(edge[row] - line.at(row)) > 1; });
        if (rows.size() == before) return line;
        if (round == 2 || rows.size() < least) return {};
    }
}

// How far the edge leaves the line outwards, at the farthest row.
int farthest(const std::vector<int>& edge, const FittedLine& line, int from, int to, int outwards) {
    // Starting at 0 makes an end that draws back inwards count as flat.
    double most = 0;
    for (int row = from; row < to; ++row) most = std::max(most, outwards * (edge[row] - line.at(row)));
    return int(std::lround(most));
}

StrokeEnd endOf(int reach, int largest) {
    // With a largest reach of 4, a reach of 1 is plain, 2 is faint and 3 is a serif. If no end
    // reaches beyond 1, they are all plain.
    if (largest <= 1 || 2 * reach < largest) return StrokeEnd::Plain;
    return 2 * reach > largest ? StrokeEnd::Serif : StrokeEnd::Faint;
}

} // namespace

std::optional<StrokeEnds> strokeEnds(const SChunk& chunk) {
    const int height = Box_Height(chunk.box);
    if (height < 1 || height > tallestStroke) return {};
    std::vector<int> left, right;
    for (const InkExtent& row : Blob_RowExtremes(chunk)) {
        if (!row.hasInk()) return {};
        left.push_back(row.min);
        right.push_back(row.max);
    }

    const std::optional<FittedLine> leftLine = fitMiddle(left), rightLine = fitMiddle(right);
    if (!leftLine || !rightLine) return {};
    const int quarter = std::max(height / 4, 1);
    const int topLeft = farthest(left, *leftLine, 0, quarter, -1);
    const int topRight = farthest(right, *rightLine, 0, quarter, 1);
    const int bottomLeft = farthest(left, *leftLine, height - quarter, height, -1);
    const int bottomRight = farthest(right, *rightLine, height - quarter, height, 1);
    const int largest = std::max({topLeft, topRight, bottomLeft, bottomRight});
    return StrokeEnds{endOf(topLeft, largest), endOf(topRight, largest), endOf(bottomLeft, largest),
                      endOf(bottomRight, largest)};
}

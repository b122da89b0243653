/*
 * Measures how far the ink lies behind a line stretched round the letter. The line is found first,
 * as a left and a right column for each row. Then two walks follow it clockwise, take depths about
 * a pixel apart and spread them over nine bins each. The slopes kept with the line give a walk its
 * heading, and a quarter turn of that heading points into the letter, so the line must be complete
 * before a walk begins.
 */
#include "classify/templates/ConcavityProfile.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <vector>

namespace {

// The line stretched round the letter, by row: where it runs, and by how many columns it moves from row to row.
struct Envelope {
    std::vector<int> first, last;
    // Columns per row in the direction of the walk: downwards on the right, upwards on the left.
    std::vector<float> leftSlope, rightSlope;
};

struct Step {
    float x, y;
};

// Collects depths in the order of the walk. It holds references, so the raster and the envelope
// must outlive it.
class BayWalk {
public:
    BayWalk(const ByteRaster& raster, const Envelope& envelope) : raster(raster), envelope(envelope) {
        depths.reserve(size_t(2 * (raster.width + raster.height)));
    }

    // Looks at the row below too, so `row` must not be the last one.
    void alongRightEdge(int row) {
        edgeStep(row, envelope.last[row], envelope.last[row + 1], {envelope.rightSlope[row], 1});
    }
    // Looks at the row above too, so `row` must be at least 1.
    void alongLeftEdge(int row) {
        edgeStep(row, envelope.first[row], envelope.first[row - 1], {envelope.leftSlope[row], -1});
    }
    void alongTop() { alongRow(0, envelope.first.front(), envelope.last.front()); }
    void alongBottom() { alongRow(raster.height - 1, envelope.last.back(), envelope.first.back()); }

    // Adds the depths up in nine bins, evenly along the walk.
    void intoBins(float* bins) const {
        // With 18 depths each moves on by 0.5, so two fall into each bin. With fewer than nine,
        // some bins stay 0.
        const float binsPerDepth = depths.empty() ? 0 : float(profileBins / 2) / float(depths.size());
        float position = 0;
        for (int depth : depths) {
            // The limit catches a position that rounding has carried up to 9.
            bins[std::min(int(position), profileBins / 2 - 1)] += float(depth);
            position += binsPerDepth;
        }
    }
    int length() const { return int(depths.size()); }

private:
    const ByteRaster& raster;
    const Envelope& envelope;
    std::vector<int> depths;

    void edgeStep(int row, int column, int nextColumn, Step step) {
        // Where the line moves from column 10 to 14 within one row, four samples keep them about a
        // column apart.
        const int samples = std::max(std::abs(column - nextColumn), 1);
        // Only a shortcut: a single sample on ink would give 0 as well.
        if (samples == 1 && raster.row(row)[column])
            depths.push_back(0);
        else
            sampleDepths(row, column, step, samples);
    }

    void alongRow(int row, int from, int to) {
        // The end column gets no sample here, as the next part of the walk starts there.
        if (std::abs(to - from) >= 2) sampleDepths(row, from, {float(to - from), 0}, std::abs(to - from));
    }

    void sampleDepths(int row, int column, Step step, int samples) {
        step = {step.x / float(samples), step.y / float(samples)};
        float x = float(column), y = float(row);
        for (int i = 0; i < samples; ++i, x += step.x, y += step.y) {
            const int nearColumn = std::clamp(int(x), 0, raster.width - 1),
                      nearRow = std::clamp(int(y), 0, raster.height - 1);
            // With y growing downwards, this turn points inward on a clockwise walk: going down
            // the right edge, (0, 1) becomes (-1, 0).
            depths.push_back(raster.row(nearRow)[nearColumn] ? 0 : depthInward(x, y, {-step.y, step.x}));
        }
    }

    // Steps to the ink on the other side of the bay; half of them when the way leads out of the letter instead.
    int depthInward(float x, float y, Step step) const {
        // No cell has this place, so the first one reached is not taken for a repeated one.
        int column = INT_MIN, row = INT_MIN;
        for (int steps = 0;; ++steps) {
            x += step.x;
            y += step.y;
            // A step that stays within its cell still counts towards the depth.
            if (int(x) == column && int(y) == row) continue;
            column = int(x);
            row = int(y);
            // The row is checked before it serves as an index, and the column limits keep the read
            // below inside the raster. The line itself counts as outside, so ink right on the far
            // line gives only half.
            if (row < 0 || row >= raster.height || column <= envelope.first[row] || column >= envelope.last[row])
                return steps / 2;
            // Going left from blank column 9 to ink in column 5 gives 3, the blank cells between
            // them.
            if (raster.row(row)[column]) return steps;
        }
    }
};

struct Stretch {
    int from, to;
};

// The rows from the first to the last that touch the border, and everything between them, touch it afterwards.
Stretch fillBorderStretch(std::vector<int>& edge, int border) {
    // Stays this way round when no row touches the border; then nothing is filled, and the
    // caller's two stretches both cover all rows.
    Stretch stretch{int(edge.size()) - 1, 0};
    for (int row = 0; row < int(edge.size()); ++row) {
        if (edge[row] != border) continue;
        stretch = {std::min(stretch.from, row), row};
    }
    for (int row = stretch.from; row <= stretch.to; ++row) edge[row] = border;
    return stretch;
}

// Stretches the right edge between its outermost rows.
void Cls_RightEnvelope(Envelope& envelope, int from, int to, int width) {
    // Goes from each corner to the row with the largest slope, which leaves no row between them
    // outside the line. Columns 8, 2, 6 give slopes -6 and -1 from the first row, so the third is
    // next and the middle one moves out to 7.
    std::vector<int>& last = envelope.last;
    for (int row = from, next = from; row < to; row = next) {
        // Two rows differ by less than the width, so every slope is larger than this and the outer
        // loop gets on.
        float steepest = float(-width);
        for (int other = row + 1; other <= to; ++other) {
            const float slope = float(last[other] - last[row]) / float(other - row);
            if (slope <= steepest) continue;
            steepest = slope;
            next = other;
        }
        float column = float(last[row]);
        envelope.rightSlope[row] = steepest;
        for (int between = row + 1; between < next; ++between) {
            envelope.rightSlope[between] = steepest;
            column += steepest;
            last[between] = int(column + 0.5f);
        }
    }
}

// The same for the left edge, from the bottom up.
void Cls_LeftEnvelope(Envelope& envelope, int from, int to, int width) {
    // For a row further up and further left both differences are negative, so here too the largest
    // slope leads outward. The sign is turned for storing, as the walk goes up.
    std::vector<int>& first = envelope.first;
    for (int row = from, next = from; row > to; row = next) {
        float steepest = float(-width);
        for (int other = row - 1; other >= to; --other) {
            const float slope = float(first[other] - first[row]) / float(other - row);
            if (slope <= steepest) continue;
            steepest = slope;
            next = other;
        }
        float column = float(first[row]);
        envelope.leftSlope[row] = -steepest;
        for (int between = row - 1; between > next; --between) {
            envelope.leftSlope[between] = -steepest;
            column -= steepest;
            first[between] = int(column + 0.5f);
        }
    }
}

Envelope stretchEnvelope(const ByteRaster& raster) {
    const int height = raster.height, width = raster.width;
    // Blank rows keep these values, each edge as far inside as it can be, so that they never hold
    // the line back.
    Envelope envelope{std::vector<int>(height, width - 1), std::vector<int>(height, 0), std::vector<float>(height),
                      std::vector<float>(height)};
    for (int y = 0; y < height; ++y) {
        const uint8_t* row = raster.row(y);
        int first = 0, last = width - 1;
        while (first < width && !row[first]) ++first;
        if (first == width) continue;
        while (!row[last]) --last;
        envelope.first[y] = first;
        envelope.last[y] = last;
    }
    // This comes before the stretching, because rows at the border cannot move further out. Only
    // the rows above and below them are stretched; between them the slope stays 0.
    const Stretch right = fillBorderStretch(envelope.last, width - 1), left = fillBorderStretch(envelope.first, 0);
    Cls_RightEnvelope(envelope, 0, right.from, width);
    Cls_RightEnvelope(envelope, right.to, height - 1, width);
    Cls_LeftEnvelope(envelope, height - 1, left.to, width);
    Cls_LeftEnvelope(envelope, left.from, 0, width);
    return envelope;
}

// The row of the upper third that lies nearest to the top right corner.
int topRightRow(const Envelope& envelope, int width) {
    const int height = int(envelope.last.size());
    float nearest = float(height);
    int found = 0;
    for (int row = 0; row < height / 3; ++row) {
        // Distance across counts for less than distance down: 8 columns from the edge in row 0
        // make 6, so a row 4 that reaches the edge wins.
        const float across = 0.75f * float(width - 1 - envelope.last[row]);
        const float distance = std::sqrt(across * across + float(row) * float(row));
        if (distance >= nearest) continue;
        nearest = distance;
        found = row;
    }
    return found;
}

// Searches all rows, from the bottom up, and a tie keeps the lower one: 10 columns in at the
// bottom and 8 columns in three rows higher both give 5.
int bottomLeftRow(const Envelope& envelope) {
    const int height = int(envelope.first.size());
    float nearest = float(height);
    int found = height - 1;
    for (int up = 0; up < height; ++up) {
        const float across = 0.5f * float(envelope.first[height - 1 - up]);
        const float distance = std::sqrt(across * across + float(up) * float(up));
        if (distance >= nearest) continue;
        nearest = distance;
        found = height - 1 - up;
    }
    return found;
}

}

std::array<float, profileBins> Cls_EdgeProfiles(const ByteRaster& raster) {
    const int height = raster.height;
    const Envelope envelope = stretchEnvelope(raster);
    const int topRight = topRightRow(envelope, raster.width), bottomLeft = bottomLeftRow(envelope);

    BayWalk down(raster, envelope), up(raster, envelope);
    // Each loop stops where the next part begins, so that the two walks together go round the
    // letter once.
    for (int row = topRight; row < height - 1; ++row) down.alongRightEdge(row);
    down.alongBottom();
    for (int row = height - 1; row > bottomLeft; --row) down.alongLeftEdge(row);
    for (int row = bottomLeft; row > 0; --row) up.alongLeftEdge(row);
    up.alongTop();
    for (int row = 0; row < topRight; ++row) up.alongRightEdge(row);

    std::array<float, profileBins> bins{};
    down.intoBins(bins.data());
    up.intoBins(bins.data() + profileBins / 2);
    const float diagonal = std::sqrt(float(raster.width) * float(raster.width) + float(height) * float(height));
    const int length = down.length() + up.length();
    // Makes a bin the mean depth in half diagonals, if both walks are equally long: a depth of 5
    // all round a raster of 12 by 16, with diagonal 20, gives 0.5. A longer walk weighs more, as
    // both are divided by the common length.
    for (float& bin : bins) bin *= length ? profileBins / (0.5f * diagonal * float(length)) : 0;
    return bins;
}

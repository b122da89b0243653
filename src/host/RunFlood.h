#pragma once

// Pixels that hang together, also by their corners, found run by run.

#include <cstddef>
#include <iterator>
#include <vector>

namespace hostara {

struct PixelRun {
    int y, first, last;
    int from; // the place of the run that it was found beside
};

// take(x, y) says whether the pixel belongs to them, and never says so twice. It is asked of columns beyond the image,
// but of no rows.
void floodRuns(int seedX, int seedY, int height, std::vector<PixelRun>& runs, auto take) {
    int from = 0;
    const auto takeRunsIn = [&](int y, int first, int last) {
        for (int x = first; x <= last; ++x) {
            if (!take(x, y)) continue;
            int start = x;
            while (take(start - 1, y)) --start;
            while (take(x + 1, y)) ++x;
            runs.push_back({y, start, x, from});
        }
    };
    runs.clear();
    takeRunsIn(seedY, seedX, seedX);
    for (; from < std::ssize(runs); ++from) {
        const PixelRun run = runs[size_t(from)], known = runs[size_t(run.from)];
        for (const int y : {run.y - 1, run.y + 1}) {
            if (y < 0 || y >= height) continue;
            const bool isKnown = y == known.y; // it is all taken
            takeRunsIn(y, run.first - 1, isKnown ? known.first - 1 : run.last + 1);
            if (isKnown) takeRunsIn(y, known.last + 1, run.last + 1);
        }
    }
}

}

#pragma once

// Pixels that hang together, also by their corners, found run by run.

#include <cstddef>
#include <vector>

namespace hostara {

struct PixelRun {
    int y, first, last;
};

// take(x, y) says whether the pixel belongs to them, and never says so twice. It is asked of columns beyond the image,
// but of no rows.
void floodRuns(int seedX, int seedY, int height, std::vector<PixelRun>& runs, auto take) {
    const auto takeRunsIn = [&](int y, int first, int last) {
        for (int x = first; x <= last; ++x) {
            if (!take(x, y)) continue;
            int start = x;
            while (take(start - 1, y)) --start;
            while (take(x + 1, y)) ++x;
            runs.push_back({y, start, x});
        }
    };
    runs.clear();
    takeRunsIn(seedY, seedX, seedX);
    for (size_t i = 0; i < runs.size(); ++i) {
        const PixelRun run = runs[i];
        if (run.y > 0) takeRunsIn(run.y - 1, run.first - 1, run.last + 1);
        if (run.y + 1 < height) takeRunsIn(run.y + 1, run.first - 1, run.last + 1);
    }
}

}

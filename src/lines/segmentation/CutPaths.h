#pragma once

// The cheapest ways through the ink of touching letters, from the top row to the bottom. A way costs next to nothing
// between letters, and most where it enters a stroke.

#include <cstdint>
#include <optional>
#include <vector>

struct Lattice;

struct SearchArea {
    int rows;        // from the top
    int first, last; // columns
    int border;      // columns at either end where no path runs, at least 2
    int widestDrift; // how far a path may stray to one side
};

class CutPaths {
public:
    CutPaths(const Lattice&, const SearchArea&);

    struct Path {
        int cost;
        std::vector<int> columns; // one for each row
    };
    // The cheapest path that is left. Those within `apart` columns of it, and in blank columns beside those, are then
    // no longer offered.
    std::optional<Path> Wc_TakeCutPath(int apart);

private:
    struct Cell {
        int cost, drift; // drift: from here back to the column where the path starts
    };
    const Lattice& lattice;
    const SearchArea area;
    const int width, leftmostDrift, rightmostDrift;
    const bool rewardsGaps;
    std::vector<Cell> cells;   // of the row that was searched last
    std::vector<int8_t> steps; // from the row above: -1, 0 or 1 column away
    std::vector<bool> startTaken, endTaken;

    void Wc_FindCutPath();
    void searchRow(int y, const std::vector<Cell>& above, const std::vector<int>& marks);
    bool isBlank(int column) const;
};

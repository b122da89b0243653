#pragma once

#include "repair/PrintedLetters.h"

// The parts of a page that lie at letters, in cells of half a letter's height.
class LetterSurroundings {
public:
    LetterSurroundings(const PrintedLetters&, const hostara::BitImage&);

    bool has(const Box& piece) const { return covered[placeOf(piece.left / cell, piece.top / cell)]; }
    int64_t area() const { return cells * cell * cell; }
    int64_t areaOutside() const { return (int64_t(covered.size()) - cells) * cell * cell; }

private:
    size_t placeOf(int column, int row) const { return size_t(row) * size_t(across) + size_t(column); }
    void cover(const Box&);

    int cell, across, down;
    std::vector<bool> covered;
    int64_t cells = 0;
};

/*
 * Adds matrix products to a target table, in tiles whose sums fit in vector registers. addProduct
 * and addTurnedProduct differ only in the steps they put into Factors; add then goes through bands
 * of the right table's rows, addColumns through the target's rows, and addTile does the
 * arithmetic. The target is added to, never cleared, so the bands' partial sums build up in it.
 */
#include "Tables.h"

#include <algorithm>

namespace maker {

namespace {

constexpr int lanes = 16;
using Lanes [[gnu::vector_size(4 * lanes), gnu::aligned(4), gnu::may_alias]] = float;

// The left factor, as it is or turned.
struct Factors {
    const float* cells;
    // From one row of the result to the next, and from one term of a sum to the next: 5 and 1 for
    // a left table of 3 rows and 5 columns, 1 and 5 when it is turned.
    ptrdiff_t rowStep, step;
};

// Its sums stay in registers.
template<int rows, int groups>
void addTile(const Factors& left, const Table& right, Table& target, int y, int x, int first, int end) {
    Lanes sums[rows][groups] = {};
    const float* factors = left.cells + y * left.rowStep + first * left.step;
    const float* cells = right.row(first) + x;
    for (int i = first; i < end; ++i, factors += left.step, cells += right.columns)
#pragma GCC unroll 12
        for (int row = 0; row < rows; ++row)
#pragma GCC unroll 4
            for (int group = 0; group < groups; ++group)
                sums[row][group] += factors[row * left.rowStep] * reinterpret_cast<const Lanes*>(cells)[group];
#pragma GCC unroll 12
    for (int row = 0; row < rows; ++row)
#pragma GCC unroll 4
        for (int group = 0; group < groups; ++group)
            reinterpret_cast<Lanes*>(target.row(y + row) + x)[group] += sums[row][group];
}

template<int groups>
void addColumns(const Factors& left, const Table& right, Table& target, int x, int first, int end) {
    int y = 0;
    // 11 rows go as 6, 2, 2 and 1.
    for (; y + 6 <= target.rows; y += 6) addTile<6, groups>(left, right, target, y, x, first, end);
    for (; y + 2 <= target.rows; y += 2) addTile<2, groups>(left, right, target, y, x, first, end);
    if (y < target.rows) addTile<1, groups>(left, right, target, y, x, first, end);
}

void add(const Factors& left, const Table& right, Table& target) {
    constexpr int cachedRows = 144;
    for (int first = 0; first < right.rows; first += cachedRows) {
        const int end = std::min(right.rows, first + cachedRows);
        int x = 0;
        // Multiples of 32 leave 0 or 32 columns after the strips of 64. Another width would leave
        // cells out or run past the row.
        for (; x + 4 * lanes <= right.columns; x += 4 * lanes) addColumns<4>(left, right, target, x, first, end);
        if (x < right.columns) addColumns<2>(left, right, target, x, first, end);
    }
}

}

Table turned(const Table& table) {
    Table result(table.columns, table.rows);
    for (int y = 0; y < table.rows; ++y)
        for (int x = 0; x < table.columns; ++x) result.row(x)[y] = table.row(y)[x];
    return result;
}

void addProduct(const Table& left, const Table& right, Table& target) {
    add({left.cells.data(), left.columns, 1}, right, target);
}

void addTurnedProduct(const Table& left, const Table& right, Table& target) {
    add({left.cells.data(), 1, left.columns}, right, target);
}

}

// The one heavy step of training a network.
#pragma once

#include <cstddef>
#include <vector>

namespace maker {

// Rows start at multiples of `lanes`, so that a processor can work on so many cells at once.
struct Matrix {
    static constexpr int lanes = 16;
    int rows, columns, stride;
    std::vector<float> cells;

    Matrix(int rows, int columns)
        : rows(rows), columns(columns), stride((columns + lanes - 1) / lanes * lanes),
          cells(size_t(roundedRows()) * size_t(stride)) {}
    float* row(int y) { return &cells[size_t(y) * size_t(stride)]; }
    const float* row(int y) const { return &cells[size_t(y) * size_t(stride)]; }
    int roundedRows() const { return (rows + 3) / 4 * 4; } // as many as are there; the last ones stay 0
};

enum class Left { AsItIs, Turned }; // rows for columns

// target += left x right. Sums in the same order whatever the processor.
void addProduct(const Matrix& left, Left how, const Matrix& right, Matrix& target);

}

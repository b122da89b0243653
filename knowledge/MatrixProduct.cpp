#include "MatrixProduct.h"

#include <algorithm>
#include <cstring>

namespace maker {

namespace {

using Lanes [[gnu::vector_size(64)]] = float;
constexpr int laneGroups = Matrix::lanes / 16, rowsAtOnce = 4;

}

// Wider registers do more cells at a time, but each cell by the same steps.
[[gnu::target_clones("avx512f", "avx2", "default")]] void addProduct(const Matrix& left, Left how, const Matrix& right,
                                                                     Matrix& target) {
    const bool isTurned = how == Left::Turned;
    const ptrdiff_t rowStep = isTurned ? 1 : left.stride, step = isTurned ? left.stride : 1;
    const int inner = right.rows, width = std::min(right.stride, target.stride);
    for (int y = 0; y < target.roundedRows(); y += rowsAtOnce)
        for (int x = 0; x < width; x += Matrix::lanes) {
            Lanes sums[rowsAtOnce][laneGroups];
            for (int r = 0; r < rowsAtOnce; ++r) std::memcpy(sums[r], target.row(y + r) + x, sizeof sums[r]);
            const float* factors = left.cells.data() + y * rowStep;
            for (int i = 0; i < inner; ++i) {
                Lanes cells[laneGroups];
                std::memcpy(cells, right.row(i) + x, sizeof cells);
                for (int r = 0; r < rowsAtOnce; ++r)
                    for (int group = 0; group < laneGroups; ++group)
                        sums[r][group] += factors[i * step + r * rowStep] * cells[group];
            }
            for (int r = 0; r < rowsAtOnce; ++r) std::memcpy(target.row(y + r) + x, sums[r], sizeof sums[r]);
        }
}

}

#pragma once

#include <algorithm>
#include <numeric>
#include <string_view>
#include <vector>

// The fewest characters to insert, delete or replace.
inline int textDistance(std::u16string_view a, std::u16string_view b) {
    std::vector<int> row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (size_t i = 0; i < a.size(); ++i) {
        int diagonal = row[0]++;
        for (size_t j = 0; j < b.size(); ++j) {
            const int replaced = diagonal + (a[i] != b[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({replaced, row[j] + 1, diagonal + 1});
        }
    }
    return row.back();
}

// Which letters of what was read are in the text too, by an alignment with the fewest changes.
inline std::vector<bool> rightLetters(std::u16string_view text, std::u16string_view read) {
    const size_t width = read.size() + 1;
    std::vector<int> costs((text.size() + 1) * width);
    const auto cost = [&](size_t i, size_t k) -> int& { return costs[i * width + k]; };
    for (size_t k = 0; k < width; ++k) cost(0, k) = int(k);
    for (size_t i = 1; i <= text.size(); ++i) {
        cost(i, 0) = int(i);
        for (size_t k = 1; k < width; ++k)
            cost(i, k) =
                std::min({cost(i - 1, k - 1) + (text[i - 1] != read[k - 1]), cost(i - 1, k) + 1, cost(i, k - 1) + 1});
    }
    std::vector<bool> areRight(read.size());
    for (size_t i = text.size(), k = read.size(); i > 0 && k > 0;) {
        const bool isSame = text[i - 1] == read[k - 1];
        if (cost(i, k) == cost(i - 1, k - 1) + !isSame)
            areRight[--k] = isSame, --i;
        else if (cost(i, k) == cost(i - 1, k) + 1)
            --i;
        else
            --k;
    }
    return areRight;
}

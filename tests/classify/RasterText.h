#pragma once

#include "imaging/bitmap/RasterShaping.h"

#include <string>
#include <vector>

// A raster drawn in text: '.' is blank, a digit its label, all else ink with label 1.
inline ByteRaster drawn(const std::vector<std::string>& rows) {
    ByteRaster raster = blankRaster(int(rows[0].size()), int(rows.size()));
    for (int y = 0; y < raster.height; ++y)
        for (int x = 0; x < raster.width; ++x) {
            const char c = rows[y][x];
            raster.row(y)[x] = c == '.' ? 0 : c >= '0' && c <= '9' ? uint8_t(c - '0') : 1;
        }
    return raster;
}

inline std::vector<std::string> textOf(const ByteRaster& raster) {
    std::vector<std::string> rows;
    for (int y = 0; y < raster.height; ++y) {
        rows.emplace_back();
        for (int x = 0; x < raster.width; ++x) rows.back() += raster.row(y)[x] ? '#' : '.';
    }
    return rows;
}

#include "pipeline/wholepage/PlainPrint.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <functional>
#include <span>
#include <vector>

namespace {

using PixelRow = std::vector<uint64_t>;

struct PrintLine {
    Box box;
    int widestGap, widestPiece; // of white, and of letters that stand close to each other
    PixelRow columns;           // that have ink
};

PrintLine lineOf(const PixelRow& columns, int width, int top, int bottom) {
    std::vector<uint8_t> row(bytesForPixels(width));
    storeRow(columns.data(), width, row.data());
    PrintLine line{{.left = width, .top = top, .right = -1, .bottom = bottom}, 0, 0, columns};
    forEachRun(row.data(), width, [&](int first, int last) {
        if (line.box.right >= 0) line.widestGap = std::max(line.widestGap, first - line.box.right - 1);
        line.widestPiece = std::max(line.widestPiece, last - first + 1);
        line.box.left = std::min(line.box.left, first);
        line.box.right = last;
    });
    return line;
}

// What white rows part
std::vector<PrintLine> linesOf(const Bitmap& large) {
    std::vector<PrintLine> lines;
    PixelRow row(wordsForPixels(large.width)), columns(row.size());
    int top = -1;
    for (int y = 0; y <= large.height; ++y) {
        if (y < large.height)
            loadRow(large.row(y), large.width, row.data());
        else
            std::ranges::fill(row, 0);
        std::ranges::transform(columns, row, columns.begin(), std::bit_or());
        const bool hasInk = std::ranges::any_of(row, std::identity());
        if (hasInk && top < 0) top = y;
        if (hasInk || top < 0) continue;
        lines.push_back(lineOf(columns, large.width, top, y - 1));
        std::ranges::fill(columns, 0);
        top = -1;
    }
    return lines;
}

// Horizontal rulings are looked for where eight columns at a time are full of ink.
bool hasLevelInk(const Bitmap& large, int fullBytes) {
    for (int y = 0; y < large.height; ++y) {
        const uint8_t* row = large.row(y);
        for (int i = 0, run = 0; i < large.width / 8; ++i) {
            run = row[i] == 0xFF ? run + 1 : 0;
            if (run >= fullBytes) return true;
        }
    }
    return false;
}

// Lines of one block have much the same height, and begin or end near each other. Wide gaps may part columns.
bool areOneBlock(const std::vector<PrintLine>& lines, int height, const PassSettings& settings) {
    const int widestGap = lines.size() == 1 ? std::min(3 * height, settings.across(30)) : height;
    for (size_t i = 0; i < lines.size(); ++i) {
        const Box& box = lines[i].box;
        if (2 * Box_Height(box) < height || lines[i].widestGap > widestGap) return false;
        if (i == 0) continue;
        const Box& above = lines[i - 1].box;
        const int shared = std::min(above.right, box.right) - std::max(above.left, box.left) + 1;
        if (2 * shared < std::min(Box_Width(above), Box_Width(box))) return false;
        if (2 * (box.top - above.bottom) > 3 * height) return false;
    }
    return true;
}

// White that runs down through many lines parts columns even if it is no wider than a blank.
bool hasGutter(const std::vector<PrintLine>& lines, int width, int height) {
    constexpr size_t many = 8;
    for (size_t first = 0; first + many <= lines.size(); ++first) {
        PixelRow columns(wordsForPixels(width));
        for (const PrintLine& line : std::span(lines).subspan(first, many))
            std::ranges::transform(columns, line.columns, columns.begin(), std::bit_or());
        if (3 * lineOf(columns, width, 0, 0).widestGap > height) return true;
    }
    return false;
}

// Of lines on their side each letter is a piece by itself, and many rows have one.
bool areUpright(const std::vector<PrintLine>& lines, int height) {
    if (lines.size() == 1) return Box_Width(lines[0].box) > 3 * height;
    return std::ranges::any_of(lines, [&](const PrintLine& line) { return line.widestPiece > 2 * height; });
}

} // namespace

std::optional<PlainPrint> findPlainPrint(const Bitmap& large, const PassSettings& settings) {
    const int highestLine = 2 * settings.down(16) - 1; // higher ink may be a ruling
    if (hasLevelInk(large, 2 * settings.across(5))) return std::nullopt;
    const std::vector<PrintLine> lines = linesOf(large);
    int height = 0;
    for (const PrintLine& line : lines) height = std::max(height, Box_Height(line.box));
    if (lines.empty() || height > highestLine || !areOneBlock(lines, height, settings)) return std::nullopt;
    if (hasGutter(lines, large.width, height)) return std::nullopt;
    Box block = lines[0].box;
    for (const PrintLine& line : lines) Box_Union(block, line.box);
    const bool isDarkGround = 4 * Bm_CountPixels(large) > 3 * int64_t(Box_Width(block)) * Box_Height(block);
    if (isDarkGround) return std::nullopt;
    return PlainPrint{block, areUpright(lines, height)};
}

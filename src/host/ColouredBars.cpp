#include "host/ColouredBars.h"

#include "host/RunFlood.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <numeric>
#include <span>
#include <utility>

namespace hostara {

namespace {

constexpr int sameGrey = 14; // on both sides
constexpr int darkestPaper = 110, lightestBlack = 55;

class BarSearch {
public:
    BarSearch(const GreyImage& image, int dpi, int black)
        : image(image), dpi(dpi), black(black), taken(image.pixels.size() / 64 + 1) {}

    // The dark bed around a scanned page is large, and much work to follow.
    void passOverHigherAreas(int columns, int rows) {
        for (int x = 0; x + columns <= image.width; x += columns)
            for (int y = 0, first = 0; y < image.height; y += rows) {
                if (image.pixels[placeOf(x, y)] < lightestBlack && y + rows < image.height) continue;
                if (y - first > highest)
                    for (int row = first; row < y; ++row)
                        for (size_t place = placeOf(x, row), end = place + size_t(columns); place < end; ++place)
                            taken[place / 64] |= uint64_t(1) << place % 64;
                first = y + rows;
            }
    }

    bool isTaken(int x, int y) const { return taken[placeOf(x, y) / 64] >> placeOf(x, y) % 64 & 1; }

    // The pixel may lie in a bar. Rulings may tie several bars together.
    void tryAt(int x, int y, int light) {
        std::vector<Piece> bar;
        for (const Piece& piece : piecesAround(x, y, light)) {
            const int width = widthOf(piece);
            if (width < dpi / 4 || 4 * piece.dark < width) continue; // nothing, or rulings side by side
            if (!bar.empty() && piece.row.y > bar.back().row.y + 1) keepBars(std::exchange(bar, {}), light);
            bar.push_back(piece);
        }
        if (!bar.empty()) keepBars(bar, light);
    }

    std::vector<BarRow> rows;

private:
    // Of a row
    struct Piece {
        BarRow row;
        size_t firstRun, runs = 0; // of what is dark
        int dark = 0;              // pixels of these
        int strokes = 0;           // of light print, which part it
    };

    static int widthOf(const Piece& piece) { return piece.row.last - piece.row.first + 1; }

    // Pixels of a bar
    struct Greys {
        int64_t dark = 0, even = 0; // darker than light print, and those of them that have the bar's grey
        int64_t ink = 0, tint = 0;  // far darker ones, and about as light ones
    };

    const GreyImage& image;
    const int dpi, black;
    const int highest = 2 * dpi / 3;
    std::vector<uint64_t> taken; // a bit for each pixel
    std::vector<PixelRun> runs;

    size_t placeOf(int x, int y) const { return size_t(y) * size_t(image.width) + size_t(x); }

    // Of all that is about as dark as the pixel and hangs together with it, from the top down.
    std::vector<Piece> piecesAround(int seedX, int seedY, int light) {
        const int widestLetters = dpi / 3;
        const int grey = image.pixels[placeOf(seedX, seedY)], limit = grey + 2 * (light - grey) / 5;
        const auto isPrint = [&](int one) { return 2 * one > limit + light; };
        const auto take = [=, pixels = image.pixels.data(), taken = taken.data(), width = image.width](int x, int y) {
            const size_t place = size_t(y) * size_t(width) + size_t(x);
            const uint64_t pixel = uint64_t(1) << place % 64;
            const bool isNew = x >= 0 && x < width && pixels[place] < limit && !(taken[place / 64] & pixel);
            if (isNew) taken[place / 64] |= pixel;
            return isNew;
        };
        floodRuns(seedX, seedY, image.height, runs, take);
        putInOrder();
        std::vector<Piece> pieces;
        for (size_t i = 0; i < runs.size(); ++i) {
            const auto [y, first, last, from] = runs[i];
            if (pieces.empty() || pieces.back().row.y != y || first - pieces.back().row.last > widestLetters)
                pieces.push_back({{y, first, last, 0}, i});
            Piece& piece = pieces.back();
            const uint8_t* row = &image.pixels[placeOf(0, y)];
            piece.strokes += piece.runs && std::any_of(row + piece.row.last, row + first, isPrint);
            piece.row.last = last;
            piece.dark += last - first + 1;
            ++piece.runs;
        }
        return pieces;
    }

    // From the top down, and each row from the left. There may be very many runs.
    void putInOrder() {
        std::vector<size_t> ends(size_t(image.height) + 1);
        for (const PixelRun& run : runs) ++ends[size_t(run.y) + 1];
        std::partial_sum(ends.begin(), ends.end(), ends.begin());
        std::vector<PixelRun> ordered(runs.size());
        for (const PixelRun& run : runs) ordered[ends[size_t(run.y)]++] = run;
        for (size_t first = 0; const size_t end : ends) {
            std::ranges::sort(std::span(ordered).subspan(first, end - first), {}, &PixelRun::first);
            first = end;
        }
        runs = std::move(ordered);
    }

    void forEachDark(const Piece& piece, auto visit) const {
        for (const auto [y, first, last, from] : std::span(runs).subspan(piece.firstRun, piece.runs))
            std::for_each(&image.pixels[placeOf(first, y)], &image.pixels[placeOf(last, y)] + 1, visit);
    }

    int usualGrey(std::span<const Piece> pieces) const {
        std::array<int, 256> counts{};
        for (const Piece& piece : pieces) forEachDark(piece, [&](uint8_t one) { ++counts[one]; });
        return int(std::ranges::max_element(counts) - counts.begin());
    }

    Greys greysOf(std::span<const Piece> pieces, int grey) const {
        Greys greys;
        for (const Piece& piece : pieces)
            forEachDark(piece, [&](int one) {
                ++greys.dark;
                greys.even += std::abs(one - grey) <= sameGrey;
                greys.tint += 4 * one > 3 * grey + black;
                greys.ink += 2 * one < grey + black;
            });
        return greys;
    }

    enum class Kind { Light, Cell, Marked };

    void keepBars(std::span<const Piece> pieces, int light) {
        const std::span<const Piece> bar = keepIfBar(pieces, light, Kind::Light);
        const size_t above = bar.empty() ? pieces.size() : size_t(bar.data() - pieces.data());
        const bool hasCells =
            keepCells(pieces.first(above), light) | keepCells(pieces.subspan(above + bar.size()), light);
        if (bar.empty() && !hasCells) keepIfBar(pieces, light, Kind::Marked);
    }

    // The dark cells of a table hang together, as its head and its first column do. They have greys or widths of their
    // own, or rulings between them.
    bool keepCells(std::span<const Piece> pieces, int light) {
        bool hasCells = false;
        for (auto cell = pieces.begin(); cell != pieces.end();) {
            const int grey = usualGrey({cell, 1}), width = widthOf(*cell);
            const auto hasGrey = [&](const Piece& piece) { return 4 * greysOf({&piece, 1}, grey).even >= piece.dark; };
            const auto isOther = [&](const Piece& piece) {
                return !hasGrey(piece) || 2 * widthOf(piece) < width || widthOf(piece) > 2 * width;
            };
            const auto end = std::find_if(cell + 1, pieces.end(), isOther);
            // Letters too large for a cell part the rows of a label.
            const bool isPartedAbove =
                cell - pieces.begin() > 1 && cell->row.y - cell[-2].row.y < 2 && hasGrey(cell[-1]);
            const bool isPartedBelow = pieces.end() - end > 1 && end[1].row.y - end[-1].row.y < 2 && hasGrey(*end);
            if (!isPartedAbove && !isPartedBelow) hasCells |= !keepIfBar({cell, end}, light, Kind::Cell).empty();
            cell = end;
        }
        return hasCells;
    }

    // Unlike an arrow, a ribbon, or the letters of a stamp across the page. Cells may stand side by side.
    bool hasUprightSides(std::span<const Piece> pieces) const {
        const int middle = pieces[pieces.size() / 2].row.y;
        const auto cells = std::ranges::equal_range(pieces, middle, {}, [](const Piece& piece) { return piece.row.y; });
        const auto isInLine = [&](const Piece& piece) {
            return std::ranges::any_of(cells, [&, most = dpi / 50](const Piece& cell) {
                return std::abs(piece.row.first - cell.row.first) <= most &&
                       std::abs(piece.row.last - cell.row.last) <= most;
            });
        };
        return 4 * std::ranges::count_if(pieces, isInLine) > 3 * std::ssize(pieces);
    }

    // It is all of one grey, unlike a photo, and the strokes of some letters part its rows, but leave most of them. A
    // cell may hold a short word, and is darker than paper between two rulings. What a marker leaves, or the shade of a
    // row, is lighter, may have a second layer, and holds dark print. What is kept comes back, else nothing.
    std::span<const Piece> keepIfBar(std::span<const Piece> pieces, int light, Kind kind) {
        constexpr int fewestStrokes = 40; // row by row
        const int grey = usualGrey(pieces);
        const auto isOfTouchingPrint = [&](const Piece& piece) {
            return 2 * greysOf({&piece, 1}, grey).even < widthOf(piece);
        };
        while (!pieces.empty() && isOfTouchingPrint(pieces.front())) pieces = pieces.subspan(1);
        while (!pieces.empty() && isOfTouchingPrint(pieces.back())) pieces = pieces.first(pieces.size() - 1);
        const int height = pieces.empty() ? 0 : pieces.back().row.y - pieces.front().row.y;
        if (height > highest) return {};
        int64_t strokes = 0, all = 0;
        for (const Piece& piece : pieces) {
            strokes += piece.strokes;
            all += widthOf(piece);
        }
        const auto [dark, even, ink, tint] = greysOf(pieces, grey);
        const auto isBar = [&, dark = dark, even = even, ink = ink, tint = tint] {
            if (kind == Kind::Marked)
                return grey > darkestPaper && 24 * height > dpi && all > 2 * height * height &&
                       10 * ink > height * height && 2 * ink < dark && 10 * (tint + ink) > 8 * dark;
            if (strokes < fewestStrokes || all - dark <= ink) return false;
            if (kind == Kind::Light) return strokes >= 2 * height && 10 * even >= 7 * dark;
            return 10 * strokes > 11 * height && 10 * even >= 9 * dark && 4 * grey <= 3 * light + black &&
                   hasUprightSides(pieces);
        };
        if (!isBar() || 5 * dark < 3 * all) return {};
        const int limit = kind == Kind::Marked ? (6 * grey + 4 * black) / 10 : grey + 2 * (light - grey) / 5;
        for (const Piece& piece : pieces) {
            rows.push_back(piece.row);
            rows.back().limit = uint8_t(limit);
        }
        return pieces;
    }
};

}

// Above and below its print a bar has long runs of its grey.
std::vector<BarRow> rowsOfBars(const GreyImage& image, int dpi, int black,
                               const std::function<int(int, int)>& lightAt) {
    constexpr int samples = 12;
    const int step = std::max(dpi / 36, 2);
    const int aside = std::max(dpi / 75, 1); // no ruling is thicker than two of these
    BarSearch search(image, dpi, black);
    search.passOverHigherAreas(step, aside);
    for (int y = aside; y + aside < image.height; y += 2) {
        const uint8_t* row = &image.pixels[size_t(y) * size_t(image.width)];
        for (int first = 0, x; first + samples * step < image.width; first = x) {
            const int light = lightAt(first, y), end = first + samples * step;
            x = first + step;
            if (4 * row[first] > 3 * light + black || light < darkestPaper) {
                x = end;
                continue;
            }
            if (search.isTaken(first, y)) continue;
            const auto goesOnAt = [&](const uint8_t& pixel) { return std::abs(pixel - row[first]) <= sameGrey; };
            int missing = samples - 1; // the run may have begun before
            for (int before = first - step; missing > 0 && before >= 0 && goesOnAt(row[before]); before -= step)
                --missing;
            for (; missing > 0 && x < image.width && goesOnAt(row[x]); x += step) --missing;
            const ptrdiff_t rows = ptrdiff_t(aside) * image.width;
            if (missing == 0 && goesOnAt(row[first - rows]) && goesOnAt(row[first + rows]))
                search.tryAt(first, y, light);
        }
    }
    std::ranges::sort(search.rows, {}, [](const BarRow& row) { return std::pair(row.y, row.first); });
    return std::move(search.rows);
}

}

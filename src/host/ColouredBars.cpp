#include "host/ColouredBars.h"

#include "host/RunFlood.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <utility>

namespace hostara {

namespace {

constexpr int sameGrey = 14; // on both sides
constexpr int darkestPaper = 110;

class BarSearch {
public:
    BarSearch(const GreyImage& image, int dpi, int black) : image(image), dpi(dpi), black(black) {}

    // The pixel has the grey of the bar, if it lies in one. Rulings may tie several bars together.
    void tryAt(int x, int y, int light) {
        const int grey = image.pixels[placeOf(x, y)];
        std::vector<Piece> bar;
        for (const Piece& piece : piecesAround(x, y, light)) {
            if (piece.row.last - piece.row.first < dpi / 4) continue;
            if (!bar.empty() && piece.row.y > bar.back().row.y + 1) keepIfBar(std::exchange(bar, {}), grey);
            bar.push_back(piece);
        }
        keepIfBar(bar, grey);
    }

    std::vector<BarRow> rows;

private:
    // Of a row
    struct Piece {
        BarRow row;
        int strokes = 0;        // of light print, which part it
        int dark = 0, even = 0; // pixels darker than the limit, and those of them that have the bar's grey
        int ink = 0, tint = 0;  // far darker ones, and about as light ones
    };

    const GreyImage& image;
    const int dpi, black;
    std::vector<bool> seen;
    std::vector<PixelRun> runs;

    size_t placeOf(int x, int y) const { return size_t(y) * size_t(image.width) + size_t(x); }

    // Of all that is about as dark as the pixel and hangs together with it, from the top down.
    std::vector<Piece> piecesAround(int seedX, int seedY, int light) {
        const int widestLetters = dpi / 3;
        const int grey = image.pixels[placeOf(seedX, seedY)], limit = grey + 2 * (light - grey) / 5;
        const auto isPrint = [&](int one) { return 2 * one > limit + light; };
        seen.resize(image.pixels.size());
        floodRuns(seedX, seedY, image.height, runs, [&](int x, int y) {
            const bool isNew = x >= 0 && x < image.width && image.pixels[placeOf(x, y)] < limit && !seen[placeOf(x, y)];
            if (isNew) seen[placeOf(x, y)] = true;
            return isNew;
        });
        std::ranges::sort(runs, {}, [](const PixelRun& run) { return std::pair(run.y, run.first); });
        std::vector<Piece> pieces;
        for (const auto [y, first, last] : runs) {
            if (pieces.empty() || pieces.back().row.y != y || first - pieces.back().row.last > widestLetters)
                pieces.push_back({{y, first, last, uint8_t(limit)}});
            Piece& piece = pieces.back();
            const uint8_t* row = &image.pixels[placeOf(0, y)];
            piece.strokes += piece.dark && std::any_of(row + piece.row.last, row + first, isPrint);
            piece.row.last = last;
            piece.dark += last - first + 1;
            piece.even += int(
                std::count_if(row + first, row + last + 1, [&](int one) { return std::abs(one - grey) <= sameGrey; }));
            piece.tint +=
                int(std::count_if(row + first, row + last + 1, [&](int one) { return 4 * one > 3 * grey + black; }));
            piece.ink +=
                int(std::count_if(row + first, row + last + 1, [&](int one) { return 2 * one < grey + black; }));
        }
        return pieces;
    }

    // It is all of one grey, unlike a photo, and the strokes of some letters part its rows, but leave most of them.
    // What a marker leaves, or the shade of a row, is lighter, may have a second layer, and holds dark print.
    void keepIfBar(std::span<const Piece> pieces, int grey) {
        constexpr int fewestStrokes = 40; // row by row
        const auto isOfTouchingPrint = [](const Piece& piece) { return 2 * piece.even < piece.dark; };
        while (!pieces.empty() && isOfTouchingPrint(pieces.front())) pieces = pieces.subspan(1);
        while (!pieces.empty() && isOfTouchingPrint(pieces.back())) pieces = pieces.first(pieces.size() - 1);
        const int height = pieces.empty() ? 0 : pieces.back().row.y - pieces.front().row.y;
        if (height > 2 * dpi / 3) return;
        int64_t strokes = 0, all = 0, dark = 0, even = 0, ink = 0, tint = 0;
        for (const Piece& piece : pieces) {
            strokes += piece.strokes;
            all += piece.row.last - piece.row.first + 1;
            dark += piece.dark;
            even += piece.even;
            ink += piece.ink;
            tint += piece.tint;
        }
        const bool hasLightPrint = strokes >= std::max(fewestStrokes, 2 * height) && 10 * even >= 7 * dark;
        const bool isMarked = grey > darkestPaper && 24 * height > dpi && all > 2 * height * height &&
                              10 * ink > height * height && 2 * ink < dark && 10 * (tint + ink) > 8 * dark;
        if ((!hasLightPrint && !isMarked) || 5 * dark < 3 * all) return;
        for (Piece piece : pieces) {
            if (!hasLightPrint) piece.row.limit = uint8_t((6 * grey + 4 * black) / 10);
            rows.push_back(piece.row);
        }
    }
};

}

// Above and below its print a bar has long runs of its grey.
std::vector<BarRow> rowsOfBars(const GreyImage& image, int dpi, int black,
                               const std::function<int(int, int)>& lightAt) {
    constexpr int samples = 12;
    const int step = std::max(dpi / 36, 2);
    BarSearch search(image, dpi, black);
    for (int y = 1; y + 1 < image.height; y += 2) {
        const uint8_t* row = &image.pixels[size_t(y) * size_t(image.width)];
        for (int first = 0, x; first + samples * step < image.width; first = x) {
            const int light = lightAt(first, y), end = first + samples * step;
            x = first + step;
            if (4 * row[first] > 3 * light + black || light < darkestPaper) {
                x = end;
                continue;
            }
            while (x < end && std::abs(row[x] - row[first]) <= sameGrey) x += step;
            const bool isOnEdge = std::abs(row[first - image.width] - row[first + image.width]) > sameGrey;
            if (x == end && !isOnEdge) search.tryAt(first, y, light);
        }
    }
    std::ranges::sort(search.rows, {}, [](const BarRow& row) { return std::pair(row.y, row.first); });
    return std::move(search.rows);
}

}

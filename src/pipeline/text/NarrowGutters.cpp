/*
 * Finds gutters too narrow to show by their width alone, from white that many lines of print have
 * in common. The page is cut into slices about as high as a line, with the ink of each column
 * counted, and a strip of ten slices moves down over them one by one. Each strip paints into two
 * masks: likely gutters, and any white at all. The gutters then grow up and down through the
 * white, and short ones are dropped. The mask comes back blank where letters are too small or have
 * a fixed pitch.
 */
#include "pipeline/text/NarrowGutters.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/text/FixedPitch.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"
#include "repair/PrintedLetters.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <span>

namespace {

constexpr int linesOfStrip = 10, rowsOfLine = 8; // that are looked at

using InkOfColumns = std::vector<uint8_t>;

// The end is one past the last column. Inkless leaves out the rulings within the white, which
// first and end include.
struct White {
    int first, end, inkless; // columns
};

// Lines of print from edge to edge of the page. Blanks hardly ever stand below each other in all of them.
class Strip {
public:
    // Ten lines of at most 8 rows each add up to 80, which fits into a byte.
    Strip(std::span<const InkOfColumns> linesOfPrint, int height)
        : lines(linesOfPrint), letterHeight(height), ink(lines[0].size()) {
        for (const InkOfColumns& line : lines) std::ranges::transform(ink, line, ink.begin(), std::plus());
    }

    // Two thirds of a letter at least, with the thin rulings between them
    std::vector<White> whites(int mostInk) const {
        std::vector<White> found;
        for (auto next = ink.begin(); next != ink.end();) {
            const auto isWhite = [&](int inkOfColumn) { return inkOfColumn <= mostInk; };
            const auto start = std::find_if(next, ink.end(), isWhite);
            next = std::find_if_not(start, ink.end(), isWhite);
            const int first = int(start - ink.begin()), end = int(next - ink.begin());
            // With letters 30 high, a run counts from 6 columns on, up to 12 columns of ink
            // between two runs are bridged, and 20 inkless ones are needed in all.
            if (5 * (end - first) < letterHeight) continue;
            if (found.empty() || 5 * (first - found.back().end) > 2 * letterHeight) found.push_back({first, first, 0});
            found.back() = {found.back().first, end, found.back().inkless + end - first};
        }
        std::erase_if(found, [&](const White& white) { return 3 * white.inkless < 2 * letterHeight; });
        return found;
    }

    // Most lines of two wide columns reach them.
    std::vector<White> gutters() const {
        const std::vector<White> all = whites(3);
        std::vector<White> found;
        for (size_t i = 0; i < all.size(); i++) {
            const int before = all[i].first - (i > 0 ? all[i - 1].end : 0);
            const int behind = (i + 1 < all.size() ? all[i + 1].first : int(ink.size())) - all[i].end;
            // The width has to be tested first: it makes sure that the edges which isFlush looks
            // at lie within the page.
            if (std::min(before, behind) > 16 * letterHeight && isFlush(all[i])) found.push_back(all[i]);
        }
        return found;
    }

private:
    bool isFlush(const White& white) const {
        const int edge = 3 * letterHeight / 2;
        const auto before = linesWithInk(white.first - edge, white.first),
                   behind = linesWithInk(white.end, white.end + edge);
        // At least 5 of the 10 lines on either side, and 15 of both together: 5 and 10 will do, 7
        // and 7 will not.
        return white.end - white.first <= 2 * edge && 2 * std::min(before, behind) >= linesOfStrip &&
               2 * (before + behind) >= 3 * linesOfStrip;
    }

    ptrdiff_t linesWithInk(int first, int end) const {
        return std::ranges::count_if(lines, [&](const InkOfColumns& line) {
            return 2 * std::accumulate(line.begin() + first, line.begin() + end, 0) > letterHeight;
        });
    }

    const std::span<const InkOfColumns> lines;
    const int letterHeight;
    InkOfColumns ink; // of all lines
};

std::vector<InkOfColumns> inkOfLines(const Bitmap& page, int rowStep) {
    std::vector<InkOfColumns> lines;
    // Letters 30 high give a step of 9 and slices of 72 rows. They start from the top of the page,
    // wherever the print stands; a rest at the foot that fills no slice is left out.
    for (int top = 0; top + rowsOfLine * rowStep <= page.height; top += rowsOfLine * rowStep) {
        InkOfColumns& line = lines.emplace_back(size_t(page.width));
        for (int i = 0; i < rowsOfLine; i++)
            forEachRun(page.row(top + i * rowStep), page.width, [&](int first, int last) {
                for (int x = first; x <= last; x++) line[size_t(x)]++;
            });
    }
    return lines;
}

// The longest part of the strip where none goes across, as a headline over both columns does
std::pair<int, int> linesBeside(const White& white, std::span<const InkOfColumns> strip) {
    const auto goesAcross = [&](const InkOfColumns& line) { // also with a blank in the white, or with its rim only
        // Less than two thirds of its columns are without ink.
        return 3 * std::count(line.begin() + white.first, line.begin() + white.end, 0) < 2 * (white.end - white.first);
    };
    std::pair<int, int> longest;
    // The round after the last line closes a part that reaches the end of the strip. Where each
    // line goes across, the result is empty and nothing is painted.
    for (int i = 0, start = 0; i <= linesOfStrip; i++) {
        if (i < linesOfStrip && !goesAcross(strip[size_t(i)])) continue;
        if (i - start > longest.second - longest.first) longest = {start, i};
        start = i + 1;
    }
    return longest;
}

} // namespace

Bitmap narrowGutters(const Bitmap& large) {
    Bitmap gutters = Pg_CreateLevelBitmap(1), whites = blankLike(gutters);
    const Bitmap& page = Eng_PageImage();
    const int letterHeight = usualHeight(PrintedLetters{.boxes = piecesOf(page)}), rowStep = 3 * letterHeight / 10;
    // Letters less than 7 pixels high. A step of 0 would also keep inkOfLines from ever ending.
    if (rowStep < 2) return gutters;
    const int across = Pg_ScaleLevelX(1), down = Pg_ScaleLevelY(1);
    const auto rowOf = [&](int line) { return line * rowsOfLine * rowStep >> down; };
    const std::vector<InkOfColumns> lines = inkOfLines(page, rowStep);
    for (int top = 0; top + linesOfStrip <= std::ssize(lines); top++) {
        const std::span strip(&lines[size_t(top)], linesOfStrip);
        const auto paint = [&](const White& white, Bitmap& image) {
            const int middle = (white.first + white.end) / 2 >> across;
            // Only cells that are white throughout, but at least the middle one. At half scale,
            // columns 101 to 109 give cells 51 to 54.
            const int first = std::min((white.first + (1 << across) - 1) >> across, middle);
            const int last = std::max((white.end >> across) - 1, middle);
            const auto [start, end] = linesBeside(white, strip);
            for (int y = rowOf(top + start); y < rowOf(top + end); y++) Bm_SetBitRange(image.row(y), first, last);
        };
        const Strip print(strip, letterHeight);
        for (const White& white : print.gutters()) paint(white, gutters);
        // Less ink is let through here than for gutters, but neither wide columns nor flush edges
        // are asked for.
        for (const White& white : print.whites(1)) paint(white, whites);
    }
    if (Bm_IsEmpty(gutters)) return gutters;
    // With a fixed pitch, blanks do stand below each other in many lines, so common white proves
    // nothing. Closing the small image links letters into the lines that are measured.
    if (haveFixedPitch(piecesOf(closedH(large, letterHeight >> Pg_ScaleLevelX(2))))) return blankLike(gutters);
    // The white goes on where one column ends early; a line that is too long interrupts it.
    gutters = closedV(connectedTo(gutters, united(whites, gutters), FillMode::VerticalRuns), rowOf(2) + 2);
    // One strip paints ten lines at most, so a gutter has to be found in further strips or go on
    // through the white to stay.
    return Bm_DropShortRunsV(gutters, rowOf(linesOfStrip + 1));
}

/*
 * Splits a bitmap of print into the lines of a table and notes the white between their entries.
 * tableLinesOf drops specks, cuts the print into bands at blank rows, cuts bands again where lines
 * merely touch, and stores each line with its foot and its white. That white runs from left to
 * right and has a margin at both ends, which countCells relies on. Column by column, countCells
 * and entriesBetween then read from it where a line has print.
 */
#include "pipeline/tables/TableLines.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <ranges>

namespace {

// White rows part them, and nothing else: a label stands beside the white between the lines of its text.
std::vector<Box> bandsOf(const Bitmap& print) {
    std::vector<Box> bands;
    bool isInBand = false;
    for (int y = 0; y < print.height; y++) {
        // A row without ink comes back with its right edge below 0.
        const Box row = inkOfRow(print, y);
        const bool hasInk = row.right >= 0;
        if (hasInk && !isInBand) bands.emplace_back();
        if (hasInk) Box_Union(bands.back(), row);
        isInBand = hasInk;
    }
    return bands;
}

// Two fifths of the ink stand in lines no higher: specks are many, but small, and lines out of step seem high.
int usualHeightOf(const Bitmap& print) {
    std::vector<PrintLine> lines = linesOf(print);
    std::ranges::stable_sort(lines, {}, Box_Height);
    int64_t rest = 2 * Bm_CountPixels(print) / 5;
    for (const PrintLine& line : lines)
        if ((rest -= Bm_CountPixels(partOf(print, line))) <= 0) return Box_Height(line);
    return 0;
}

using Entry = std::vector<PrintLine>; // the lines between two places of wide white

// The foot is the row after which the ink drops most, so a few tails below the letters don't move
// it. Counts of 40, 50, 45, 10 and 8 drop by 35 after the third row, which gives top + 2. The zero
// at the end lets the last row count as well.
int footOf(const Bitmap& print, const Box& line) {
    std::vector<int> ink = Bm_RowPixelCounts(print, line);
    ink.push_back(0);
    const auto ends = [](int row, int below) { return row - below; };
    // Works in place: each count is overwritten only after the row above has used it.
    std::ranges::transform(ink | std::views::take(ink.size() - 1), ink | std::views::drop(1), ink.begin(), ends);
    return line.top + int(std::ranges::max_element(ink) - ink.begin());
}

std::vector<Entry> entriesOf(const Bitmap& print, const Box& line, int wide) {
    std::vector<Entry> entries;
    for (const Box& entry : columnsIn(print, line, wide)) entries.push_back(linesIn(print, entry));
    return entries;
}

Box inkIn(const Bitmap& print, const Box& box) { return movedBy(Bm_InkBounds(partOf(print, box)), box.left, box.top); }

// Letters of one line may touch those of the next. No line of an entry is cut.
std::vector<Box> linesOfBand(const Bitmap& print, Box band, int wide) {
    const std::vector<PrintLine> parts = linesIn(print, band);
    if (parts.size() < 2) return {band};
    std::vector<Box> lines;
    const std::vector<Entry> entries = entriesOf(print, band, wide);
    for (size_t i = 1; i < parts.size(); i++) {
        // A border is refused if it runs through a line of any entry; then the band's top stays,
        // and both parts go into the next line together. Parts that end at 40 and start at 44 are
        // cut into rows up to 41 and from 42.
        const int border = (parts[i - 1].bottom + parts[i].top) / 2;
        const auto isCut = [border](const PrintLine& line) { return line.top < border && border < line.bottom; };
        const auto hasCut = [&](const Entry& entry) { return std::ranges::any_of(entry, isCut); };
        if (std::ranges::any_of(entries, hasCut)) continue;
        Box above = band;
        above.bottom = border - 1;
        lines.push_back(inkIn(print, above));
        band.top = border;
    }
    lines.push_back(inkIn(print, band));
    return lines;
}

// Dirt beside a text is no entry of a column: neither small specks with nothing beside them, nor larger ones that would
// be all of an entry.
Bitmap withoutLoneSpecks(const Bitmap& given, const WhiteWidths& widths) {
    // Joined words only serve as a mask. Those with a run of at least widths.least across or down
    // stay whole, with their dots and thin strokes; the ink returned is always that of the given
    // print.
    const Bitmap words = joinedH(given, widths.height),
                 longer = united(openedH(words, widths.least), openedV(words, widths.least));
    Bitmap print = common(given, connectedTo(longer, words, FillMode::Connected8));
    for (const Box& band : bandsOf(print))
        for (const Box& entry : columnsIn(print, band, widths.wide)) {
            const Box ink = inkIn(print, entry);
            // With a height of 20, an entry whose ink is at most 6 pixels either way is wiped out.
            if (3 * std::max(Box_Width(ink), Box_Height(ink)) > widths.height) continue;
            for (int y = ink.top; y <= ink.bottom; y++) Bm_ClearBitRange(print.row(y), ink.left, ink.right);
        }
    return print;
}

} // namespace

White common(const White& a, const White& b, int narrowest) {
    White both;
    // Both lists must run from left to right. The span that ends first can't meet anything further
    // on, so its list moves ahead. Spans 10 to 30 and 20 to 50 share 20 to 30.
    for (size_t i = 0, j = 0; i < a.size() && j < b.size(); (a[i].last < b[j].last ? i : j)++) {
        const ColumnSpan shared{std::max(a[i].first, b[j].first), std::min(a[i].last, b[j].last)};
        if (widthOf(shared) >= narrowest) both.push_back(shared);
    }
    return both;
}

WhiteWidths::WhiteWidths(const Bitmap& print) : height(usualHeightOf(print)) {}

std::vector<TableLine> tableLinesOf(const Bitmap& given, const WhiteWidths& widths) {
    const Bitmap print = withoutLoneSpecks(given, widths);
    constexpr int smallest = 6;
    constexpr size_t mostLines = 300; // more are rows of specks
    std::vector<TableLine> lines;
    for (const Box& band : bandsOf(print))
        for (const Box& line : linesOfBand(print, band, widths.wide)) {
            if (Box_Height(line) < smallest) continue;
            // Tested before adding, so 300 lines are still accepted and one more empties the
            // result.
            if (lines.size() == mostLines) return {};
            White white = whiteIn(print, line, widths.least - 1);
            // Margins on both sides, reaching well past the bitmap, so that columns beyond the
            // ends of a short line count as empty.
            white.insert(white.begin(), {-print.width, line.left - 1});
            white.push_back({line.right + 1, 2 * print.width});
            const std::vector<Entry> entries = entriesOf(print, line, widths.wide);
            // Counts entries with more than one line, which look like text rather than a single
            // value.
            const auto texts = std::ranges::count_if(entries, [](const Entry& entry) { return entry.size() > 1; });
            lines.push_back({line, footOf(print, line), std::move(white), int(texts)});
        }
    return lines;
}

size_t countCells(const TableLine& line, const White& white) {
    size_t count = 0;
    auto gap = line.white.begin(); // the last one reaches beyond all columns
    // Takes the first gap that reaches the column's right edge. If it starts after the left edge,
    // there is print before it. For a column from 10 to 49, a gap from 30 to 60 means a cell, one
    // from 5 to 60 an empty place. The gap is not reset, as both lists run to the right.
    for (size_t i = 1; i < white.size(); i++) {
        while (gap->last < white[i].first - 1) gap++;
        count += gap->first > white[i - 1].last + 1;
    }
    return count;
}

std::vector<PrintLine> entriesBetween(std::span<const TableLine> lines, int left, int right) {
    std::vector<PrintLine> entries;
    for (const TableLine& line : lines) {
        PrintLine entry = line.box;
        entry.left = left;
        entry.right = right;
        for (const ColumnSpan& gap : line.white) {
            // An edge that falls in white moves to the print next to it. Between 100 and 200,
            // white from 90 to 120 leaves 121 to 200. White from 90 to 210 moves the edges past
            // each other, to 211 and 89, and the line is left out below.
            if (gap.first <= left && left <= gap.last) entry.left = gap.last + 1;
            if (gap.first <= right && right <= gap.last) entry.right = gap.first - 1;
        }
        if (entry.left < entry.right) entries.push_back(entry);
    }
    return entries;
}

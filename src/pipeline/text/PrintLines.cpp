/*
 * Finds lines of print in a bitmap and judges from their boxes whether they are running text,
 * words, numbers or list marks. linesOf works from the ink in each pixel row, and whiteIn from
 * pixel columns without ink in any row of a box; the tests combine both. Edges and widths are
 * compared in terms of the usual line height, so that they hold for small and large print. The
 * tests take lines from top to bottom, as linesOf returns them. Dots and bullets are looked up in
 * the page image, so lines passed to those tests must have coordinates that Pg_BoxOnPage can map
 * there.
 */
#include "pipeline/text/PrintLines.h"

#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <bit>
#include <span>

std::vector<Box> piecesOf(const Bitmap& print) {
    std::vector<Box> pieces;
    int code = 0;
    const auto take = [&pieces](const FoundComponent& found) {
        pieces.push_back(boxOf(found));
        return 0;
    };
    // With eight neighbours, strokes that meet only at a corner stay one piece.
    Ip_BoundBoxes1(imageRows(print), {.connectivity = Connectivity::Eight}, take, code);
    return pieces;
}

// The pixel at x itself is not looked at. Without ink within reach the result is reach + 1, so
// with a reach of 5 a 6 means none.
int distanceToInk(const Bitmap& image, int x, int y, int step, int reach) {
    int distance = 1;
    while (distance <= reach && !Bm_TestPixel(image, x + step * distance, y)) distance++;
    return distance;
}

// A median weighted by width: specks and short marks hardly count, however many there are. 0
// without any words.
int heightOfWords(const Bitmap& large) {
    const int letterGap = 2 * (Eng_Page().xDpi >> Pg_ScaleLevelX(2)) / 25; // typed letters stand far apart
    std::vector<Box> words;
    for (const Box& piece : piecesOf(closedH(large, letterGap))) // lines of a text may touch each other
        for (const PrintLine& line : linesOf(partOf(large, piece))) words.push_back(line);
    // A row of dots joined by the closing is low and long, and its width would give it much
    // weight.
    const auto isLeader = [&](const Box& word) {
        return 2 * heightOf(word) <= letterGap && widthOf(word) > 8 * heightOf(word);
    };
    std::erase_if(words, isLeader);
    std::ranges::stable_sort(words, {}, Box_Height);
    int64_t rest = 0;
    for (const Box& word : words) rest += Box_Width(word);
    // Goes through the words from low to high until half of the total width is used up. With
    // heights 5, 20, 24 and widths 10, 30, 100 the rest falls from 70 to 60, 30 and -70, so the
    // result is 24.
    rest /= 2;
    const auto middle = std::ranges::find_if(words, [&](const Box& word) { return (rest -= Box_Width(word)) < 0; });
    return middle == words.end() ? 0 : Box_Height(*middle);
}

int usualHeight(const std::vector<PrintLine>& lines) { return lines.empty() ? 0 : medianOf(lines, Box_Height); }

// Needs lines in order from top to bottom, or steps turn negative. The median keeps a few gaps
// between paragraphs from counting.
int usualStep(const std::vector<PrintLine>& lines) {
    std::vector<int> steps;
    for (size_t i = 1; i < lines.size(); i++) steps.push_back(centreRow(lines[i]) - centreRow(lines[i - 1]));
    return medianOf(steps);
}

namespace {

struct InkRow {
    Box box;
    int ink = 0;
};

// Tails that touch the next line have far less ink than the lines above and below.
bool isBetweenLines(const std::vector<InkRow>& rows, size_t at) {
    constexpr size_t lowestLine = 5;
    constexpr int farLess = 4;
    // Near the upper and lower end there are too few rows to compare with.
    if (at < lowestLine || at + lowestLine >= rows.size()) return false;
    const std::span<const InkRow> above(&rows[at - lowestLine], lowestLine), below(&rows[at + 1], lowestLine);
    const auto [leastAbove, mostAbove] = std::ranges::minmax(above, {}, &InkRow::ink);
    const auto [leastBelow, mostBelow] = std::ranges::minmax(below, {}, &InkRow::ink);
    const int ink = rows[at].ink;
    // Less than above but at most as much as below: of equal rows close together only the first
    // parts the lines. With peaks of 40 and 30 pixels, a row of 7 passes, as 28 is less than 30,
    // and one of 8 does not.
    return ink < leastAbove.ink && ink <= leastBelow.ink && farLess * ink < std::min(mostAbove.ink, mostBelow.ink);
}

// What hangs before fewer than half of the lines
std::vector<PrintLine> withoutLabels(std::vector<PrintLine> lines) {
    if (lines.empty()) return lines;
    const int edge = medianOf(lines, &Box::left);
    // Indented lines keep their start. One that ends before the edge shrinks to its last column
    // instead of getting its left behind its right.
    for (PrintLine& line : lines) line.left = std::min(std::max(line.left, edge), line.right);
    return lines;
}

// Around a picture, the edges of a text go to and fro, but most lines share both with one above or below.
bool shareEdges(const std::vector<PrintLine>& lines) {
    const int slack = usualHeight(lines) / 4;
    const auto areAlike = [slack](const PrintLine& above, const PrintLine& line) {
        return std::abs(above.left - line.left) <= slack && std::abs(above.right - line.right) <= slack;
    };
    size_t alike = 0;
    for (size_t i = 0; i < lines.size(); i++)
        alike +=
            (i > 0 && areAlike(lines[i - 1], lines[i])) || (i + 1 < lines.size() && areAlike(lines[i], lines[i + 1]));
    // A line counts once, whether it is like one neighbour or both; three in five must be.
    return 5 * alike >= 3 * lines.size();
}

// One as the other, as telephone numbers are. A narrow text ends early, and only some of its lines have tails.
bool areAsLong(const std::vector<PrintLine>& lines) {
    const int height = usualHeight(lines), start = medianOf(lines, &Box::left), end = medianOf(lines, &Box::right);
    // Both edges share one allowance. At a usual height of 30 they may be off by 10 pixels
    // together, and the line must be at least 25 high.
    const auto isAlike = [&](const PrintLine& line) {
        return 3 * (std::abs(line.left - start) + std::abs(line.right - end)) <= height &&
               6 * (height - heightOf(line)) <= height;
    };
    // The last line is tested by itself, since it is the one that ends early in a text. Nine in
    // ten means that fewer than ten lines must all be alike.
    return lines.size() > 3 && end - start < widthOfColumn(height) && isAlike(lines.back()) &&
           10 * std::ranges::count_if(lines, isAlike) >= 9 * std::ssize(lines);
}

} // namespace

Box inkOfRow(const Bitmap& print, int y) {
    const uint8_t* row = print.row(y);
    int first = 0, lastByte = (print.width - 1) / 8;
    if (Bm_NextSetBit(row, first, print.width) < 0) return {};
    while (!row[lastByte]) lastByte--;
    // The highest bit of a byte is its leftmost pixel, so the lowest set bit is the last ink. Byte
    // 2 with the bits 01010000 gives 16 + 7 - 4 = 19.
    return {.left = first, .top = y, .right = 8 * lastByte + 7 - std::countr_zero(row[lastByte]), .bottom = y};
}

std::vector<PrintLine> linesOf(const Bitmap& print) {
    std::vector<InkRow> rows(size_t(print.height));
    for (int y = 0; y < print.height; y++) rows[size_t(y)] = {inkOfRow(print, y), countInk(print.row(y), print.width)};
    std::vector<PrintLine> lines;
    bool isInLine = false;
    for (size_t i = 0; i < rows.size(); i++) {
        // A thin row between two lines is treated as blank: it ends the line above, and its ink
        // goes into neither box.
        const bool hasInk = rows[i].ink && !isBetweenLines(rows, i);
        if (hasInk && !isInLine) lines.emplace_back();
        if (hasInk) Box_Union(lines.back(), rows[i].box);
        isInLine = hasInk;
    }
    return lines;
}

std::vector<PrintLine> linesIn(const Bitmap& print, const Box& box) {
    constexpr int smallest = 3;
    std::vector<PrintLine> lines = linesOf(partOf(print, box));
    std::erase_if(lines, [](const PrintLine& line) { return heightOf(line) < smallest || widthOf(line) < smallest; });
    // linesOf counts from the corner of the part, callers from that of the whole image.
    for (PrintLine& line : lines) line = movedBy(line, box.left, box.top);
    return lines;
}

std::vector<ColumnSpan> whiteIn(const Bitmap& large, const Box& box, int widestBlank) {
    const Bitmap print = partOf(large, box);
    std::vector<uint8_t> ink(size_t(print.width + 7) / 8); // of all rows
    for (int y = 0; y < print.height; y++)
        for (size_t i = 0; i < ink.size(); i++) ink[i] |= print.row(y)[i];
    std::vector<ColumnSpan> white;
    // Starting at the far end makes the first difference negative, so that the left margin is no
    // white; the right one is not reported either, as no run follows it.
    int lastInk = print.width;
    forEachRun(ink.data(), print.width, [&](int first, int last) {
        // Runs 0 to 9 and 30 to 40 with a widestBlank of 15 give 30 - 9 = 21, and the white from
        // 10 to 29, moved by box.left.
        if (first - lastInk > widestBlank) white.push_back({box.left + lastInk + 1, box.left + first - 1});
        lastInk = last;
    });
    return white;
}

std::vector<Box> columnsIn(const Bitmap& large, const Box& box, int widestBlank) {
    std::vector<Box> columns{box};
    for (const ColumnSpan& white : whiteIn(large, box, widestBlank)) {
        // Splits the last column at each white, which works because these come from left to right.
        // A box from 0 to 40 with white from 10 to 29 becomes 0 to 9 and 30 to 40. Without white
        // the box itself is the only column.
        columns.push_back(columns.back());
        columns[columns.size() - 2].right = white.first - 1;
        columns.back().left = white.last + 1;
    }
    return columns;
}

bool areWords(const std::vector<PrintLine>& lines) {
    if (lines.empty()) return true;
    const int height = usualHeight(lines), edge = medianOf(lines, &Box::right);
    // Numbers are short and end at a common right edge, within half a line height. Four such lines
    // in five are enough to deny words.
    const auto isNumber = [&](const PrintLine& line) {
        return widthOf(line) <= widthOfEntry(height) && 2 * std::abs(line.right - edge) <= height;
    };
    return widthOf(boxAround(lines)) > 4 * height && !areAsLong(lines) &&
           5 * std::ranges::count_if(lines, isNumber) < 4 * std::ssize(lines);
}

namespace {

Bitmap onPage(const PrintLine& line) {
    return partOf(Eng_PageImage(), clipped(Pg_BoxOnPage(line), wholeOf(Eng_PageImage())));
}

// Of its last sign, where that has nothing else. It may touch the letter before it on the large image.
std::vector<Box> dotsAtEnd(const PrintLine& line) {
    const Bitmap print = onPage(line);
    Box sign = Bm_InkBounds(print);
    const int height = Box_Height(sign);
    const std::vector<int> columns = Bm_ColumnPixelCounts(print, sign);
    // Counts back from the right to the first column without ink, which leaves the last sign. If
    // there is none, the count is the whole width and the left edge stays.
    sign.left = sign.right + 1 - int(std::find(columns.rbegin(), columns.rend(), 0) - columns.rbegin());
    const std::vector<Box> dots = piecesOf(partOf(print, sign));
    const auto isDot = [&](const Box& dot) { return 4 * std::max(Box_Width(dot), Box_Height(dot)) <= height; };
    // One piece larger than a quarter of the height makes the result empty, so callers can go by
    // the number of dots alone.
    return std::ranges::all_of(dots, isDot) ? dots : std::vector<Box>{};
}

// Small and solid, but no dot of a leader
bool isBullet(const PrintLine& line, int lineHeight) {
    const Bitmap print = onPage(line);
    const Box ink = Bm_InkBounds(print);
    const int heightOnPage = lineHeight * print.height / heightOf(line);
    const auto [least, most] = std::minmax({Box_Width(ink), Box_Height(ink)});
    return 4 * least >= heightOnPage && 3 * most <= 2 * heightOnPage &&
           3 * Bm_CountPixels(print) >= int64_t{2} * Box_Width(ink) * Box_Height(ink);
}

} // namespace

bool endsInColon(const PrintLine& line) {
    const std::vector<Box> dots = dotsAtEnd(line);
    return dots.size() == 2 && sharedColumns(dots[0], dots[1]) >= 0; // one above the other
}

bool isMark(const PrintLine& line, int lineHeight) {
    // The second case takes short labels that end in a single dot, such as a number in a list.
    return isBullet(line, lineHeight) || (widthOf(line) <= 3 * lineHeight && dotsAtEnd(line).size() == 1);
}

bool haveMarks(const Bitmap& print, const std::vector<PrintLine>& lines) {
    const int height = usualHeight(lines);
    const std::vector<Box> columns = columnsIn(print, boxAround(lines), height / 3);
    const std::vector<PrintLine> marks = linesIn(print, columns.front()); // further lines have none
    const auto isOne = [&](const PrintLine& line) { return isMark(line, height); };
    // Without white behind the marks the first column is the whole text, which the test for more
    // than one column rejects.
    return columns.size() > 1 && !marks.empty() && 5 * std::ranges::count_if(marks, isOne) >= 4 * std::ssize(marks);
}

bool isRunningText(const std::vector<PrintLine>& whole) {
    const std::vector<PrintLine> lines = withoutLabels(whole);
    constexpr size_t many = 6;
    if (lines.size() < 3) return false;
    const int widest =
        widthOf(*std::ranges::max_element(lines, {}, [](const PrintLine& line) { return widthOf(line); }));
    const auto areMostFull = [&](int percent) {
        const auto isFull = [&](const PrintLine& line) { return 100 * widthOf(line) >= percent * widest; };
        return 5 * std::ranges::count_if(lines, isFull) >= 3 * ptrdiff_t(lines.size());
    };
    // Entries of a table do not all end at one edge, as justified lines do: their columns may be a little narrower.
    const int height = usualHeight(lines);
    // Shared edges are compared on the whole lines, widths only after labels are cut off. With
    // fewer than six lines only the test at 80 percent is left.
    const bool isJustified = lines.size() >= many && (areMostFull(95) || shareEdges(whole));
    return (isJustified || areMostFull(80)) && widest > widthOfColumn(height) - (isJustified ? height : 0);
}

constexpr size_t manyLines = 5; // in fewer, word gaps may happen to stand below each other

size_t countGutters(const Bitmap& print, const std::vector<PrintLine>& lines) {
    if (lines.empty()) return 0;
    // Few lines need white twice as wide before it counts as a gutter.
    const int widestBlank = (lines.size() < manyLines ? 2 : 1) * usualHeight(lines);
    return whiteIn(print, boxAround(withoutLabels(lines)), widestBlank).size();
}

ZonePrint zonePrint(const Bitmap& print, Point place) {
    // Thin strokes count as much as heavy ones.
    std::vector<PrintLine> lines = linesOf(doubledColumns(halvedColumns(print, RasterCode::Or), print.width));
    // Below manyLines, 0 means that gutters were not looked for, and the lines may still pass as
    // text.
    const size_t gutters = lines.size() < manyLines ? 0 : countGutters(print, lines);
    const bool isText = gutters == 0 && isRunningText(lines);
    // Moved last, because countGutters cuts its box out of print and needs the coordinates of that
    // image.
    for (PrintLine& line : lines) line = movedBy(line, place.x, place.y);
    return {std::move(lines), gutters, isText};
}

/*
 * Finds lines of text within pictures and moves them to a mask of their own. Components of a
 * letter's size are collected from the page, chained from left to right into rows, and kept if
 * little other ink shares their box and they have company above or below or look like a number.
 * Letters and rows are in page pixels, the masks in reduced ones, so coordinates are shifted when
 * the rows are painted.
 */
#include "pipeline/pictures/LinesInPictures.h"

#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace {

struct Letter {
    Box box;
    int64_t ink;
};

std::vector<Letter> lettersIn(const Bitmap& area, const ReductionShifts& shifts) {
    const Bitmap& page = Eng_PageImage();
    const int lowest = std::max(Eng_Page().yDpi / 30, 4); // the dots of a photo are lower
    const int highest = Eng_Page().yDpi / 2;
    std::vector<Letter> letters;
    const auto take = [&](const FoundComponent& found) {
        // Up to ten times as wide as high, so that joined letters pass. More than an eighth must
        // be ink: over 100 pixels in a box of 40 by 20, which thin frames don't reach.
        if (found.height <= highest && found.width <= 10 * found.height &&
            8 * found.pixels > int64_t(found.width) * found.height)
            letters.push_back({boxOf(found), found.pixels});
        // Nothing needs to be kept as a component, because the letter has been noted already.
        return false;
    };
    Ccr_CreateForBitmap(page, area, {shifts.x, shifts.y},
                        {.connectivity = Connectivity::Eight, .filter = take, .minHeight = lowest});
    // rowsOf relies on the order from left to right.
    std::ranges::sort(letters, {}, [](const Letter& letter) { return std::pair(letter.box.left, letter.box.top); });
    return letters;
}

// A row under construction. It starts with one letter, so the mean height never divides by zero.
// The last letter alone decides what may follow.
struct Line {
    Box box, last;
    int64_t ink;
    int letters, heights; // the heights of all letters together
    int highest;

    int height() const { return heights / letters; }
};

// Letters share their x height with the next one, which is no further away than the next word.
bool goesOn(const Line& line, const Box& next) {
    // Half of the higher box must be shared: heights of 20 and 12 need 10 common rows.
    return 2 * (sharedRows(line.last, next) + 1) >= std::max(Box_Height(line.last), Box_Height(next));
}
bool hasEnded(const Line& line, const Box& next) { return next.left - line.last.right > 2 * Box_Height(line.last); }

void append(Line& line, const Letter& letter) {
    Box_Union(line.box, letter.box);
    line.last = letter.box;
    line.ink += letter.ink;
    line.heights += Box_Height(letter.box);
    line.highest = std::max(line.highest, Box_Height(letter.box));
    ++line.letters;
}

// Dots and blots of a photo may stand in a row, too, but not alone.
bool hasNothingElse(const Line& line) {
    // A box over three times the mean height means that the row climbs or wanders.
    if (Box_Height(line.box) > 3 * line.height()) return false;
    int64_t ink = 0;
    for (int y = line.box.top; y <= line.box.bottom; ++y)
        ink += inkInRange(Eng_PageImage().row(y), line.box.left, line.box.right);
    // The letters must hold more than three quarters of the ink in their box, whatever else it
    // belongs to.
    return 4 * line.ink > 3 * ink;
}

// Letters come sorted by their left edge, so a row too far behind one letter is too far behind all
// later ones and can be closed. A letter joins the first open row that fits, or starts a new one.
std::vector<Line> rowsOf(const std::vector<Letter>& letters) {
    std::vector<Line> rows, open;
    for (const Letter& letter : letters) {
        // Rows that go on keep their order in front; the ended ones gather at the back, to be
        // tested and erased.
        const auto ended =
            std::ranges::stable_partition(open, [&](const Line& line) { return !hasEnded(line, letter.box); });
        std::ranges::copy_if(ended, std::back_inserter(rows), hasNothingElse);
        open.erase(ended.begin(), ended.end());
        const auto before = std::ranges::find_if(open, [&](const Line& line) { return goesOn(line, letter.box); });
        if (before != open.end())
            append(*before, letter);
        else
            open.push_back({letter.box, letter.box, letter.ink, 1, Box_Height(letter.box), Box_Height(letter.box)});
    }
    std::ranges::copy_if(open, std::back_inserter(rows), hasNothingElse);
    return rows;
}

bool areInOneColumn(const Line& one, const Line& other) {
    return 2 * other.height() > one.height() && other.height() < 2 * one.height() &&
           sharedColumns(one.box, other.box) >= 0;
}

// The figures of a number are as high as its row. Beside the bar of a chart it has white on its other sides.
bool isNumber(const Line& row) {
    constexpr int fewestFigures = 2, fewestSides = 3;
    const int height = row.height(), rim = height / 2;
    // The box may be a tenth higher than the highest figure: 22 pixels for 20.
    if (row.letters < fewestFigures || 10 * Box_Height(row.box) > 11 * row.highest) return false;
    const Box &box = row.box, above{.left = box.left, .top = box.top - rim, .right = box.right, .bottom = box.top - 1},
              left{.left = box.left - rim, .top = box.top, .right = box.left - 1, .bottom = box.bottom};
    // The strip above, moved by the row's height and its own, lies just below the row; the right
    // one comes from the left one likewise. One of the four may hold ink.
    const Box sides[] = {above, movedBy(above, 0, Box_Height(box) + rim), left, movedBy(left, Box_Width(box) + rim, 0)};
    const auto isWhite = [](const Box& side) { return Bm_IsEmpty(partOf(Eng_PageImage(), side)); };
    return std::ranges::count_if(sides, isWhite) >= fewestSides;
}

// A few letters are a line where more stand above or below them.
std::vector<Line> linesOf(std::vector<Line> rows) {
    constexpr int fewestLetters = 6;
    const auto topOf = [](const Line& row) { return row.box.top; };
    // The searches below need the rows sorted by their tops.
    std::ranges::sort(rows, {}, [](const Line& row) { return std::pair(row.box.top, row.box.left); });
    std::vector<Line> lines;
    for (const Line& row : rows) {
        // Tops up to six letter heights away count. The row finds itself as well, so six letters
        // are enough without company, while two rows of three support each other.
        const int reach = 6 * row.height();
        const auto first = std::ranges::lower_bound(rows, row.box.top - reach, {}, topOf);
        const auto end = std::ranges::upper_bound(rows, row.box.top + reach, {}, topOf);
        int letters = 0;
        for (auto near = first; near != end && letters < fewestLetters; ++near)
            if (areInOneColumn(row, *near)) letters += near->letters;
        if (letters >= fewestLetters || isNumber(row)) lines.push_back(row);
    }
    return lines;
}

} // namespace

void takeLines(Bitmap& pictures, Bitmap& lines, const PassSettings& settings) {
    const ReductionShifts& shifts = settings.shifts;
    Bitmap print = blankLike(pictures);
    // Seen with what goes on outside
    const Bitmap surroundings = dilatedV(dilatedH(pictures, settings.across(40)), settings.down(10));
    for (const Line& line : linesOf(rowsOf(lettersIn(surroundings, shifts))))
        for (int y = line.box.top >> shifts.y; y <= line.box.bottom >> shifts.y; ++y)
            Bm_SetBitRange(print.row(y), line.box.left >> shifts.x, line.box.right >> shifts.x);
    // Without lines both masks stay untouched.
    if (Bm_IsEmpty(print)) return;
    const int across = settings.across(5), down = settings.down(5);
    // The closed print takes the white between its lines along, and the opening drops slivers that
    // are left of the pictures.
    pictures = openedV(openedH(without(pictures, closedByBlock(print, across, down)), across), down);
    // Lines found earlier are kept. The mask handed back has the rows' own boxes, not the closed
    // form.
    if (lines) add(print, lines);
    lines = std::move(print);
}

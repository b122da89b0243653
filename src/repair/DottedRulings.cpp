// Rulings of dots or dashes.

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

using hostara::BitImage;

namespace {

// A level row is looked at as it stands, an upright one as if the page lay on its side.
struct Mark {
    int first, last, top, bottom;
    int length() const { return last - first + 1; }
};

// The tolerance grows with the larger value: 10 and 13 are alike (3 <= 1 + 2), 10 and 14 are not.
bool areAlike(int one, int other) { return std::abs(one - other) <= 1 + std::max(one, other) / 5; }

struct RowOfMarks {
    std::vector<Mark> marks;
    int distance = 0; // from one to the next; unknown while there is one

    int first() const { return marks.front().first; }
    int last() const { return marks.back().last; }

    // Some may be missing, where print touches the ruling.
    bool take(const Mark& next) {
        // Up to three marks in succession may be missing.
        constexpr int mostSteps = 4;
        const Mark& latest = marks.back();
        const int step = next.first - latest.first, gap = next.first - latest.last - 1;
        // The comparison is with the latest mark, not the first, so a ruling may climb or sink by
        // a pixel from mark to mark.
        if (gap < 1 || !areAlike(next.length(), latest.length()) || std::abs(next.top - latest.top) > 1 ||
            std::abs(next.bottom - latest.bottom) > 1)
            return false;
        // The second mark sets the distance, from start to start. As the gap is at least 1, it
        // can't be 0 in the division below.
        if (distance == 0) {
            if (gap > 2 * std::max(latest.length(), latest.bottom - latest.top + 1) + 1) return false;
            distance = step;
        }
        // Rounded to the nearest count. At distance 10, a step of 31 makes 3 steps, so two marks
        // are missing; a step of 14 makes 1 and fails, being too far from 10.
        const int steps = (step + distance / 2) / distance;
        if (steps < 1 || steps > mostSteps || !areAlike(step, steps * distance)) return false;
        marks.push_back(next);
        return true;
    }

    bool isLong(int leastLength) const {
        constexpr int fewest = 8;
        const int length = last() - first(), count = int(marks.size());
        // About three quarters of the places must be filled: 8 marks at distance 10 may span 106
        // pixels, but not 107.
        return count >= fewest && length >= leastLength && 4 * count * distance >= 3 * length;
    }
};

std::vector<RowOfMarks> rowsOf(std::vector<Mark> marks, int leastLength) {
    if (marks.empty()) return {};
    // take() accepts a mark only to the right of the latest one, so rows must grow from left to
    // right.
    std::ranges::stable_sort(marks, {}, &Mark::first);
    std::vector<RowOfMarks> rows;
    // Slots are shifted by one and have one to spare, so that the tops above and below can be
    // looked up without leaving the vector.
    std::vector<int> latest(size_t(std::ranges::max(marks, {}, &Mark::top).top) + 3, -1); // row whose end has this top
    for (const Mark& mark : marks) {
        const auto at = latest.begin() + mark.top + 1;
        // The search itself appends the mark, as take() changes the row that accepts it.
        const auto found =
            std::find_if(at - 1, at + 2, [&](int row) { return row >= 0 && rows[size_t(row)].take(mark); });
        // The row leaves its old slot, because its end now has the top of this mark. An index
        // equal to the size stands for a new row.
        const int row = found == at + 2 ? int(rows.size()) : std::exchange(*found, -1);
        if (row == std::ssize(rows)) rows.push_back({{mark}});
        *at = row;
    }
    std::erase_if(rows, [=](const RowOfMarks& row) { return !row.isLong(leastLength); });
    return rows;
}

// The page, or the page on its side
class Ink {
public:
    Ink(BitImage& page, bool onItsSide) : image(page), isTurned(onItsSide) {}

    // Digits below each other are not filled, or stand beside others; so do the dots of a screen.
    bool isRuling(const RowOfMarks& row, int around) const {
        // Free means at least 70 % ink within the box, and white above and below its middle
        // column. Four fifths of the marks must pass, so 8 of 10.
        const auto standsFree = [&](const Mark& mark) {
            int ink = 0, pixels = 0;
            for (int x = mark.first; x <= mark.last; ++x)
                for (int y = mark.top; y <= mark.bottom; ++y, ++pixels) ink += isInk(x, y);
            for (int i = 1; i <= around; ++i)
                for (const int y : {mark.top - i, mark.bottom + i})
                    if (isInk((mark.first + mark.last) / 2, y)) return false;
            return 10 * ink >= 7 * pixels;
        };
        return 5 * std::ranges::count_if(row.marks, standsFree) >= 4 * std::ssize(row.marks);
    }

    // Leaders and blanks begin or end beside a word.
    bool isBeside(const Bitmap& words, const RowOfMarks& row, int height) const {
        // The walk runs a quarter of a letter's height above the marks, where it passes over low
        // dots and meets letters. The first ink decides. For level rows only: `words` is read
        // without swapping the coordinates.
        const auto meetsWord = [&, y = row.marks.front().top - height / 4](int x, int step) {
            for (const int end = x + 3 * height * step; x != end; x += step)
                if (isInk(x, y)) return Bm_TestPixel(words, x, y);
            return false;
        };
        return meetsWord(row.first(), -1) || meetsWord(row.last(), 1);
    }

    // On to what it meets: another ruling, or the corner of its frame
    void close(const RowOfMarks& row) {
        // Places of missing marks are filled too, as thick as the mark after them.
        for (size_t i = 1; i < row.marks.size(); ++i) fill(row.marks[i - 1].last, row.marks[i].first, row.marks[i]);
        const auto fillUpToInk = [&](const Mark& mark, int end, int step) {
            // Without ink within one distance the end stays where it is.
            for (int x = end + step; std::abs(x - end) <= row.distance; x += step)
                if (isInk(x, (mark.top + mark.bottom) / 2)) return fill(std::min(x, end), std::max(x, end), mark);
        };
        fillUpToInk(row.marks.front(), row.first(), -1);
        fillUpToInk(row.marks.back(), row.last(), 1);
    }

private:
    BitImage& image;
    const bool isTurned;

    uint8_t* rowAt(int y) const { return &image.rows[size_t(y) * size_t(image.bytesPerRow)]; }

    bool isInk(int x, int y) const {
        // Once swapped, these are places on the page. Beyond its edges all is white, so callers
        // may step across them.
        if (isTurned) std::swap(x, y);
        return x >= 0 && y >= 0 && x < image.width && y < image.height && Bm_TestBit(rowAt(y), x);
    }

    void fill(int first, int last, const Mark& thickness) {
        const auto& [_, __, top, bottom] = thickness;
        // On its side, first to last are rows of the page, and top to bottom are columns.
        if (isTurned)
            for (int y = first; y <= last; ++y) Bm_SetBitRange(rowAt(y), top, bottom);
        else
            for (int y = top; y <= bottom; ++y) Bm_SetBitRange(rowAt(y), first, last);
    }
};

}

std::optional<BitImage> withSolidRulings(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters), thickest = height / 2 + 1, longest = 2 * height;
    if (height == 0) return std::nullopt;
    const Bitmap print = lettersInLines(image, letters); // as a column of ones
    std::vector<Mark> levelMarks, uprightMarks;
    for (const std::vector<Box>* boxes : {&letters.boxes, &letters.marks})
        for (const Box& box : *boxes) {
            if (Bm_TestPixel(print, box.left, box.top)) continue;
            // A small dot goes into both lists, as it may belong to a ruling of either direction.
            // With letters 20 high, marks are up to 11 thick and 40 long.
            if (Box_Height(box) <= thickest && Box_Width(box) <= longest)
                levelMarks.push_back({box.left, box.right, box.top, box.bottom});
            if (Box_Width(box) <= thickest && Box_Height(box) <= longest)
                uprightMarks.push_back({box.top, box.bottom, box.left, box.right});
        }
    std::vector<RowOfMarks> level = rowsOf(std::move(levelMarks), 5 * height),
                            upright = rowsOf(std::move(uprightMarks), 3 * height);
    if (level.empty() && upright.empty()) return std::nullopt;
    BitImage result = image;
    // Both write to the same image, so every row must be judged before the first is closed: filled
    // gaps would count as ink in the tests.
    Ink ink(result, false), inkOnItsSide(result, true);
    std::erase_if(level, [&](const RowOfMarks& row) { // dashes may be typed
        return 3 * row.distance > height || !ink.isRuling(row, height / 3) || ink.isBeside(print, row, height);
    });
    std::erase_if(upright, [&](const RowOfMarks& row) { return !inkOnItsSide.isRuling(row, height / 3); });
    if (level.empty() && upright.empty()) return std::nullopt;
    for (const RowOfMarks& row : level) ink.close(row);
    // Upright rulings come last and can run on to the level ones that have just been closed.
    for (const RowOfMarks& row : upright) inkOnItsSide.close(row);
    return result;
}

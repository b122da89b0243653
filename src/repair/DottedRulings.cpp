// Rulings of dots or dashes.

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>
#include <vector>

using hostara::BitImage;

namespace {

// A level row is looked at as it stands, an upright one as if the page lay on its side.
struct Mark {
    int first, last, top, bottom;
    int length() const { return last - first + 1; }
};

bool areAlike(int one, int other) { return std::abs(one - other) <= 1 + std::max(one, other) / 5; }

struct RowOfMarks {
    std::vector<Mark> marks;
    int distance = 0; // from one to the next; unknown while there is one

    int first() const { return marks.front().first; }
    int last() const { return marks.back().last; }

    // Some may be missing, where print touches the ruling.
    bool take(const Mark& next) {
        constexpr int mostSteps = 4;
        const Mark& latest = marks.back();
        const int step = next.first - latest.first, gap = next.first - latest.last - 1;
        if (gap < 1 || !areAlike(next.length(), latest.length()) || std::abs(next.top - latest.top) > 1 ||
            std::abs(next.bottom - latest.bottom) > 1)
            return false;
        if (distance == 0) {
            if (gap > 2 * std::max(latest.length(), latest.bottom - latest.top + 1) + 1) return false;
            distance = step;
        }
        const int steps = (step + distance / 2) / distance;
        if (steps < 1 || steps > mostSteps || !areAlike(step, steps * distance)) return false;
        marks.push_back(next);
        return true;
    }

    bool isEven() const {
        constexpr int fewest = 4;
        const int count = int(marks.size());
        return count >= fewest && 4 * count * distance >= 3 * (last() - first());
    }

    // Behind a ruling that crosses it
    bool reaches(int place) const { return place - last() <= 3 * distance; }
    bool goesOnIn(const RowOfMarks& next) const {
        return next.first() > last() && reaches(next.first()) &&
               std::abs(next.marks.front().top - marks.back().top) <= 1 &&
               std::abs(next.marks.front().bottom - marks.back().bottom) <= 1;
    }
};

// Together with the pieces in which they go on. The rows come by their first marks.
std::vector<RowOfMarks> longRulings(const std::vector<RowOfMarks>& rows, int leastLength) {
    constexpr size_t fewest = 8;
    struct Whole {
        int last = 0;
        size_t marks = 0;
    };
    std::vector<Whole> wholes(rows.size()); // each at its first piece
    std::vector<size_t> firsts(rows.size());
    std::iota(firsts.begin(), firsts.end(), size_t(0));
    for (size_t i = 0; i < rows.size(); ++i) {
        Whole& whole = wholes[firsts[i]];
        whole = {std::max(whole.last, rows[i].last()), whole.marks + rows[i].marks.size()};
        for (size_t k = i + 1; k < rows.size() && rows[i].reaches(rows[k].first()); ++k)
            if (rows[i].goesOnIn(rows[k])) firsts[k] = firsts[i];
    }
    std::vector<RowOfMarks> found;
    for (size_t i = 0; i < rows.size(); ++i) {
        const Whole& whole = wholes[firsts[i]];
        if (whole.marks >= fewest && whole.last - rows[firsts[i]].first() >= leastLength) found.push_back(rows[i]);
    }
    return found;
}

std::vector<RowOfMarks> rowsOf(std::vector<Mark> marks, int leastLength) {
    if (marks.empty()) return {};
    std::ranges::stable_sort(marks, {}, &Mark::first);
    std::vector<RowOfMarks> rows;
    std::vector<int> latest(size_t(std::ranges::max(marks, {}, &Mark::top).top) + 3, -1); // row whose end has this top
    for (const Mark& mark : marks) {
        const auto at = latest.begin() + mark.top + 1;
        const auto found =
            std::find_if(at - 1, at + 2, [&](int row) { return row >= 0 && rows[size_t(row)].take(mark); });
        const int row = found == at + 2 ? int(rows.size()) : std::exchange(*found, -1);
        if (row == std::ssize(rows)) rows.push_back({{mark}});
        *at = row;
    }
    std::erase_if(rows, [](const RowOfMarks& row) { return !row.isEven(); });
    return longRulings(rows, leastLength);
}

// The page, or the page on its side
class Ink {
public:
    Ink(BitImage& page, bool onItsSide) : image(page), isTurned(onItsSide) {}

    // Digits below each other are not filled, or stand beside others; so do the dots of a screen.
    bool isRuling(const RowOfMarks& row, int around) const {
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

    // On to what it meets: another ruling, or the corner of its frame
    void close(const RowOfMarks& row) {
        for (size_t i = 1; i < row.marks.size(); ++i) fill(row.marks[i - 1].last, row.marks[i].first, row.marks[i]);
        const auto fillUpToInk = [&](const Mark& mark, int end, int step) {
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
        if (isTurned) std::swap(x, y);
        return x >= 0 && y >= 0 && x < image.width && y < image.height && Bm_TestBit(rowAt(y), x);
    }

    void fill(int first, int last, const Mark& thickness) {
        const auto& [_, __, top, bottom] = thickness;
        if (isTurned)
            for (int y = first; y <= last; ++y) Bm_SetBitRange(rowAt(y), top, bottom);
        else
            for (int y = top; y <= bottom; ++y) Bm_SetBitRange(rowAt(y), first, last);
    }
};

bool haveUprightBetween(const BitImage& image, int left, int right, int y, int height) {
    const int top = std::max(y - height, 0), bottom = std::min(y + height, image.height - 1);
    for (int x = left; x <= right; ++x) {
        int row = top;
        while (row <= bottom && Bm_TestBit(&image.rows[size_t(row) * size_t(image.bytesPerRow)], x)) ++row;
        if (row > bottom) return true;
    }
    return false;
}

// Leaders and blanks begin or end beside a word, with no ruling between.
bool isBesideWord(const RowOfMarks& row, const PrintedLetters& letters, int height, const BitImage& image) {
    const int top = row.marks.front().top;
    return std::ranges::any_of(letters.boxes, [=, &row](const Box& letter) {
        const int away = std::max(row.first() - letter.right, letter.left - row.last());
        return 3 * Box_Height(letter) >= 2 * height && letter.top <= top && letter.bottom >= top - height / 4 &&
               away > 0 && away < 3 * height &&
               !haveUprightBetween(image, std::min(letter.right, row.last()) + 1,
                                   std::max(letter.left, row.first()) - 1, top, height);
    });
}

// A column of figures may hold many a 1, as upright and as filled as a dash. But these stand in lines, with others as
// tall. The dashes of the next ruling are as thin.
bool areOnes(const RowOfMarks& upright, const PrintedLetters& letters) {
    const auto standsInLine = [&](const Mark& mark) {
        const int thickness = mark.bottom - mark.top + 1, most = 1 + mark.length() / 10;
        return std::ranges::any_of(letters.boxes, [=](const Box& letter) {
            return std::abs(letter.top - mark.first) <= most && std::abs(letter.bottom - mark.last) <= most &&
                   Box_Width(letter) >= 2 * thickness;
        });
    };
    return 2 * std::ranges::count_if(upright.marks, standsInLine) > std::ssize(upright.marks);
}

// Grey frames come as pixels scattered in narrow strips. Those of grey areas fill more than a strip, and rulings that
// stand alone or cross each other have no corners. Empty: there are none.
Bitmap greyFrames(const BitImage& image, const PrintedLetters& letters, int height) {
    constexpr int anyLength = 1 << 20;
    const int thickest = height / 4 + 1;
    Bitmap marks = Bm_Create(image.width, image.height);
    for (const std::vector<Box>* boxes : {&letters.boxes, &letters.marks})
        for (const Box& box : *boxes)
            if (std::max(Box_Width(box), Box_Height(box)) <= height &&
                std::min(Box_Width(box), Box_Height(box)) <= thickest)
                for (int y = box.top; y <= box.bottom; ++y) Bm_SetBitRange(marks.row(y), box.left, box.right);
    // Letters that touch a side leave gaps in it.
    const Bitmap levelParts = longRuns(joinedH(dilatedV(marks, 3), height / 2), 2 * height, anyLength),
                 level = longRuns(joinedH(levelParts, 2 * height), 5 * height, anyLength);
    if (Bm_IsEmpty(level)) return {};
    const Bitmap uprightParts = longRuns(joinedV(dilatedH(marks, 3), height / 2), anyLength, 2 * height),
                 upright = longRuns(joinedV(uprightParts, 2 * height), anyLength, 3 * height);
    const Bitmap corners = common(without(level, erodedH(level, height)), without(upright, erodedV(upright, height)));
    if (Bm_IsEmpty(corners)) return {};
    Bitmap strips = united(level, upright);
    const Bitmap areas = openedV(openedH(closedByBlock(strips, thickest, thickest), height), height);
    takeConnected(areas, strips, FillMode::Connected8);
    Bitmap frames = connectedTo(corners, strips, FillMode::Connected8);
    return Bm_IsEmpty(frames) ? Bitmap() : std::move(frames);
}

}

std::optional<BitImage> withSolidRulings(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters), thickest = height / 2 + 1, longest = 2 * height;
    if (height == 0) return std::nullopt;
    std::vector<Mark> levelMarks, uprightMarks;
    for (const std::vector<Box>* boxes : {&letters.boxes, &letters.marks})
        for (const Box& box : *boxes) {
            if (Box_Height(box) <= thickest && Box_Width(box) <= longest)
                levelMarks.push_back({box.left, box.right, box.top, box.bottom});
            if (Box_Width(box) <= thickest && Box_Height(box) <= longest)
                uprightMarks.push_back({box.top, box.bottom, box.left, box.right});
        }
    std::vector<RowOfMarks> level = rowsOf(std::move(levelMarks), 5 * height),
                            upright = rowsOf(std::move(uprightMarks), 3 * height);
    // Dashes may be typed: only as sides of a frame are they rulings.
    std::erase_if(level, [&](const RowOfMarks& row) {
        const auto endsAtUpright = [&](int x) {
            return std::ranges::any_of(upright, [&](const RowOfMarks& side) {
                const Mark& mark = side.marks.front();
                const Box box{.left = mark.top, .top = side.first(), .right = mark.bottom, .bottom = side.last()};
                const int y = row.marks.front().top;
                return hasMiddleIn({.left = x, .top = y, .right = x, .bottom = y}, grownBy(box, 2 * side.distance));
            });
        };
        const bool isSide = endsAtUpright(row.first()) && endsAtUpright(row.last());
        return !isSide && (3 * row.distance > height || isBesideWord(row, letters, height, image));
    });
    const Bitmap grey = greyFrames(image, letters, height);
    if (level.empty() && upright.empty() && !grey) return std::nullopt;
    BitImage result = image;
    Ink ink(result, false), inkOnItsSide(result, true);
    const auto keepRulings = [=](std::vector<RowOfMarks>& rows, const Ink& page) {
        std::erase_if(rows, [&](const RowOfMarks& row) { return !page.isRuling(row, height / 3); });
    };
    keepRulings(level, ink);
    keepRulings(upright, inkOnItsSide);
    std::erase_if(upright, [&](const RowOfMarks& row) { return areOnes(row, letters); });
    if (level.empty() && upright.empty() && !grey) return std::nullopt;
    for (const RowOfMarks& row : level) ink.close(row);
    for (const RowOfMarks& row : upright) inkOnItsSide.close(row);
    if (grey) putInk(united(inkOf(result, wholeOf(result)), grey), wholeOf(result), result);
    return result;
}

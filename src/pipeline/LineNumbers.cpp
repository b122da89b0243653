/*
 * Finds a column of line numbers left of the text and moves it from the text image to a mask of
 * its own. Word boxes from the large page image are narrowed down to those that come first in
 * their rows, then to the fullest column, then to its longest evenly spaced stretch. That stretch
 * must change from one digit to two at the right place, mostly lack stops, and have running text
 * beside it. If a test fails, the images stay as they were.
 */
#include "pipeline/RegionSearch.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/PageLevels.h"
#include "pipeline/PrintLines.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <vector>

namespace {

using Words = std::vector<Box>;

Words wordsOf(const Bitmap& print, const PassSettings& settings) {
    Words words;
    // Components are placed with the margins counted in, boxes without them: with a margin of 32,
    // one at 132 and 20 wide becomes 100 to 119.
    const int left = print.margins.left, top = print.margins.top;
    const Bitmap joined = closedH(print, settings.across(10));
    for (const CcrComponent& found : Ccr_CreateFromBitmap(joined, {.minHeight = settings.down(4)}).components)
        words.push_back({.left = found.left - left,
                         .top = found.top - top,
                         .right = found.left - left + found.width - 1,
                         .bottom = found.top - top + found.height - 1});
    return words;
}

Box boxAround(const Words& words) {
    Box box;
    for (const Box& word : words) Box_Union(box, word);
    return box;
}

// Short words with nothing left of them
Words firstInTheirRows(const Words& words, int rows) {
    // INT_MAX marks a row without ink. Boxes must lie within the rows, as they index this list
    // unchecked.
    std::vector<int> firstInk(size_t(rows), INT_MAX);
    for (const Box& word : words)
        for (int y = word.top; y <= word.bottom; y++) firstInk[size_t(y)] = std::min(firstInk[size_t(y)], word.left);
    Words first = words;
    std::erase_if(first, [&](const Box& word) {
        return widthOf(word) > 3 * heightOf(word) || firstInk[size_t(middleOf(word))] < word.left;
    });
    std::ranges::stable_sort(first, {}, middleOf);
    return first;
}

// Half of the narrower box must be shared: 10 to 19 and 15 to 40 share 5 of 10, which is just
// enough.
bool standInOneColumn(const Box& a, const Box& b) {
    const int shared = std::min(a.right, b.right) - std::max(a.left, b.left) + 1;
    return 2 * shared >= std::min(widthOf(a), widthOf(b));
}

Words fullestColumn(const Words& words) {
    Words fullest;
    for (const Box& word : words) {
        Words column = words;
        // Erasing keeps the order from top to bottom, on which usualStep and evenlySpaced rely.
        std::erase_if(column, [&](const Box& other) { return !standInOneColumn(word, other); });
        if (column.size() > fullest.size()) fullest = std::move(column);
    }
    return fullest;
}

// The median, so that a few lost numbers do not matter: 40, 40, 80 give 40. Needs two words or
// more, which evenlySpaced checks.
int usualStep(const Words& column) {
    std::vector<int> steps;
    for (size_t i = 1; i < column.size(); i++) steps.push_back(middleOf(column[i]) - middleOf(column[i - 1]));
    std::ranges::nth_element(steps, steps.begin() + ptrdiff_t(steps.size() / 2));
    return steps[steps.size() / 2];
}

// The longest stretch in which each stands one step below the last, or two where a number is lost.
Words evenlySpaced(const Words& column) {
    if (column.size() < 2) return {};
    const int step = usualStep(column);
    Words longest, stretch;
    for (const Box& word : column) {
        const int down = stretch.empty() ? step : middleOf(word) - middleOf(stretch.back());
        // An eighth of a step is allowed: with 40, distances of 35 to 45 and 75 to 85 go on, and
        // 34 starts a new stretch with this word.
        if (8 * std::min(std::abs(down - step), std::abs(down - 2 * step)) > step) stretch.clear();
        stretch.push_back(word);
        if (stretch.size() > longest.size()) longest = stretch;
    }
    return longest;
}

// Nine numbers of one digit, and all others of two. One may be lost on either side.
bool countLines(const Words& numbers) {
    constexpr size_t fewest = 12;
    if (numbers.size() < fewest) return false;
    const int height = usualHeight(numbers);
    const auto hasTwoDigits = [&](const Box& number) { return widthOf(number) > height; };
    const auto tenth = std::ranges::find_if(numbers, hasTwoDigits);
    // The first wide number may stand at index 8, 9 or 10. If there is none, the index is the
    // size, at least 12, and the test fails.
    return std::abs(tenth - numbers.begin() - 9) <= 1 && std::all_of(tenth, numbers.end(), hasTwoDigits);
}

// The items of a list have a stop behind their numbers, which the small image does not show.
bool endsWithStop(const Box& number) {
    const Bitmap& page = Eng_PageImage();
    // Shifts lead from the small image to the full page, where a stop can be seen.
    const int columnShift = Pg_ScaleLevelX(2), rowShift = Pg_ScaleLevelY(2), left = number.left << columnShift;
    const int top = number.top << rowShift, bottom = std::min((number.bottom + 1) << rowShift, page.height) - 1;
    const int foot = bottom - (bottom - top) / 3;
    const auto hasInk = [&](int x, int last) {
        for (int y = top; y <= last; y++)
            if (Bm_TestPixel(page, x, y)) return true;
        return false;
    };
    // Goes left over white columns, then over those with ink in the lowest third alone. White
    // after these means a stop; ink higher up means the digit itself has been reached.
    int x = std::min((number.right + 1) << columnShift, page.width) - 1;
    while (x > left && !hasInk(x, bottom)) x--;
    while (x > left && hasInk(x, bottom) && !hasInk(x, foot)) x--;
    return x > left && !hasInk(x, bottom);
}

// Lines that run on across the page, with no white down through them as tables have it.
bool isTextBeside(const Words& words, const Words& numbers) {
    const Box column = boxAround(numbers);
    const int height = usualHeight(numbers);
    Words beside = words;
    std::erase_if(beside, [&](const Box& word) {
        return word.left <= column.right || middleOf(word) < column.top || middleOf(word) > column.bottom;
    });
    const Box text = boxAround(beside);
    if (beside.empty() || text.left - column.right <= height || widthOf(text) < 2 * widthOfColumn(height)) return false;
    std::ranges::stable_sort(beside, {}, &Box::left);
    const int quarter = widthOf(text) / 4;
    // Sweeps from left to right, starting a quarter in. A white wider than a line's height refuses
    // the text unless it begins in the last quarter: for text from 200 to 1000, one at 500
    // refuses, one at 850 does not.
    int reached = text.left + quarter;
    for (const Box& word : beside) {
        if (word.left > reached + height) return reached > text.right - quarter;
        reached = std::max(reached, word.right);
    }
    return true;
}

// The column in which they stand
std::optional<Box> findLineNumbers(const Bitmap& print, const PassSettings& settings) {
    const Words words = wordsOf(print, settings);
    const Words numbers = evenlySpaced(fullestColumn(firstInTheirRows(words, print.height)));
    // More than half with stops make a list: 7 of 13 refuse the column, 6 do not.
    if (!countLines(numbers) || 2 * std::ranges::count_if(numbers, endsWithStop) > ptrdiff_t(numbers.size()) ||
        !isTextBeside(words, numbers))
        return {};
    return boxAround(numbers);
}

} // namespace

void partLineNumbers(PassImages& images, const PassSettings& settings) {
    if (!images.text) return;
    const std::optional<Box> column = findLineNumbers(images.page.large, settings);
    if (!column) return;
    images.lineNumbers = blankLike(images.text);
    // The text image has half the scale of the large one, so 40 becomes 20. Text is cleared from
    // the left edge on, not just within the column.
    for (int y = column->top / 2; y <= column->bottom / 2; y++) {
        Bm_SetBitRange(images.lineNumbers.row(y), column->left / 2, column->right / 2);
        Bm_ClearBitRange(images.text.row(y), 0, column->right / 2 + 1);
    }
    remove(images.headlines, images.lineNumbers);
}

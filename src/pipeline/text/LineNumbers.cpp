#include "pipeline/regions/RegionSearch.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/text/WordColumns.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

namespace {

// Short words with nothing left of them, or with more white there than a line has between its words
Words firstInTheirLines(const Words& words) {
    Words byLeft = words;
    std::ranges::stable_sort(byLeft, {}, &Box::left);
    Words first;
    std::vector<int> reached(size_t(boxAround(words).bottom + 1), INT_MIN / 2);
    for (const Box& word : byLeft) {
        const int white = word.left - reached[size_t(centreRow(word))];
        if (widthOf(word) <= 3 * heightOf(word) && white > 2 * heightOf(word)) first.push_back(word);
        for (int y = word.top; y <= word.bottom; y++) reached[size_t(y)] = std::max(reached[size_t(y)], word.right);
    }
    std::ranges::stable_sort(first, {}, centreRow);
    return first;
}

bool isSame(const Box& a, const Box& b) { return a.left == b.left && a.top == b.top; }

bool standInOneColumn(const Box& a, const Box& b) {
    const int shared = std::min(a.right, b.right) - std::max(a.left, b.left) + 1;
    return 2 * shared >= std::min(widthOf(a), widthOf(b));
}

int countInColumn(const Box& word, const Words& others) {
    return int(std::ranges::count_if(others, [&](const Box& other) { return standInOneColumn(word, other); }));
}

// Nine numbers of one digit, then those of two. One may be lost on either side, and a few come apart.
bool countLines(const Words& numbers) {
    const int widest = widthOf(std::ranges::max(numbers, {}, widthOf));
    const auto hasTwoDigits = [&](const Box& number) { return 3 * widthOf(number) > 2 * widest; };
    const auto tenth = std::ranges::find_if(numbers, hasTwoDigits);
    return std::abs(tenth - numbers.begin() - 9) <= 1 &&
           4 * std::count_if(tenth, numbers.end(), hasTwoDigits) >= 3 * (numbers.end() - tenth);
}

// The items of a list have a stop behind their numbers, which the small image does not show.
bool endsWithStop(const Box& number) {
    const Bitmap& page = Eng_PageImage();
    const Box box = clipped(Pg_BoxOnPage(number), wholeOf(page));
    const int left = box.left, bottom = box.bottom, foot = bottom - topToBottom(box) / 3;
    const auto hasInk = [&](int x, int last) {
        for (int y = box.top; y <= last; y++)
            if (Bm_TestPixel(page, x, y)) return true;
        return false;
    };
    int x = box.right;
    while (x > left && !hasInk(x, bottom)) x--;
    while (x > left && hasInk(x, bottom) && !hasInk(x, foot)) x--;
    return x > left && !hasInk(x, bottom);
}

// On later pages none has a single digit, but they are printed smaller than the text.
bool goOnCounting(const Words& numbers, int textHeight) {
    const auto [narrowest, widest] = std::ranges::minmax(numbers, {}, widthOf);
    return 5 * usualHeight(numbers) <= 3 * textHeight && 2 * widthOf(narrowest) >= widthOf(widest) &&
           widthOf(narrowest) > heightOf(narrowest);
}

bool isLineNumbers(const Words& numbers, int textHeight) {
    constexpr size_t fewest = 12;
    return numbers.size() >= fewest && (countLines(numbers) || goOnCounting(numbers, textHeight)) &&
           2 * std::ranges::count_if(numbers, endsWithStop) <= ptrdiff_t(numbers.size());
}

// A word, and how many of those left stand in one column with it
struct Candidate {
    Box word;
    int inColumn;
};

// More than one where pages are printed beside or below each other
std::vector<Words> columnsOfNumbers(const Words& words, int textHeight) {
    constexpr size_t mostLines = 2000; // of a page: more are scattered marks, or the cells of a table
    if (words.size() > mostLines) return {};
    std::vector<Candidate> candidates;
    for (const Box& word : words) candidates.push_back({word, countInColumn(word, words)});
    std::vector<Words> columns;
    while (!candidates.empty()) {
        const Box fullest = std::ranges::max_element(candidates, {}, &Candidate::inColumn)->word;
        Words column;
        for (const Candidate& each : candidates)
            if (standInOneColumn(fullest, each.word)) column.push_back(each.word);
        const Words numbers = evenlySpaced(column);
        const bool isFound = isLineNumbers(numbers, textHeight);
        if (isFound) columns.push_back(numbers);
        const Words& done = isFound ? numbers : column;
        std::erase_if(candidates, [&](const Candidate& candidate) {
            return std::ranges::any_of(done, [&](const Box& each) { return isSame(each, candidate.word); });
        });
        for (Candidate& candidate : candidates) candidate.inColumn -= countInColumn(candidate.word, done);
    }
    return columns;
}

// From the numbers on, as far as others stand in the same rows
Words wordsBeside(const Words& words, const Box& numbers, const std::vector<Words>& columns) {
    int end = INT_MAX;
    for (const Words& column : columns) {
        const Box other = boxAround(column);
        if (other.left > numbers.right && other.top <= numbers.bottom && other.bottom >= numbers.top)
            end = std::min(end, other.left);
    }
    Words beside = words;
    std::erase_if(beside, [&](const Box& word) {
        return word.left <= numbers.right || word.left >= end || centreRow(word) < numbers.top ||
               centreRow(word) > numbers.bottom;
    });
    std::ranges::stable_sort(beside, {}, &Box::left);
    return beside;
}

// Lines that run on, with no white down through them as tables have it.
bool isText(const Words& words, int lineHeight) {
    const Box text = boxAround(words);
    const int quarter = widthOf(text) / 4;
    int reached = text.left + quarter;
    for (const Box& word : words) {
        if (word.left > reached + lineHeight) return reached > text.right - quarter;
        reached = std::max(reached, word.right);
    }
    return widthOf(text) >= 2 * widthOfColumn(lineHeight);
}

} // namespace

void partLineNumbers(PassImages& images, const PassSettings& settings) {
    if (!images.text) return;
    const Words words = wordsOf(images.page.large, settings);
    const std::vector<Words> columns = columnsOfNumbers(firstInTheirLines(words), usualHeight(words));
    Bitmap found;
    for (const Words& column : columns) {
        const Box numbers = boxAround(column);
        const int height = usualHeight(column);
        const Words beside = wordsBeside(words, numbers, columns);
        if (beside.empty() || beside.front().left - numbers.right <= height || !isText(beside, height)) continue;
        if (!found) found = blankLike(images.text);
        Pg_PaintRectList({numbers}, found, fromLarge);
        Pg_PaintRectList({boxAround(beside)}, images.text, fromLarge);
    }
    if (found) partFromText(images, found);
}

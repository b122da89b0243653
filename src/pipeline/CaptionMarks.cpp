// The first page of a court paper names the parties on the left and the case on the right, with a column of marks
// between them: ")" or "§" on every line.

#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/PageLevels.h"
#include "pipeline/PrintLines.h"
#include "pipeline/RegionSearch.h"
#include "pipeline/WordColumns.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

bool areSameMark(const Box& a, const Box& b) {
    constexpr int tolerance = 1;
    return std::abs(a.left - b.left) <= tolerance && std::abs(a.right - b.right) <= tolerance &&
           std::abs(heightOf(a) - heightOf(b)) <= tolerance;
}

Words marksLike(const Box& word, const Words& words) {
    Words marks;
    std::ranges::copy_if(words, std::back_inserter(marks), [&](const Box& other) { return areSameMark(word, other); });
    std::ranges::stable_sort(marks, {}, centreRow);
    return evenlySpaced(marks);
}

// Many lines have nothing on one side of the mark; the rows of a table are full.
bool standBetweenTexts(const Words& marks, const Words& words) {
    int onLeft = 0, onRight = 0, onBoth = 0;
    for (const Box& mark : marks) {
        const auto isInRow = [&](const Box& word) {
            return word.top <= centreRow(mark) && centreRow(mark) <= word.bottom;
        };
        const bool hasLeft =
            std::ranges::any_of(words, [&](const Box& word) { return isInRow(word) && word.right < mark.left; });
        const bool hasRight =
            std::ranges::any_of(words, [&](const Box& word) { return isInRow(word) && word.left > mark.right; });
        onLeft += hasLeft;
        onRight += hasRight;
        onBoth += hasLeft && hasRight;
    }
    return onLeft > 1 && onRight > 0 && 3 * onBoth <= 2 * int(marks.size());
}

Words captionMarks(const Words& words) {
    constexpr size_t fewest = 4, mostWords = 2000; // more are dirt, of which each would be compared with all
    if (words.size() > mostWords) return {};
    for (const Box& word : words) {
        if (widthOf(word) > heightOf(word)) continue;
        const Words marks = marksLike(word, words);
        if (marks.size() >= fewest && standBetweenTexts(marks, words)) return marks;
    }
    return {};
}

} // namespace

void partCaption(PassImages& images, const PassSettings& settings) {
    if (!images.text) return;
    const Words marks = captionMarks(wordsOf(images.page.large, settings));
    if (marks.empty()) return;
    Box box = boxAround(marks);
    const int margin = heightOf(marks.front()) / 4; // too narrow a region is none
    box.left = std::max(box.left - margin, 0);
    box.right = std::min(box.right + margin, images.page.large.width - 1);
    Bitmap column = blankLike(images.text);
    fillOfLarge(column, box);
    partFromText(images, column);
    images.captionSides = {
        Pg_BoxOnPage({.left = 0, .top = box.top, .right = box.left - 1, .bottom = box.bottom}),
        Pg_BoxOnPage(
            {.left = box.right + 1, .top = box.top, .right = images.page.large.width - 1, .bottom = box.bottom})};
}

// The first page of a court paper names the parties on the left and the case on the right, with a column of marks
// between them: ")", "§" or ":" on every line.

#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/text/WordColumns.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int tolerance = 1;
constexpr size_t mostPieces = 2000; // more are dirt, of which each would be compared with all

bool areSameMark(const Box& a, const Box& b) {
    return std::abs(a.left - b.left) <= tolerance && std::abs(a.right - b.right) <= tolerance &&
           std::abs(heightOf(a) - heightOf(b)) <= tolerance;
}

Words marksLike(const Box& word, const Words& words) {
    Words marks = words;
    std::erase_if(marks, [&](const Box& other) { return !areSameMark(word, other); });
    std::ranges::stable_sort(marks, {}, centreRow);
    return evenlySpaced(marks);
}

// Signs of a listing may stand at one place in each fifth line, but words of others lie across it. Those beside a
// caption's marks may touch them.
bool areCrossed(const Words& marks, const Words& words) {
    const auto crosses = [column = boxAround(marks)](const Box& word) {
        return Rect_Intersects(word, column) && word.left < column.left - tolerance &&
               word.right > column.right + tolerance;
    };
    return 4 * std::ranges::count_if(words, crosses) >= std::ssize(marks);
}

// Many lines have nothing on one side of the mark; the rows of a table are full, if only of dashes.
bool standBetweenTexts(const Words& marks, const Words& words, const Bitmap& large) {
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
        const auto hasInk = [&](int left, int right) {
            constexpr int ofDash = 3;
            int ink = 0;
            for (int y = mark.top; y <= mark.bottom; y++) ink += inkInRange(large.row(y), left, right);
            return ink >= ofDash;
        };
        onBoth += hasInk(0, mark.left - 1) && hasInk(mark.right + 1, large.width - 1);
    }
    return onLeft > 1 && onRight > 0 && 3 * onBoth <= 2 * int(marks.size());
}

Words captionMarks(const Words& candidates, const Words& words, const Bitmap& large) {
    constexpr size_t fewest = 4;
    if (candidates.size() > mostPieces) return {};
    for (const Box& mark : candidates) {
        if (widthOf(mark) > heightOf(mark)) continue;
        const Words marks = marksLike(mark, candidates);
        if (marks.size() >= fewest && !areCrossed(marks, words) && standBetweenTexts(marks, words, large)) return marks;
    }
    return {};
}

// Those that stand by themselves. Their dots are too low for words.
Words colonsOf(const Bitmap& large, const Words& words, const PassSettings& settings) {
    const int largest = settings.across(3), lowest = settings.down(3), highest = settings.down(8);
    Words dots = piecesOf(large), colons;
    std::erase_if(dots, [&](const Box& piece) { return std::max(widthOf(piece), heightOf(piece)) > largest; });
    std::ranges::stable_sort(dots, {}, &Box::top);
    for (auto upper = dots.begin(); upper != dots.end(); ++upper)
        for (auto lower = upper + 1; lower != dots.end() && lower->top <= upper->top + highest; ++lower)
            if (lower->top >= upper->top + lowest && areSameMark(*upper, *lower)) {
                colons.push_back(*upper);
                Box_Union(colons.back(), *lower);
                break;
            }
    std::erase_if(colons, [&](const Box& colon) {
        return std::ranges::any_of(
            words, [&](const Box& word) { return word.left < colon.left && Rect_Intersects(word, colon); });
    });
    return colons;
}

bool isNearMiddle(const Box& box, const Bitmap& page) {
    return 3 * box.left >= page.width && 3 * box.right <= 2 * page.width;
}

} // namespace

// The column of the marks is read by itself.
void partCaption(PassImages& images, const PassSettings& settings) {
    if (!images.text) return;
    const Bitmap& large = images.page.large;
    const int leastHeight = settings.down(150); // of a page that has room for more than the parties
    const Words words = wordsOf(large, settings);
    if (words.size() > mostPieces) return;
    Words marks = captionMarks(words, words, large);
    if (marks.empty() && large.height >= leastHeight)
        marks = captionMarks(colonsOf(large, words, settings), words, large);
    if (marks.empty() || !isNearMiddle(marks[0], large)) return;
    Box box = boxAround(marks);
    const int margin = std::max(heightOf(marks.front()) / 4, 3); // too narrow a region is none
    box.left = std::max(box.left - margin, 0);
    box.right = std::min(box.right + margin, large.width - 1);
    Bitmap column = blankLike(images.text);
    Pg_PaintRectList({box}, column, fromLarge);
    partFromText(images, column);
    images.captionSides = {
        Pg_BoxOnPage({.left = 0, .top = box.top, .right = box.left - 1, .bottom = box.bottom}),
        Pg_BoxOnPage({.left = box.right + 1, .top = box.top, .right = large.width - 1, .bottom = box.bottom})};
}

/*
 * Finds words as boxes, picks the longest evenly spaced stretch of a column of them, and moves
 * such a column from the text and headline masks into the mask of line numbers.
 */
#include "pipeline/text/WordColumns.h"

#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/text/PrintLines.h"

#include <cstdlib>

Words wordsOf(const Bitmap& print, const PassSettings& settings) {
    Words words = piecesOf(closedH(print, settings.across(7)));
    std::erase_if(words, [&](const Box& word) { return heightOf(word) < settings.down(4); });
    return words;
}

Words evenlySpaced(const Words& column) {
    if (column.size() < 2) return {};
    const int step = usualStep(column);
    Words longest, stretch;
    for (const Box& word : column) {
        const int down = stretch.empty() ? step : centreRow(word) - centreRow(stretch.back());
        // With a step of 40, words 35 to 45 or 75 to 85 rows further down go on; any other
        // distance starts a new stretch with this word.
        if (8 * std::min(std::abs(down - step), std::abs(down - 2 * step)) > step) stretch.clear();
        stretch.push_back(word);
        if (stretch.size() > longest.size()) longest = stretch;
    }
    return longest;
}

void partFromText(PassImages& images, const Bitmap& column) {
    if (!images.lineNumbers) images.lineNumbers = blankLike(images.text);
    add(images.lineNumbers, column);
    const Bitmap around = dilatedH(column, 5);
    remove(images.text, around);
    remove(images.headlines, around);
}

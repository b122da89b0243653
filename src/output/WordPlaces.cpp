/*
 * Turns the boxes and baselines of words into pixels and then into points, and judges from them
 * how words and rulings lie on their line. Each step builds on the one before: pixelsOf settles
 * the unit, placeOf scales its result to points, and the middle baseline among the words serves as
 * that of the line, against which single words are measured.
 */
#include "output/WordPlaces.h"

#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "format/CharacterWidths.h"
#include "output/PagePrinting.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

int pixels(int boxValue, int dpi) {
    // Boxes are in tenths of a millimetre unless the parameter says pixels: 254 tenths at 300 dpi
    // make pixel 300. The division drops the fraction.
    return Eng_GetParam(Param::BoxesInPixels) ? boxValue : boxValue * dpi / tenthsOfMmPerInch;
}

}

Box pixelsOf(const WordValues& word) {
    const Box& box = word.box;
    const int xDpi = Eng_Page().xDpi, yDpi = Eng_Page().yDpi;
    return {.left = pixels(box.left, xDpi),
            .top = pixels(box.top, yDpi),
            .right = pixels(box.right, xDpi),
            .bottom = pixels(box.bottom, yDpi)};
}

double baselineOfWords(const PageLine& line) {
    std::vector<double> baselines;
    if (line.firstWord.baseline > 0 && !line.lineBox) baselines.push_back(placeOf(line.firstWord).baseline);
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next)
        if (gap->word.baseline > 0) baselines.push_back(placeOf(gap->word).baseline);
    std::ranges::sort(baselines);
    // The middle one, so that among several words a stray one hardly counts; of two, the greater
    // is taken.
    return baselines.empty() ? pointsOf(baselineOnPage(line)) : baselines[baselines.size() / 2];
}

double baselineBehind(const WhiteMarkup& wide) {
    const double ofLine = baselineOfWords(*wide.line), own = placeOf(wide.word).baseline;
    const bool isApart = std::abs(own - ofLine) > Fa_Font(wide.line->formatFont).pointSize / 4.0;
    return wide.word.baseline > 0 && isApart ? own : ofLine;
}

bool isRaisedNumber(const LineWord& word, const PageLine& line) {
    constexpr int mostDigits = 3;
    // Characters 5 to 7 are three digits and pass, 5 to 8 do not.
    if (word.lastChar < word.firstChar || word.lastChar - word.firstChar >= mostDigits) return false;
    for (int i = word.firstChar; i <= word.lastChar; i++)
        if (Fa_CharAt(line, i) < '0' || Fa_CharAt(line, i) > '9') return false;
    for (const PageMarker* marker = line.markers.first; marker; marker = marker->next)
        if (marker->letter == 'S' && marker->charIndex == word.firstChar) return false;
    // Far from the words before it, it may stand high because the line is bent.
    if (word.gapBefore && word.gapBefore->gapRight - word.gapBefore->gapLeft > quarters(6, line)) return false;
    const Box box = pixelsOf(valuesOf(word, line));
    const double bottom = double(box.bottom + 1) * pointsPerInch / Eng_Page().yDpi;
    return baselineOfWords(line) - bottom > Fa_Font(line.formatFont).pointSize / 4.0;
}

bool isPartOfLine(const PageRuling& ruling) {
    constexpr int near = 8;
    for (const TextBlockRecord* block = Out_PageModel().blocks.first; block && ruling.horizontal; block = block->next) {
        // Lines are measured from the origin of their block, so the ruling is moved there before
        // the two are compared.
        const int x = ruling.x - block->originX, y = ruling.y - block->originY;
        for (const PageLine* line = block->lines.first; line; line = line->next)
            if (std::abs(y - line->baseline) <= near && line->left < x && x < line->right) return true;
    }
    return false;
}

PaperPlace placeOf(const WordValues& word) {
    const Box box = pixelsOf(word);
    const int baseline = pixels(word.baseline, Eng_Page().yDpi);
    const double across = double(pointsPerInch) / Eng_Page().xDpi, down = double(pointsPerInch) / Eng_Page().yDpi;
    // The box includes its last pixel, hence the 1: at 300 dpi, pixels 0 to 299 reach from 0 to 72
    // points.
    return {box.left * across, (box.right + 1) * across, (baseline + 1) * down};
}

/*
 * Tells from the spacing of letters whether print has one fixed pitch, and from its line breaks
 * whether it is running text. Letters are runs of columns with ink on the page image, so that all
 * widths here are in its pixels, not in those of the given lines. The steps between letters yield
 * the pitch, which then measures the blanks between words; without a pitch no text counts as
 * typed.
 */
#include "pipeline/text/TypedPrint.h"

#include "engine/PageImage.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <span>

namespace {

// Calls with the first and last column of each letter, or of several that touch.
void forEachLetter(const PrintLine& printLine, auto&& take) {
    const Bitmap& page = Eng_PageImage();
    const Box line = clipped(Pg_BoxOnPage(printLine), wholeOf(page));
    const int firstByte = line.left / 8;
    std::vector<uint8_t> columns(size_t(line.right / 8 - firstByte + 1));
    // All rows of the line fall together into one, so that a column counts as ink if any row has
    // some there.
    for (int y = line.top; y <= line.bottom; y++)
        std::ranges::transform(columns, std::span(page.row(y) + firstByte, columns.size()), columns.begin(),
                               std::bit_or());
    forEachRun(columns.data(), 8 * int(columns.size()),
               [&](int left, int right) { take(8 * firstByte + left, 8 * firstByte + right); });
}

// From the middle of each letter to that of the next, in half pixels. Wide white is left out.
void addSteps(const PrintLine& line, std::vector<int>& steps) {
    // The sum of both edges is twice the middle, so this limit is two line heights in half pixels.
    const int widest = 4 * (heightOf(line) << Pg_ScaleLevelY(2));
    int last = 0;
    forEachLetter(line, [&](int left, int right) {
        if (last && left + right - last <= widest) steps.push_back(left + right - last);
        last = left + right;
    });
}

struct TypedLine {
    int start = 0, end = 0;
    int firstWord = 0; // how wide that is
};

TypedLine typedLine(const PrintLine& line, int pitch) {
    TypedLine typed;
    bool isFirstWord = true;
    forEachLetter(line, [&](int left, int right) {
        if (!typed.end) typed.start = typed.end = left;
        isFirstWord &= 6 * (left - typed.end) <= 5 * pitch; // more is a blank
        typed.end = right;
        if (isFirstWord) typed.firstWord = right - typed.start;
    });
    return typed;
}

} // namespace

int pitchOf(const std::vector<PrintLine>& lines) {
    constexpr size_t fewest = 20, enough = 200;
    constexpr int leastEven = 70; // percent; other type has about half
    std::vector<int> steps;
    for (const PrintLine& line : lines)
        if (steps.size() < enough) addSteps(line, steps);
    if (steps.size() < fewest) return 0;
    const int pitch = medianOf(steps);
    // One blank between letters doubles the step: at a median of 40, steps of 35 to 45 and of 75
    // to 85 are even.
    const auto isEven = [&](int step) {
        return 8 * std::min(std::abs(step - pitch), std::abs(step - 2 * pitch)) <= pitch;
    };
    // Halved from half pixels to whole ones; 0 means no fixed pitch.
    return 100 * std::ranges::count_if(steps, isEven) >= leastEven * std::ssize(steps) ? pitch / 2 : 0;
}

bool areTypedText(const std::vector<PrintLine>& lines) {
    constexpr size_t fewestLines = 3;
    const int pitch = pitchOf(lines);
    if (!pitch || lines.size() < fewestLines) return false;
    std::vector<TypedLine> typed;
    for (const PrintLine& line : lines) typed.push_back(typedLine(line, pitch));
    const int start = std::ranges::min(typed, {}, &TypedLine::start).start,
              end = std::ranges::max(typed, {}, &TypedLine::end).end;
    size_t behindFull = 0, alike = 0;
    for (size_t i = 1; i < typed.size(); i++) {
        const TypedLine &above = typed[i - 1], &line = typed[i];
        const bool isSingleWord = 2 * line.firstWord >= end - start;
        // The first word would not have fitted behind a blank on the line above, so the break was
        // forced.
        behindFull += !isSingleWord && above.end + pitch + line.firstWord > end;
        alike += 2 * std::abs(line.firstWord - above.firstWord) < pitch;
    }
    const size_t all = typed.size() - 1;
    // Of 9 lines, with 8 breaks, at least 6 must be forced and at most 2 may join first words of
    // like width.
    return 4 * behindFull >= 3 * all && 3 * alike <= all; // some end a paragraph
}

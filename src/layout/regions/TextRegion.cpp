/*
 * Judges a text region by its measures and folds one region into another. Line ends pass through
 * evenEdge to computeLineAlignment, which sets the two alignment fields, while the size tests hold
 * textSize against the page's typical size. merge unites the boxes, has addLines weigh size and
 * look by line counts, then settles the type and takes over the other region's alignment, so it
 * matters which region is merged into which.
 */
#include "layout/regions/TextRegion.h"

#include "layout/page/PageAccessTable.h"

#include <algorithm>

namespace {

constexpr int wideRegion = 191;

// When two regions of different types are joined, the first of these that one of them has holds for both.
constexpr TextType strongestTypes[] = {TextType::Text, TextType::Headline, TextType::Header, TextType::Footer};

// Half the count is added so that the division rounds: 7 over 2 lines gives 4. The count must not
// be 0.
int roundedMean(int64_t sum, int count) { return int((sum + count / 2) / count); }

struct EvenEdge {
    int position, lines; // so many lines end there
};

// The last line is left out: it may be short, and the first may be indented.
EvenEdge evenEdge(std::span<const LineEnds> lines, int LineEnds::*edge) {
    constexpr int tolerance = 35;
    int64_t sum = 0, evenSum = 0;
    for (const LineEnds& line : lines) sum += line.*edge;
    const int mean = roundedMean(sum, int(lines.size()));
    int evenLines = 0;
    for (const LineEnds& line : lines)
        if (std::abs(line.*edge - mean) <= tolerance) {
            evenSum += line.*edge;
            ++evenLines;
        }
    // The second mean leaves out stragglers: edges 100, 102 and 200 have mean 134, two lie within
    // 35 of it, and the result is 101 with 2 lines. With none that near, the first mean comes back
    // with 0 lines.
    return {evenLines ? roundedMean(evenSum, evenLines) : mean, evenLines};
}

} // namespace

LATextRgn::LATextRgn(int id, const Box& box, TextType type)
    : LARgn(RegionClass::Text, id, box), type(type), isWide(width() >= wideRegion) {}

void LATextRgn::setTextType(TextType newType) {
    type = newType;
    // A text that stops being a caption or inset loses its owner and its strong mark with the
    // type.
    if (!isInsetOrCaption()) inset = {};
}

bool LATextRgn::isTextLike() const {
    return isPlainType() || type == TextType::CellTable || type == TextType::Undefined;
}

bool LATextRgn::areLineNumbers() const {
    constexpr int fewestLines = 10;
    // Narrower than twice the height of one line: 10 lines in 300 rows must be less than 60 wide.
    return lineCount >= fewestLines && width() * lineCount < 2 * height();
}

bool LATextRgn::isBodySize(int typicalSize) const {
    if (lineCount < 2 && !links.next) return false;
    const int percent = (lineCount == 2 || links.next ? 27 : 29) - (isBold || isSlanted);
    return textSize <= (percent * typicalSize + 50) / 100;
}

bool LATextRgn::isProminent(int typicalSize) const {
    // Large means over 30 percent of the typical size: at 200, a size of 61 is prominent and 60 is
    // not.
    return isBold || isSlanted || isMarked || textSize * 50 > typicalSize * 15;
}

void LATextRgn::computeLineAlignment(std::span<const LineEnds> all) {
    const int count = int(all.size());
    if (count < 2) return;
    const EvenEdge start = evenEdge(all.first(count - 1), &LineEnds::left);
    const EvenEdge end = evenEdge(all.first(count - 1), &LineEnds::right);
    // The shares are of the full count, though the last line is not measured: 10 lines need 6 even
    // starts and 7 even ends among 9. Two lines come out as No, since one measured line cannot
    // reach the minimum of 2.
    const int fewestStarts = std::max((count * 62 - 12) / 100, 2), fewestEnds = std::max((count * 80 - 30) / 100, 2);
    if (start.lines < fewestStarts || end.lines < fewestEnds) {
        bothSidesAligned = Measured::No;
        return;
    }
    const int lastLength = all.back().right - all.back().left + 1;
    bothSidesAligned = Measured::Yes;
    // With even edges at 100 and 299 the lines are 200 wide, and a last line of 188 or more is
    // full.
    lastLineFull = lastLength < (end.position - start.position + 1) * 94 / 100 ? Measured::No : Measured::Yes;
}

void LATextRgn::addLines(const LATextRgn& other) {
    if (lineCount < other.lineCount) {
        isSlanted = other.isSlanted;
        isBold = other.isBold;
        hasFixedPitch = other.hasFixedPitch;
    }
    // Two tables without lines would give a sum of 0, hence the minimum of 1 for the division.
    // Three lines of size 40 and one of 60 give 45.
    const int lineSum = std::max(lineCount + other.lineCount, 1);
    textSize = (textSize * lineCount + other.textSize * other.lineCount) / lineSum;
    lineCount = lineSum;
}

void LATextRgn::merge(const LATextRgn& other) {
    unite(other);
    isWide |= other.isWide;
    addLines(other);
    if (type != other.type) {
        const auto isOne = [&](TextType strong) { return type == strong || other.type == strong; };
        // A caption joined with text becomes text and loses its picture. If neither type is
        // listed, as with a caption and an inset, this region keeps its own.
        const auto strongest = std::ranges::find_if(strongestTypes, isOne);
        if (strongest != std::end(strongestTypes)) setTextType(*strongest);
    }
    bothSidesAligned = other.bothSidesAligned;
    lastLineFull = other.lastLineFull;
}

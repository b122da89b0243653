/*
 * Measures the print of a page and turns lengths and fonts into CSS. The constructor goes through
 * the lines once and settles the usual size, the usual family and the width of an em; the other
 * methods express print relative to these, so that ordinary text needs little or no style. If the
 * caller has a style sheet, fonts are named by class instead. widenTo alone changes an object
 * afterwards, and it has to be called before pageStyle.
 */
#include "output/html/HtmlStyles.h"

#include "format/LineWalkers.h"
#include "output/PagePrinting.h"
#include "output/records/PixelsToTenths.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <map>

namespace {

const StandardFont& looksOf(int font) { return standardFonts[standardFontFor(Fa_Font(font))].font; }

std::string cssOf(FontFamily family) {
    switch (family) {
    case FontFamily::Courier: return "font-family:monospace,monospace;"; // named once, it is shown smaller
    case FontFamily::Helvetica: return "font-family:sans-serif;";
    default: return "font-family:serif;";
    }
}

constexpr int leastDifference = 15; // percent; sizes are measured, and less means nothing

std::string className(int font) { return 'f' + std::to_string(font); }

template<class T> T mostFrequent(const std::map<T, int>& counts, T otherwise) {
    // Of equal counts the lowest key wins, since the map is sorted and max_element returns the
    // first.
    const auto most = std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; });
    return most == counts.end() ? otherwise : most->first;
}

struct WordLengths {
    int64_t onPage = 0, inThousandths = 0; // of the size of a standard font

    // Both sums are over the same words: their width on the page without the gaps, and the width
    // that their characters have in the standard font. Their ratio is the size of the print.
    void add(const PageLine& line, const StandardFont& font) {
        onPage += line.right - line.textLeft;
        for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) onPage -= gap->gapRight - gap->gapLeft;
        for (const PageChar& character : charsOf(line)) inThousandths += widthOf(font, character.code);
    }
};

} // namespace

HtmlStyles::HtmlStyles(const PageContext& page, bool hasStyleSheet) : hasStyleSheet_(hasStyleSheet) {
    std::map<int, int> sizes; // characters of each
    std::map<FontFamily, int> families;
    std::map<int, WordLengths> lengths; // by size
    int left = INT_MAX, right = 0;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            const int characters = int(charsOf(*line).size());
            sizes[Fa_Font(line->formatFont).pointSize] += characters;
            families[looksOf(line->formatFont).family] += characters;
            lengths[Fa_Font(line->formatFont).pointSize].add(*line, looksOf(line->formatFont));
            left = std::min(left, block->originX + line->textLeft);
            right = std::max(right, block->originX + line->right);
        }
    }
    // At least 1, because percentOfUsual divides by it. A page without lines counts as 10 points.
    usualSize_ = std::max(mostFrequent(sizes, 10), 1);
    usualFamily_ = mostFrequent(families, FontFamily::Times);
    // Without lines the difference is negative, and the width becomes 0.
    textWidth_ = std::max(right - left, 0);
    const WordLengths& usual = lengths[usualSize_];
    // Words 1000 tenths of a millimetre wide that come to 25000 thousandths give an em of 40,
    // which is 4 mm. If nothing could be measured, the em follows from the size in points.
    em_ = usual.onPage > 0 && usual.inThousandths > 0 ? 1000.0 * double(usual.onPage) / double(usual.inThousandths)
                                                      : double(usualSize_) * tenthsOfMmPerInch / pointsPerInch;
}

std::string HtmlStyles::inRem(int tenthsOfMm) const {
    // The sign is put in front separately, as it would be lost when tenths are divided to 0. With
    // an em of 40, a length of -100 gives -2.5rem.
    const long tenths = std::lround(10 * std::abs(tenthsOfMm) / em_);
    return (tenthsOfMm < 0 ? "-" : "") + std::to_string(tenths / 10) + '.' + std::to_string(tenths % 10) + "rem";
}

std::string HtmlStyles::length(std::string_view property, int tenthsOfMm) const {
    // Less than a quarter of an em is taken as nothing. With an em of 40, 9 gives an empty string
    // and 10 gives 0.3rem.
    return 4 * std::abs(tenthsOfMm) < em_ ? "" : std::string(property) + ':' + inRem(tenthsOfMm) + ';';
}

std::string HtmlStyles::margin(int left) const {
    const int width = std::max(widthOfPage(), 1);
    // From a fifth of the page on the margin is a share of the width, so that it shrinks with the
    // window. On a page of 1500, 200 stays in rem and 600 becomes 40%.
    return 5 * left < width ? length("margin-left", left) : "margin-left:" + std::to_string(100 * left / width) + "%;";
}

std::string HtmlStyles::place(int left, int width) const {
    if (4 * left < em_) return length("width", width);
    // The margin gives way before the picture does. With a margin of 20rem and a width of 10rem, a
    // space of 50rem leaves all 20, one of 25rem leaves 15 and one of 8rem none.
    return "margin-left:clamp(0rem,100% - " + inRem(width) + ',' + inRem(left) + ");" + length("width", width);
}

int HtmlStyles::percentOfUsual(int font) const { return Fa_Font(font).pointSize * 100 / usualSize_; }

int HtmlStyles::widenTo(int textWidth) { return textWidth_ = std::max(textWidth_, textWidth); }

std::string HtmlStyles::pageStyle(bool isPlaced) const {
    std::string style;
    // Boxes with absolute positions add nothing to the height of the element around them, so it is
    // stated here. position:relative makes their places count from this element.
    if (isPlaced)
        style = "position:relative;white-space:nowrap;line-height:1;text-align-last:justify;height:" +
                std::to_string(std::lround(pointsOf(tenthsDown(Eng_Page().height)))) + "pt;";
    if (hasStyleSheet_) return style;
    // A till roll stays narrow, so that what is centred stands over the rest.
    style += isPlaced ? "font-size:" + std::to_string(usualSize_) + "pt;" : length("max-width", widthOfPage());
    return style + cssOf(usualFamily_);
}

std::string HtmlStyles::blockClass(int font) const { return hasStyleSheet_ ? className(font) : ""; }

std::string HtmlStyles::blockStyle(int font, bool isCell) const {
    constexpr int leastInCell = 40; // few letters are measured poorly
    if (hasStyleSheet_) return {};
    std::string style;
    const int percent = percentOfUsual(font);
    // A font of 12 points where 10 is usual is 120%: outside a cell it gets a size, in a cell it
    // does not. A size of 0 is passed over.
    if (percent > 0 && std::abs(percent - 100) >= (isCell ? leastInCell : leastDifference))
        style = "font-size:" + std::to_string(percent) + "%;";
    if (looksOf(font).family != usualFamily_) style += cssOf(looksOf(font).family);
    return style;
}

std::string HtmlStyles::sizeWithin(int fontOfBlock, int font) const {
    // Measured against the block and not the page, since the percentages of nested elements
    // multiply. In a block of 10 points, 7 points give 70%.
    const int percent = 100 * Fa_Font(font).pointSize / std::max(Fa_Font(fontOfBlock).pointSize, 1);
    const bool isSame = hasStyleSheet_ || std::abs(percent - 100) < leastDifference;
    return isSame ? "" : "font-size:" + std::to_string(percent) + "%;";
}

std::vector<std::string> HtmlStyles::elementsOf(int font, int fontOfBlock) const {
    std::vector<std::string> elements;
    if (hasStyleSheet_) {
        // The font of the block already has its class on the element of the block.
        if (font != fontOfBlock) elements.push_back("span class=" + className(font));
        return elements;
    }
    if (looksOf(font).isBold) elements.push_back("b");
    if (looksOf(font).isItalic) elements.push_back("i");
    return elements;
}

int HtmlStyles::differenceFromUsual(int font) const {
    // The family adds just 1, so it decides only between sizes that are equally far from the usual
    // one.
    return std::abs(percentOfUsual(font) - 100) + int(looksOf(font).family != usualFamily_);
}

int HtmlStyles::fontOf(const PageLine& line) const { return fontOf(line, line.firstChar, line.lastChar); }

int HtmlStyles::fontOf(const PageLine& line, int firstChar, int lastChar) const {
    int nearest = Out_FontAtPosition(line, firstChar);
    const TextChange* change = line.fontChanges.first;
    // The walk stops at the first change behind lastChar, so the changes must be in order of
    // position. A font has to be strictly nearer to replace the one before it, and so the earlier
    // one wins a tie.
    for (; change && change->charIndex <= lastChar; change = change->next)
        if (change->charIndex >= firstChar && isUsableFont(change->value) &&
            differenceFromUsual(change->value) < differenceFromUsual(nearest))
            nearest = change->value;
    return nearest;
}

int HtmlStyles::fontOf(const PageLine& first, const PageLine& last) const {
    // Across several lines the font with the most characters counts, and each line gives all of
    // its characters to its formatFont.
    if (&first == &last) return fontOf(first);
    std::map<int, int> characters; // of each font
    for (const PageLine* line = &first; line && line->index <= last.index; line = Fa_NextLine(line))
        characters[line->formatFont] += int(charsOf(*line).size());
    return mostFrequent(characters, first.formatFont);
}

// Large print of few lines, with a word in it
int HtmlStyles::headingLevel(const PageLine& line) const {
    constexpr int mostLines = 3, leastLetters = 3, veryLarge = 170, large = 125;
    const auto percentOf = [this](const PageLine& other) { return percentOfUsual(fontOf(other)); };
    const int percent = percentOf(line);
    // A block marked as a headline may have smaller print.
    if (percent < large && line.block->layout.kind != LayoutKind::Headline) return 0;
    // Codes from 'A' on stand for letters here, so that a large number or a row of signs is no
    // heading.
    if (std::ranges::count_if(charsOf(line), [](const PageChar& c) { return c.code >= 'A'; }) < leastLetters) return 0;
    // Print within 15 points of percent belongs to the same heading: beside a line of 150%, one of
    // 140% counts and one of 130% does not.
    const auto isAsLarge = [&](const PageLine* other) {
        return other && std::abs(percentOf(*other) - percent) < leastDifference;
    };
    int lines = 1;
    // Counts neighbours upwards and then downwards, and stops as soon as there are more than three
    // lines, which are then taken for text in large print.
    for (const PageLine* other = Fa_PrevLine(&line); lines <= mostLines && isAsLarge(other); other = Fa_PrevLine(other))
        lines++;
    for (const PageLine* other = Fa_NextLine(&line); lines <= mostLines && isAsLarge(other); other = Fa_NextLine(other))
        lines++;
    if (lines > mostLines) return 0;
    return percent >= veryLarge ? 1 : 2;
}

// Two addresses, the authors of a paper, a heading of two lines before its paragraph: short texts beside each other,
// with white above and below them. Unlike the columns of a table they are read one after the other.

#include "pipeline/text/TextsSideBySide.h"

#include "imaging/Median.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/tables/Leaders.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

struct Block {
    std::vector<PrintLine> lines;
    Box box; // around them
    int wordHeight;
    int letterHeight; // in most lines
};

// How far ink lies from the middle of its line, in hundredths of a pixel. Letters are a few pixels high here, so that
// their boxes tell no small print.
int heightOfLetters(const Bitmap& print, const PrintLine& line) {
    int64_t ink = 0, sum = 0, squares = 0;
    for (int row = 0; row < heightOf(line); row++) {
        const int inkOfRow = inkInRange(print.row(line.top + row), line.left, line.right);
        ink += inkOfRow;
        sum += int64_t(inkOfRow) * row;
        squares += int64_t(inkOfRow) * row * row;
    }
    return int(100 * std::sqrt(float(ink * squares - sum * sum)) / float(ink));
}

// What stands between white rows that are higher than those between lines
std::vector<Box> stripsOf(const Bitmap& print, int lineHeight) {
    std::vector<Box> strips;
    for (const PrintLine& line : linesOf(print)) {
        if (2 * heightOf(line) < lineHeight) continue;
        if (strips.empty() || line.top - strips.back().bottom > lineHeight + 1) strips.emplace_back();
        Box_Union(strips.back(), line);
    }
    return strips;
}

// From the left, as white parts them that is wider than any blank
std::vector<Block> blocksOf(const Bitmap& print, const Box& strip, int widestBlank) {
    std::vector<Block> blocks;
    const auto letterHeight = [&](const PrintLine& line) { return heightOfLetters(print, line); };
    for (const Box& column : columnsIn(print, strip, widestBlank))
        if (const std::vector<PrintLine> lines = linesIn(print, column); !lines.empty())
            blocks.push_back(
                {lines, boxAround(lines), heightOfWords(partOf(print, column)), medianOf(lines, letterHeight)});
    return blocks;
}

class Strip {
public:
    Strip(const Bitmap& regionPrint, const Box& strip, int height, int widestBlank)
        : print(regionPrint), blocks(blocksOf(print, strip, widestBlank)), lineHeight(height) {
        for (const Block& block : blocks) mostLines = std::max(mostLines, block.lines.size());
    }

    // The columns at which one text ends and the next begins
    std::vector<int> borders() const {
        std::vector<int> found;
        if (std::ranges::any_of(blocks, [&](const Block& block) { return countsRows(block); })) return found;
        for (size_t i = 1; i < blocks.size(); i++)
            if (areTwoTexts(blocks[i - 1], blocks[i]))
                found.push_back((blocks[i - 1].box.right + blocks[i].box.left) / 2);
        return found;
    }

    // The text, then what stands in its margin; none without notes
    std::vector<Box> textAndNotes() const {
        if (blocks.size() != 2) return {};
        if (areNotes(blocks[0], blocks[1])) return {blocks[1].box, blocks[0].box};
        return areNotes(blocks[1], blocks[0]) ? std::vector{blocks[0].box, blocks[1].box} : std::vector<Box>();
    }

    // The same for columns of a page of which few lines are left, too few for a gutter to be sure. They are as wide as
    // each other, and lines fill them. The cells of a table leave out lines beside higher ones.
    std::vector<int> bordersOfColumns() const {
        if (blocks.size() < 2) return {};
        const int width = widthOf(blocks[0].box);
        const auto isColumn = [&](const Block& block) {
            const auto isFull = [&](const PrintLine& line) { return 3 * (block.box.right - line.right) <= lineHeight; };
            return block.lines.size() > 1 && 3 * std::abs(widthOf(block.box) - width) <= lineHeight &&
                   5 * std::ranges::count_if(block.lines, isFull) >= 2 * std::ssize(block.lines);
        };
        if (width <= widthOfColumn(lineHeight) || !std::ranges::all_of(blocks, isColumn)) return {};
        ptrdiff_t leftOut = 0;
        for (const Block& block : blocks) leftOut += countLeftOut(block);
        return leftOut < 2 ? middlesBetween() : std::vector<int>();
    }

private:
    static constexpr size_t longestAddress = 7; // in lines

    std::vector<int> middlesBetween() const {
        std::vector<int> found;
        for (size_t i = 1; i < blocks.size(); i++) found.push_back((blocks[i - 1].box.right + blocks[i].box.left) / 2);
        return found;
    }

    static ptrdiff_t countLeftOut(const Block& block) {
        const int step = usualStep(block.lines);
        ptrdiff_t count = 0;
        for (size_t i = 1; i < block.lines.size(); i++)
            count += 8 * (centreRow(block.lines[i]) - centreRow(block.lines[i - 1])) >= 15 * step;
        return count;
    }

    // A number or a mark beside each line
    bool countsRows(const Block& block) const { return block.lines.size() == mostLines && !areWords(block.lines); }

    // Lines of words, with no blank one between them
    bool isText(const Block& block) const {
        const auto areApart = [&](const PrintLine& line, const PrintLine& next) {
            return next.top - line.bottom > lineHeight;
        };
        return block.lines.size() > 1 && areWords(block.lines) &&
               std::ranges::adjacent_find(block.lines, areApart) == block.lines.end();
    }

    bool isFlushLeft(const Block& block) const {
        return std::ranges::all_of(
            block.lines, [&](const PrintLine& line) { return 2 * (line.left - block.box.left) <= lineHeight; });
    }

    bool isCentred(const Block& block) const {
        return !isFlushLeft(block) && std::ranges::all_of(block.lines, [&](const PrintLine& line) {
            return 3 * std::abs(centreColumn(line) - centreColumn(block.box)) <= lineHeight;
        });
    }

    // As the last line of a paragraph does, but no row of dots, nor each second entry of a list.
    bool endsEarly(const Block& block) const { return block.box.right - block.lines.back().right > lineHeight; }

    // No row is full but for its last entry.
    bool isParagraph(const Block& block) const {
        const auto isFull = [&](const PrintLine& line) { return 10 * widthOf(line) >= 9 * widthOf(block.box); };
        return widthOf(block.box) > widthOfColumn(lineHeight) &&
               std::all_of(block.lines.begin(), block.lines.end() - 1, isFull);
    }

    // The first line of the paragraph is full, so that it goes on beside the heading's second.
    bool headsParagraph(const Block& heading, const Block& text) const {
        constexpr size_t longestHeading = 3;
        const auto isFull = [&](const PrintLine& line) {
            return text.box.right - line.right <= widthOfEntry(lineHeight);
        };
        return blocks.size() == 2 && heading.lines.size() <= std::min(longestHeading, text.lines.size()) &&
               widthOf(text.box) > std::max(2 * widthOf(heading.box), 2 * widthOfColumn(lineHeight)) &&
               std::all_of(text.lines.begin(), text.lines.begin() + std::ssize(heading.lines) - 1, isFull);
    }

    // As in a letterhead: fewer lines, whose words are larger than all lines of the text beside them
    bool isTitleBeside(const Block& title, const Block& text) const {
        const auto isSmall = [&](const PrintLine& line) {
            return sharedRows(title.box, line) <= 0 || 5 * title.wordHeight >= 7 * heightOf(line);
        };
        return isText(text) && title.lines.size() < text.lines.size() && sharedRows(title.box, text.box) > 0 &&
               2 * widthOf(title.box) > 5 * title.wordHeight && std::ranges::all_of(text.lines, isSmall);
    }

    // Narrow, and beside some lines of a wide text; the end of a headline is larger. A heading may stand above both.
    bool isInMargin(const Block& note, const Block& text) const {
        const auto isOfText = [&](const PrintLine& line) { return line.bottom > note.box.top; };
        return blocks.size() == 2 && 8 * note.wordHeight <= 9 * lineHeight && widthOf(note.box) > 2 * lineHeight &&
               5 * widthOf(note.box) < 2 * widthOf(text.box) && widthOf(text.box) > widthOfColumn(lineHeight) &&
               std::ranges::count_if(text.lines, isOfText) > std::ssize(note.lines);
    }

    // The line of the text that is level with this one; behind the last where none is
    size_t lineBeside(const PrintLine& line, const Block& text) const {
        const auto isLevel = [&](const PrintLine& other) {
            return 3 * std::abs(centreRow(other) - centreRow(line)) <= lineHeight;
        };
        return size_t(std::ranges::find_if(text.lines, isLevel) - text.lines.begin());
    }

    // The line above had no room for its first word. What stands there behind white is the number of a page.
    bool continuesLineAbove(size_t line, const Block& text) const {
        if (line == 0 || line == text.lines.size()) return false;
        const Box words = columnsIn(print, text.lines[line - 1], 3 * lineHeight / 2).front();
        return text.box.right - words.right <= 3 * lineHeight;
    }

    // Hardly a line is full, unlike in the short sections of a law, or leaders fill them. What stands beside it names
    // its parts.
    bool isListing(const Block& text) const {
        const auto isFull = [&](const PrintLine& line) { return 5 * widthOf(line) >= 4 * widthOf(text.box); };
        return haveLeaders(text.lines, leadersOf(print)) ||
               10 * std::ranges::count_if(text.lines, isFull) < std::ssize(text.lines);
    }

    // Labels, terms and the names of speakers are as large as the text.
    bool areInSmallPrint(const Block& notes, const Block& text) const {
        return notes.lines.size() > 1 && 8 * notes.letterHeight <= 7 * text.letterHeight;
    }

    // Read as rows, many of their lines would stand within sentences. Labels, terms and the names of speakers stand
    // before their paragraphs, numbers behind their rows. The labels of a few full lines look like a single note, but
    // none of them stands between the lines.
    bool areNotes(const Block& notes, const Block& text) const {
        const bool areLeft = notes.box.left < text.box.left;
        if (!isInMargin(notes, text) || isListing(text) || !(areLeft || areWords(notes.lines))) return false;
        if (areInSmallPrint(notes, text)) return true;
        // In the white between paragraphs lists of notes go on, but headings begin.
        const auto standsBetween = [&](const PrintLine& line) {
            const auto touches = [&](const PrintLine& other) { return sharedRows(line, other) > 0; };
            const bool isBelowAnother = &line != notes.lines.data() && line.top - (&line - 1)->bottom <= lineHeight;
            return lineBeside(line, text) == text.lines.size() &&
                   (isBelowAnother || std::ranges::any_of(text.lines, touches));
        };
        const auto interrupts = [&](const PrintLine& line) {
            return standsBetween(line) || continuesLineAbove(lineBeside(line, text) + !areLeft, text);
        };
        std::vector<PrintLine> within;
        std::ranges::copy_if(notes.lines, std::back_inserter(within), interrupts);
        const bool areSeveral = heightOf(boxAround(within)) > 2 * lineHeight * int(within.size());
        return 3 * within.size() > notes.lines.size() &&
               (areSeveral || std::ranges::any_of(notes.lines, standsBetween));
    }

    // A single one, in smaller print
    bool isNoteBehind(const Block& text, const Block& note) const {
        return isInMargin(note, text) && 8 * note.wordHeight <= 7 * text.wordHeight && isRunningText(text.lines);
    }

    bool areTwoTexts(const Block& left, const Block& right) const {
        if (isNoteBehind(left, right)) return true;
        if (isTitleBeside(left, right) || isTitleBeside(right, left)) return true;
        if (!isText(left) || !isText(right)) return false;
        const bool areAlikeWide = blocks.size() == 2 && 2 * widthOf(left.box) > widthOf(right.box) &&
                                  2 * widthOf(right.box) > widthOf(left.box);
        if (areAlikeWide && mostLines > 2 && endsEarly(left) && isParagraph(left) && isParagraph(right)) return true;
        if (std::abs(left.box.top - right.box.top) > lineHeight) return false;
        if (headsParagraph(left, right)) return true;
        if (mostLines > longestAddress || widthOf(left.box) <= 3 * widthOfEntry(lineHeight) / 4) return false;
        if (isCentred(left) && isCentred(right)) return true;
        if (right.box.left - left.box.right <= widthOfEntry(lineHeight) || !isFlushLeft(right)) return false;
        return left.lines.size() != right.lines.size() || areAlikeWide;
    }

    const Bitmap& print;
    const std::vector<Block> blocks;
    const int lineHeight;
    size_t mostLines = 0;
};

// The numbers of references may stand further from their text than the columns of a page from each other.
std::vector<int> bordersOfColumns(const Bitmap& print, const Box& strip, int lineHeight) {
    for (const int widestBlank : {3 * lineHeight / 4, 3 * lineHeight / 2})
        if (columnsIn(print, strip, widestBlank).size() > 1)
            if (std::vector<int> borders = Strip(print, strip, lineHeight, widestBlank).bordersOfColumns();
                !borders.empty())
                return borders;
    return {};
}

// The columns of a page go on below the white between paragraphs or references.
void joinColumns(std::vector<Box>& strips, const Bitmap& print, int lineHeight) {
    for (auto strip = strips.begin(); strip != strips.end(); strip++) {
        Box both = *strip;
        auto end = strip + 1;
        for (auto next = end; next != strips.end() && next->top - both.bottom <= 2 * lineHeight; next++) {
            Box_Union(both, *next);
            if (columnsIn(print, both, 3 * lineHeight / 4).size() < 2) break;
            if (!bordersOfColumns(print, both, lineHeight).empty()) {
                *strip = both;
                end = next + 1;
            }
        }
        strips.erase(strip + 1, end);
    }
}

} // namespace

std::vector<Box> textsSideBySide(const Bitmap& print, const std::vector<Box>& tables) {
    const int lineHeight = heightOfWords(print);
    std::vector<Box> strips = stripsOf(print, lineHeight);
    joinColumns(strips, print, lineHeight);
    std::vector<Box> parts;
    Box rest = wholeOf(print);
    // Notes stand beside the whole text, but a heading may reach over the margin.
    for (size_t first = 0; tables.empty() && first < std::min<size_t>(strips.size(), 2); first++) {
        Box heading = rest, text = rest;
        if (first > 0) text.top = strips[first].top;
        heading.bottom = text.top - 1;
        // Blanks leave no white from the first line to the last.
        parts = Strip(print, text, lineHeight, lineHeight / 2).textAndNotes();
        if (!parts.empty() && first > 0) parts.insert(parts.begin(), heading);
        if (!parts.empty()) return parts;
    }
    const auto isRowOf = [&](const Box& strip, const Box& table) {
        return hasMiddleIn(strip, table) && std::ranges::any_of(strips, [&](const Box& other) {
                   return &other != &strip && hasMiddleIn(other, table);
               });
    };
    for (size_t i = 0; i < strips.size(); i++) {
        if (std::ranges::any_of(tables, [&](const Box& table) { return isRowOf(strips[i], table); })) continue;
        std::vector<int> borders = bordersOfColumns(print, strips[i], lineHeight);
        if (borders.empty()) borders = Strip(print, strips[i], lineHeight, 3 * lineHeight / 2).borders();
        if (borders.empty()) continue;
        Box part = rest;
        if (i > 0) part.top = (strips[i - 1].bottom + strips[i].top + 1) / 2;
        if (i + 1 < strips.size()) part.bottom = (strips[i].bottom + strips[i + 1].top + 1) / 2 - 1;
        if (part.top > rest.top)
            parts.push_back({.left = rest.left, .top = rest.top, .right = rest.right, .bottom = part.top - 1});
        for (const int border : borders) {
            parts.push_back({.left = part.left, .top = part.top, .right = border, .bottom = part.bottom});
            part.left = border + 1;
        }
        parts.push_back(part);
        rest.top = part.bottom + 1;
    }
    if (!parts.empty() && rest.top <= rest.bottom) parts.push_back(rest);
    return parts;
}

#include "pipeline/tables/RowsOrTexts.h"

#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/TypedPrint.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>

namespace {

// What can be seen of two columns
class Pair {
public:
    Pair(const PrintColumn& leftColumn, const PrintColumn& rightColumn, const Between& whatIsBetween)
        : left(leftColumn), right(rightColumn), between(whatIsBetween),
          height(std::max(std::min(left.lineHeight, right.lineHeight), 1)) {
        count(left, right);
        count(right, left);
    }

    float outOfStep() const { return std::log(1 + float(beside - inStep)); }
    float alone() const { return std::log(1 + float(single) / float(beside + 1)); }
    float withWhite() const {
        return between.isWhite && !reachToValues() ? 1 + 6 / float(std::min(left.lines.size(), right.lines.size())) : 0;
    }
    bool haveNumbers() const { return !areWords(left.lines) || !areWords(right.lines); }
    float withEntries() const { return float(areRowsWithNumbers() ? inStep : entries) / float(beside + 1); }
    float words() const { return !haveNumbers() && !isListBehindLabels(); }

    // Nearly all lines of both: a head may take two, and a speck may be one
    bool areRows() const { return beside > 0 && 16 * inStep >= 15 * (beside + single); }

    // As names and telephone numbers. A text goes on below the other, and two headings may be as short.
    bool areRowsWithNumbers() const {
        return haveNumbers() && 8 * (single - gaps) <= beside && std::min(left.lines.size(), right.lines.size()) > 2;
    }

    // Typewriters and listings line up by blanks what belongs together. A running text may be one side of it, as the
    // remarks on a list, but not where lines of the other have nothing beside them.
    bool areTypedRows() const {
        if (!areWordsInStep() || (between.isEven && areAlike())) return false; // as in an index
        const auto isList = [](const PrintColumn& column) {
            return areTyped(column.lines) && !areTypedText(column.lines);
        };
        if (gaps > 0) return isList(left) && isList(right);
        std::vector<PrintLine> lines;
        std::ranges::merge(left.lines, right.lines, std::back_inserter(lines), {}, &Box::top, &Box::top);
        return areTyped(lines) && !(areTypedText(left.lines) && areTypedText(right.lines));
    }

    // As names and what they do, times and talks, words and their meaning: some take two lines, but few fill them. A
    // few rows may be chance, and those of a list that goes on in a second column are.
    float areWordsInRows() const {
        const bool isOneList = between.areOfPage || areAlike() || std::min(flushLeft(left), flushLeft(right)) < 0.9F;
        const bool isText = std::max(filled(left), filled(right)) > 0.4F;
        return areWordsInStep() && 8 * gaps <= beside && !isOneList && !isText ? std::max(1 - 6 / float(beside), 0.F)
                                                                               : 0;
    }

    // As columns of a page are, and those of a table seldom
    bool areAlike() const {
        const auto [narrow, wide] = std::minmax({widthOf(left.box), widthOf(right.box)});
        const auto [few, many] = std::minmax({left.lines.size(), right.lines.size()});
        return 10 * narrow >= 9 * wide && 8 * few >= 7 * many;
    }

    // Lines of texts stand close to each other.
    float solid(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) {
            return &line != column.lines.data() && 5 * (line.top - (&line - 1)->bottom) <= 4 * height;
        });
    }
    float flushLeft(const PrintColumn& column) const {
        const int edge = medianOf(column.lines, &Box::left); // a bullet or a speck may stand before it
        return share(column, [&](const PrintLine& line) { return 2 * std::abs(line.left - edge) <= height; });
    }
    float filled(const PrintColumn& column) const {
        const int widest = widthOf(*std::ranges::max_element(column.lines, {}, widthOf));
        return widest > widthOfColumn(height)
                   ? share(column, [&](const PrintLine& line) { return 20 * widthOf(line) >= 17 * widest; })
                   : 0;
    }
    float flushRight(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) { return 2 * (column.box.right - line.right) <= height; });
    }
    // Sums end at one edge and begin anywhere. So do labels that reach to their values.
    float flushRightOnly(const PrintColumn& column) const {
        return std::max(flushRight(column) - flushLeft(column), 0.F);
    }
    float tiny(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) { return beside > 0 && widthOf(line) <= 3 * height; });
    }
    // The white before the numbers of a list with leaders parts no columns.
    static bool hasColumns(const PrintColumn& column) { return column.gutters > size_t(column.hasLeaders); }

    // Further lines of entries are set in, and by as much in both columns.
    float setInAlike() const {
        const int one = indentOf(left), other = indentOf(right);
        return one && other && std::abs(one - other) <= std::max(height / 8, 1) ? words() : 0;
    }

    // Long entries of a table may fill their lines, too, but stand further apart or end at one edge.
    float runningText() const {
        const bool isLeft = isText(left);
        const bool isRight = isText(right) && !isListBehindLabels();
        return isLeft && isRight
                   ? 1
                   : std::max(isLeft * solid(left) * flushLeft(left), isRight * solid(right) * flushLeft(right));
    }

    // Terms, names or dates, each before the first line of a paragraph: 1 where all of them are. Some lines of any list
    // happen to be, and the second line of a term may stand beside any.
    float hanging() const {
        constexpr size_t few = 5; // such lines may be a second list where they are short
        const bool areMany = std::min(left.lines.size(), right.lines.size()) > few;
        const int end = std::max(right.box.right, areMany ? between.end : 0);
        const int start = medianOf(left.lines, &Box::left); // a heading below may begin before it
        if (widthOf(left.box) > widthOfColumn(right.lineHeight) || 2 * (right.box.left - start) > end - right.box.left)
            return 0;
        float terms = 0, others = 0;
        const PrintLine* term = nullptr; // right above
        for (const PrintLine& line : left.lines) {
            const auto isTermOf = [&](const PrintLine& text) {
                return areInRow(line, text, height) && startsParagraph(text, end);
            };
            const auto isBeside = [&](const PrintLine& text) { return sharedRows(line, text) >= height / 4; };
            const bool isTerm = std::ranges::any_of(right.lines, isTermOf);
            if (isTerm)
                terms++;
            else if (std::ranges::any_of(right.lines, isBeside))
                others += term && line.top - term->bottom <= height ? 0.5F : 1;
            term = isTerm ? &line : nullptr;
        }
        if (terms < 2 && left.lines.size() > 1) return 0; // a heading beside a list
        const float share = terms > 0 ? terms / (terms + others) : 0;
        return share * share;
    }

    // A list of links beside an article may end at one edge, too, but has lines of its own.
    bool reachToValues() const {
        const bool areLevel = beside > 1 && 4 * inStep >= 3 * beside;
        return left.lines.size() > 2 && areLevel && 2 * flushRightOnly(left) >= 1;
    }
    bool areLabelsAndValues() const {
        return reachToValues() || (widthOf(left.box) > 4 * height && 3 * hanging() >= 1); // no mere marks
    }

    // The first lines are set off, and no others.
    bool haveHeads() const {
        return std::min(left.lines.size(), right.lines.size()) > 2 && hasHead(left) && hasHead(right);
    }

    const PrintColumn &left, &right;
    const Between& between;
    const int height; // of a line

private:
    float share(const PrintColumn& column, auto test) const {
        return float(std::ranges::count_if(column.lines, test)) / float(column.lines.size());
    }

    // The line above ends early, or stands further away than others.
    bool startsParagraph(const PrintLine& text, int end) const {
        if (&text == right.lines.data()) return true;
        const PrintLine& above = *(&text - 1);
        return end - above.right > widthOfEntry(height) ||
               3 * (centreRow(text) - centreRow(above)) >= 4 * usualStep(right.lines);
    }

    // 0 where few lines are set in, or each by a width of its own
    int indentOf(const PrintColumn& column) const {
        std::vector<int> indents;
        for (const PrintLine& line : column.lines)
            if (const int indent = line.left - column.box.left; 2 * indent > height) indents.push_back(indent);
        if (5 * indents.size() < column.lines.size()) return 0;
        const int usual = medianOf(indents);
        const auto isUsual = [&](int indent) { return std::abs(indent - usual) <= std::max(height / 8, 1); };
        return 4 * std::ranges::count_if(indents, isUsual) >= 3 * std::ssize(indents) ? usual : 0;
    }

    static bool isText(const PrintColumn& column) { return column.gutters == 0 && isRunningText(column.lines); }

    // Leaders fill its lines as words fill those of a text.
    bool isListBehindLabels() const { return right.hasLeaders && !left.hasLeaders; }

    // Wherever lines of both stand beside each other
    bool areWordsInStep() const { return beside > 0 && inStep == beside && words() > 0; }

    void count(const PrintColumn& column, const PrintColumn& otherColumn) {
        const std::vector<PrintLine>& others = otherColumn.lines;
        const auto isLine = [&](const PrintLine& line) { // no speck or stroke of a pen
            return 2 * heightOf(line) >= height && heightOf(line) <= 2 * height;
        };
        for (const PrintLine& line : column.lines) {
            if (!isLine(line)) continue;
            const auto isBeside = [&](const PrintLine& other) {
                return isLine(other) && sharedRows(line, other) >= height / 4;
            };
            if (std::ranges::any_of(others, isBeside)) {
                beside++;
            } else {
                single++;
                gaps += 2 * sharedRows(line, otherColumn.box) >= -height;
            }
            bool isInStep = false, isEntry = false;
            for (const PrintLine& other : others) {
                if (!isBeside(other) || !areInRow(line, other, height)) continue;
                isInStep = true;
                isEntry |= std::min(widthOf(line), widthOf(other)) <= widthOfEntry(height);
            }
            inStep += isInStep;
            entries += isEntry;
        }
    }

    bool hasHead(const PrintColumn& column) const {
        const auto isApart = [step = usualStep(column.lines)](const PrintLine& above, const PrintLine& line) {
            return 3 * (centreRow(line) - centreRow(above)) >= 4 * step;
        };
        const auto second = column.lines.begin() + 1;
        return isApart(second[-1], *second) &&
               std::adjacent_find(second, column.lines.end(), isApart) == column.lines.end();
    }

    // Lines of both
    int beside = 0;  // one of the other's
    int inStep = 0;  // in a row with it
    int entries = 0; // and one of the two is short
    int single = 0;  // with nothing beside them
    int gaps = 0;    // the same, beside the other column or close to its ends
};

// The weights come from pages that were read both ways: the better text tells which was right (logistic regression).
struct Measure {
    float weight;
    float (*of)(const Pair&);
};
constexpr Measure measures[] = {
    // Before anything is known
    {-0.30F, [](const Pair&) { return 1.F; }},
    // Lines beside each other, but not in a row
    {-0.80F, [](const Pair& on) { return on.outOfStep(); }},
    // White as it parts columns of text. The fewer rows there are, the less they say against it.
    {-2.00F, [](const Pair& on) { return on.withWhite(); }},
    // Text with nothing beside it
    {-1.51F, [](const Pair& on) { return on.alone() * std::max(on.solid(on.left), on.solid(on.right)); }},
    // Names and sentences, no numbers
    {-0.72F, [](const Pair& on) { return on.words(); }},
    // Those of texts stand close to each other.
    {-2.88F, [](const Pair& on) { return on.words() * std::min(on.solid(on.left), on.solid(on.right)); }},
    // Texts fill their lines.
    {-1.90F, [](const Pair& on) { return on.runningText(); }},
    // Programmes and indexes beside each other
    {-2.50F, [](const Pair& on) { return on.setInAlike(); }},
    // Lists with bullets or numbers before their texts
    {-6.00F, [](const Pair& on) { return float(on.left.hasMarks && on.right.hasMarks); }},
    // Terms, names or dates before the paragraphs that tell of them
    {5.36F, [](const Pair& on) { return on.hanging(); }},
    // Cells of several lines, with white at the same heights
    {6.50F, [](const Pair& on) { return float(on.between.areCells); }},
    // Rulings between the rows
    {6.00F, [](const Pair& on) { return on.between.ruled; }},
    // The names of a table's columns between two rulings
    {3.00F, [](const Pair& on) { return float(on.between.hasRuledHead); }},
    // Columns within a column are those of a table. Leaders tie them to one.
    {2.62F, [](const Pair& on) { return float(on.hasColumns(on.left) + on.hasColumns(on.right)); }},
    // Sums, and labels that reach to their values
    {3.30F, [](const Pair& on) { return std::max(float(on.reachToValues()), on.flushRightOnly(on.right)); }},
    // Columns of numbers and marks
    {1.09F, [](const Pair& on) { return std::max(on.tiny(on.left), on.tiny(on.right)); }},
    // Rows with a name, a date or a number in them
    {2.70F, [](const Pair& on) { return on.withEntries(); }},
    // Rows all the way down
    {2.50F, [](const Pair& on) { return on.areWordsInRows(); }},
    // The head of a table is set off in all columns. Below headings, texts end anywhere.
    {2.30F, [](const Pair& on) { return float(on.haveHeads() && on.areRows()); }},
    // Labels before their values
    {4.00F, [](const Pair& on) { return float(on.left.areLabels && !on.right.areLabels); }},
    // Columns of a typed table
    {6.12F, [](const Pair& on) { return float(on.areTypedRows()); }},
    // The columns of a page or a list stand evenly, those of a table as its entries need it.
    {4.50F, [](const Pair& on) { return float(!on.between.isEven && on.areRows()); }}};

// A title, or the text above a table, is of neither column.
PrintColumn withoutLinesAcross(const PrintColumn& column, auto isAcross) {
    PrintColumn rest = column;
    std::erase_if(rest.lines, isAcross);
    if (rest.lines.empty()) return column;
    rest.box = boxAround(rest.lines);
    return rest;
}

} // namespace

bool areInRow(const PrintLine& line, const PrintLine& other, int lineHeight) {
    const int shift = std::min({std::abs(line.bottom - other.bottom), std::abs(line.top - other.top),
                                std::abs(centreRow(line) - centreRow(other))});
    const auto isWordBeside = [&](const PrintLine& word, const PrintLine& tall) {
        return word.top >= tall.top - 1 && word.bottom <= tall.bottom + heightOf(tall) / 3 &&
               heightOf(word) <= heightOf(tall) && widthOf(word) <= 4 * lineHeight;
    };
    return (shift <= std::max(lineHeight / 4, 1) || isWordBeside(line, other) || isWordBeside(other, line)) &&
           2 * std::min(heightOf(line), heightOf(other)) >= std::max(heightOf(line), heightOf(other));
}

bool areLabelsAndValues(const PrintColumn& left, const PrintColumn& right) {
    return Pair(left, right, {}).areLabelsAndValues();
}

float oddsOfRows(const PrintColumn& leftColumn, const PrintColumn& rightColumn, const Between& between) {
    const int start = medianOf(rightColumn.lines, &Box::left);
    const PrintColumn left = withoutLinesAcross(leftColumn, [&](const PrintLine& line) { return line.right >= start; });
    const int end = medianOf(left.lines, &Box::right);
    const PrintColumn right = withoutLinesAcross(rightColumn, [&](const PrintLine& line) { return line.left <= end; });
    const Pair pair(left, right, between);
    float odds = 0;
    for (const auto& [weight, measure] : measures) odds += weight * measure(pair);
    return odds;
}

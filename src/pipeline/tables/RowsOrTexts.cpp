#include "pipeline/tables/RowsOrTexts.h"

#include "imaging/rects/BoxSize.h"
#include "pipeline/text/FixedPitch.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>

namespace {

using Lines = std::vector<PrintLine>;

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
    float alone() const { return float(single) / float(single + beside + 1); }
    float withEntries() const { return float(entries) / float(beside + 1); }
    float words() const { return areWords(left.lines) && areWords(right.lines); }

    // All lines of both are words, and stand in rows.
    bool areRowsOfWords() const { return single == 0 && areRowsBeside(); }
    bool areTyped() const {
        Lines lines;
        std::ranges::merge(left.lines, right.lines, std::back_inserter(lines), {}, &Box::top, &Box::top);
        return areRowsBeside() && haveFixedPitch(lines);
    }

    float full(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) { return 5 * widthOf(line) >= 3 * widthOf(column.box); });
    }
    float centred(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) {
            return 3 * std::abs(centreColumn(line) - centreColumn(column.box)) <= height;
        });
    }
    float flushLeft(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) { return 2 * (line.left - column.box.left) <= height; });
    }
    float flushRight(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) { return 2 * (column.box.right - line.right) <= height; });
    }
    float tiny(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) { return widthOf(line) <= 3 * height; });
    }
    float indented(const PrintColumn& column) const { // and neither centred nor flush right
        return share(column, [&](const PrintLine& line) {
            const int indent = line.left - column.box.left;
            return 2 * indent > height && indent <= 4 * height && column.box.right - line.right > indent + height;
        });
    }
    float spaced(const PrintColumn& column) const {
        return share(column, [&](const PrintLine& line) {
            return &line != column.lines.data() && line.top - (&line - 1)->bottom > height;
        });
    }

    // White between groups of lines that runs through both. Where it comes again and again, verses have it, too.
    float breaks() const {
        constexpr int most = 2;
        return std::log(1 + float(std::min(breaksOf(left, right) + breaksOf(right, left), most)));
    }

    const PrintColumn &left, &right;
    const Between& between;
    const int height; // of a line

private:
    float share(const PrintColumn& column, auto test) const {
        return float(std::ranges::count_if(column.lines, test)) / float(column.lines.size());
    }

    bool areRowsBeside() const { return beside > 0 && inStep == beside && gaps == 0 && words() > 0; }

    void count(const PrintColumn& column, const PrintColumn& otherColumn) {
        const Lines& others = otherColumn.lines;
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

    int breaksOf(const PrintColumn& column, const PrintColumn& other) const {
        Lines lines = column.lines;
        std::erase_if(lines, [&](const PrintLine& line) { return 2 * sharedRows(line, other.box) < -height; });
        if (lines.size() < 2) return 0;
        const int step = usualStep(lines);
        int breaks = 0;
        for (size_t i = 1; i < lines.size(); i++)
            breaks += 3 * (centreRow(lines[i]) - centreRow(lines[i - 1])) >= 4 * step &&
                      std::ranges::none_of(other.lines, [&](const PrintLine& line) {
                          return lines[i - 1].bottom < centreRow(line) && centreRow(line) < lines[i].top;
                      });
        return breaks;
    }

    // Lines of both
    int beside = 0;  // one of the other's
    int inStep = 0;  // in a row with it
    int entries = 0; // and one of the two is short
    int single = 0;  // with nothing beside them
    int gaps = 0;    // the same, though the other column has lines above and below
};

// The weights come from pages that were read both ways: the better text tells which was right (logistic regression).
struct Measure {
    float weight;
    float (*of)(const Pair&);
};
constexpr Measure measures[] = {
    // Before anything is known
    {0.20F, [](const Pair&) { return 1.F; }},
    // Lines beside each other, but not in a row
    {-1.77F, [](const Pair& on) { return on.outOfStep(); }},
    // Lines with nothing beside them
    {-1.71F, [](const Pair& on) { return on.alone(); }},
    // Terms, names or dates before the paragraphs that tell of them
    {6.35F, [](const Pair& on) { return on.between.hanging; }},
    // Cells stand further apart than lines of a text.
    {2.65F, [](const Pair& on) { return on.spaced(on.right); }},
    // Columns within a column are those of a table.
    {2.37F, [](const Pair& on) { return float(on.left.isDivided + on.right.isDivided); }},
    // Names and sentences, no numbers
    {-2.13F, [](const Pair& on) { return on.words(); }},
    // Texts fill their lines.
    {-3.06F, [](const Pair& on) { return on.full(on.left) * on.full(on.right); }},
    // Cells may be centred.
    {2.38F, [](const Pair& on) { return on.centred(on.left) * on.centred(on.right); }},
    // Sums end at one edge and begin anywhere.
    {2.62F, [](const Pair& on) { return std::max(on.flushRight(on.right) - on.flushLeft(on.right), 0.F); }},
    // Entries of an index hang below others, in all of its columns.
    {-1.33F,
     [](const Pair& on) {
         return 8 * std::min({on.indented(on.left), on.indented(on.right), 0.125F});
     }},
    // Columns of numbers and marks
    {0.87F, [](const Pair& on) { return std::max(on.tiny(on.left), on.tiny(on.right)); }},
    // Rows with a name, a date or a number in them
    {2.44F, [](const Pair& on) { return on.withEntries(); }},
    // The head and the groups of rows are set off in all columns of a table.
    {2.12F, [](const Pair& on) { return on.breaks(); }},
    // Typewriters and listings line up by blanks what belongs together.
    {5.23F, [](const Pair& on) { return float(on.areTyped()); }},
    // The columns of a page or a list stand evenly, those of a table as its entries need it.
    {4.47F, [](const Pair& on) { return float(!on.between.isEven && on.areRowsOfWords()); }}};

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

float oddsOfRows(const PrintColumn& left, const PrintColumn& right, const Between& between) {
    const Pair pair(left, right, between);
    float odds = 0;
    for (const auto& [weight, measure] : measures) odds += weight * measure(pair);
    return odds;
}

/*
 * Decides whether one white column of a region separates, may stay or is dropped. Each line from
 * the first to the last index adds to one set of counters: whether it has a gap at the column, how
 * that gap is marked, and whether it also serves a neighbouring column. The counters are weighed
 * after the last line, and the order of those tests matters, since an early one settles cases that
 * a later one would judge otherwise.
 */
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/tables/GapMarks.h"
#include "format/tables/TabSetColumns.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr uint32_t numberOrTokenAfter = GapFlag::NumberAfter | GapFlag::TokenAfter,
                   numberOrTokenBefore = GapFlag::NumberBefore | GapFlag::TokenBefore;

int characters(int count, const PageLine& line) { return Fa_QuartersToDistance(4 * count, line.formatFont); }

// What the lines say of one column, line by line
class ColumnEvidence {
public:
    ColumnEvidence(std::span<const GapColumn> columns, size_t index)
        : column_(columns[index]), before_(index > 0 ? &columns[index - 1] : nullptr),
          after_(index + 1 < columns.size() ? &columns[index + 1] : nullptr),
          width_(column_.spanRight - column_.spanLeft) {}

    void add(const PageLine&, bool isOnlyLine);
    ColumnVerdict verdict(const PageLine& first, const PageLine& last);

private:
    bool isBehindLabels() const { return column_.gapFlags & GapFlag::AfterLabel; }
    static bool standsAt(const GapColumn* other, const WhiteMarkup& gap, const PageLine& line) {
        return other && Fa_GapAtColumn(*other, line).gap == &gap;
    }
    bool isOfNeighbour(const WhiteMarkup& gap, const PageLine& line) const {
        return standsAt(before_, gap, line) || standsAt(after_, gap, line);
    }
    void addGap(const WhiteMarkup&, const PageLine&, bool isOnlyLine);
    void addMarks(const WhiteMarkup&, const PageLine&, bool isOwn);
    void addProof(const WhiteMarkup&, const PageLine&);

    static constexpr int enoughProof = 2;

    const GapColumn &column_, *before_, *after_;
    int width_;
    int lines_ = 0, linesWithText_ = 0, gaps_ = 0, ownGaps_ = 0; // own: not wider because of a neighbour
    int labelGaps_ = 0, linesBehindLabels_ = 0, wideGapsAndEdges_ = 0, numbersAfter_ = 0, numbersBefore_ = 0;
    int proofsBesideBefore_ = 0, proofsBesideAfter_ = 0; // gaps that are not those of that neighbour
    bool isSure_ = false, mayStay_ = true, allHaveNumberAfter_ = true, allHaveNumberBefore_ = true;
};

void ColumnEvidence::add(const PageLine& line, bool isOnlyLine) {
    lines_++;
    // White beside a line counts like a wide gap in a line, and two of either kind make the column
    // sure.
    if (width_ > characters(4, line) && (column_.spanRight <= line.left || column_.spanLeft >= line.right))
        isSure_ |= ++wideGapsAndEdges_ >= 2;
    // A line that ends before the column or starts behind it has no say: it counts neither as a
    // gap nor as a line with text. So gaps_ equals linesWithText_ just when no line's text runs
    // across the column.
    const GapAtColumn found = Fa_GapAtColumn(column_, line);
    if (found.gap)
        addGap(*found.gap, line, isOnlyLine);
    else
        linesWithText_ += column_.spanRight > line.left && column_.spanLeft < line.right;
    linesBehindLabels_ += found.passedLabel;
}

void ColumnEvidence::addGap(const WhiteMarkup& gap, const PageLine& line, bool isOnlyLine) {
    gaps_++;
    linesWithText_++;
    labelGaps_ += isBehindLabels() && gap.gapFlags & GapFlag::AfterLabel;
    const int near = characters(3, line);
    // With characters of 50, near is 150. A gap from 700 to 1300 at a column from 1000 to 1100
    // misses both edges, so it is the column's own just if it does not stand at a neighbour too.
    const bool isOwn = std::abs(gap.gapLeft - column_.spanLeft) <= near ||
                       std::abs(gap.gapRight - column_.spanRight) <= near || !isOfNeighbour(gap, line);
    ownGaps_ += isOwn;
    addProof(gap, line);
    // A set of one line has nothing to confirm a gap, so there it takes a label or a wide gap to
    // stay.
    if (isSure_ || !gap.gapFlags || (isOnlyLine && !(gap.gapFlags & (GapFlag::AfterLabel | GapFlag::Wide))))
        mayStay_ = false;
    if (!isSure_ && gap.gapFlags) addMarks(gap, line, isOwn);
}

// A single narrow gap may be chance. A currency sign may stand apart from its amount, in the same column.
void ColumnEvidence::addProof(const WhiteMarkup& gap, const PageLine& line) {
    constexpr uint32_t firm = GapFlag::AfterLabel | GapFlag::Wide | GapFlag::Tab | GapFlag::InTable;
    if (!gap.gapFlags || Fa_AfterSingleMark(gap)) return;
    // One firm gap is proof enough, while plain marks need two lines. Proof is counted apart for
    // each side: a gap shared with the column before helps only against the one after. A missing
    // neighbour shares nothing.
    const int weight = gap.gapFlags & firm ? enoughProof : 1;
    if (proofsBesideBefore_ < enoughProof && !standsAt(before_, gap, line)) proofsBesideBefore_ += weight;
    if (proofsBesideAfter_ < enoughProof && !standsAt(after_, gap, line)) proofsBesideAfter_ += weight;
}

void ColumnEvidence::addMarks(const WhiteMarkup& gap, const PageLine& line, bool isOwn) {
    // A gap that is wide because of a neighbour says little of the numbers beside this column,
    // unless the column itself is wider than three characters.
    const bool countsNumbers = isOwn || width_ > characters(3, line);
    if (gap.gapRight - gap.gapLeft >= characters(6, line) && width_ > characters(3, line)) isSure_ = true;
    if (gap.gapFlags & GapFlag::Ruled) isSure_ = true;
    if (gap.gapFlags & GapFlag::InTable && !isOfNeighbour(gap, line)) isSure_ = true;
    if (gap.gapFlags & GapFlag::Wide && (isOwn || width_ > characters(4, line))) isSure_ |= ++wideGapsAndEdges_ >= 2;
    if (!(gap.gapFlags & numberOrTokenAfter))
        allHaveNumberAfter_ = false;
    else if (countsNumbers)
        isSure_ |= ++numbersAfter_ >= 3;
    if (!(gap.gapFlags & numberOrTokenBefore))
        allHaveNumberBefore_ = false;
    else if (countsNumbers)
        isSure_ |= ++numbersBefore_ >= 3;
}

ColumnVerdict ColumnEvidence::verdict(const PageLine& first, const PageLine& last) {
    using enum ColumnVerdict;
    // Getting past this takes at least one marked gap, so gaps_ and linesWithText_ are above zero
    // in the divisions and ratios below.
    if (std::min(proofsBesideBefore_, proofsBesideAfter_) < enoughProof) return Drop;
    const bool isNarrow = width_ < characters(3, first);
    if (width_ < characters(3, last) || (lines_ >= 2 && linesWithText_ < 2)) mayStay_ = false;
    // Two gaps behind labels are enough, even for a narrow column that the tests below would drop.
    if (isBehindLabels() && (labelGaps_ >= 2 || 2 * linesBehindLabels_ >= linesWithText_)) return Separates;
    if (linesWithText_ == 0 || (lines_ < 4 && gaps_ != linesWithText_)) return Drop;
    // With gaps in 5 of 10 lines the share is 50, so the run has to make up for it: a column two
    // characters wide needs 8 lines in a row, as 7 give 14 of the 15 required.
    if (gaps_ * 100 / linesWithText_ < 60 && width_ * column_.runLength < 5 * characters(3, first)) return Drop;
    if (gaps_ != linesWithText_ && isNarrow && ownGaps_ * 100 < 80 * gaps_) return Drop;
    const bool isNumberColumn = !isNarrow && (allHaveNumberAfter_ || allHaveNumberBefore_);
    if (isSure_ || width_ >= characters(6, last) || isNumberColumn) return Separates;
    return mayStay_ ? MayStay : Drop;
}

} // namespace

ColumnVerdict Fa_ColumnGapVerdict(std::span<const GapColumn> columns, size_t index, PageLine& first, int lastIndex) {
    ColumnEvidence evidence(columns, index);
    const PageLine* last = &first;
    for (const PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line)) {
        evidence.add(*line, first.index == lastIndex);
        last = line;
    }
    return evidence.verdict(first, *last);
}

/*
 * Searches a region for runs of lines that share columns and stores them in the order of lines.
 * The region is cut into parts, and each part keeps a stack of line ranges: a range yields one set
 * at most, and what lies above and below it goes back on the stack. A set is found by growing
 * trials downwards from a starting line, rebuilding the columns and scoring them at each step. All
 * trials of a part draw on one allowance of work, and once it is used up the search ends with the
 * sets stored so far.
 */
#include "format/tables/TabSetSearch.h"

#include "format/AnalysisPolls.h"
#include "format/CharacterWidths.h"
#include "format/LinePositions.h"
#include "format/LineWalkers.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetColumns.h"

#include <algorithm>
#include <optional>

namespace {

// Trials below this are no table. A set without covered gaps scores 0 and so fails.
constexpr int leastScore = 101;
constexpr int farBelowBest = 15; // points: one row of a table

// Many times what tables take. Noise may take more: its lines stay text.
constexpr int64_t workOfLine = 7000;

// Both ends belong to the range.
struct LineRange {
    PageLine *first, *last;
};

bool isWithin(const PageLine* line, const LineRange& lines) { return line && line->index <= lines.last->index; }

class TabSetSearch {
public:
    TabSetSearch(GapRegion& region, TabSetArray& array)
        : region_(region), array_(array),
          workLeft_(workOfLine * (region.lastLine->index - region.firstLine->index + 1)) {}

    void searchAll() {
        open_.push_back({region_.firstLine, region_.lastLine});
        while (!open_.empty() && array_.sets.size() < mostTabSets && !isTired()) {
            const LineRange lines = open_.back();
            // The range leaves the stack before searchIn adds what remains of it.
            open_.pop_back();
            pollInAnalysis();
            searchIn(lines);
        }
    }

private:
    void searchIn(const LineRange&);
    // Callers pass neighbours without checking them: a missing line or a reversed range means that
    // nothing is left on that side.
    void addOpen(PageLine* first, PageLine* last) {
        if (first && last && first->index <= last->index) open_.push_back({first, last});
    }
    std::optional<TabSet> Fa_FindTabSet(PageLine& start, const LineRange&);
    std::optional<TabSetTrial> Fa_TryTabSetAt(PageLine& first, const LineRange&);
    void Fa_TryExtendTo(PageLine&, TabSetTrial& best, TabSetTrial& work);
    bool isTired() const { return workLeft_ <= 0; }
    // Must run after each change of the set's lines, as it renews the columns and the score
    // together and charges the work for both.
    void build(TabSetTrial& trial) {
        Fa_BuildTabEntries(region_, trial.set);
        const int first = trial.set.firstLine->index, last = trial.set.lastLine->index;
        const auto white = std::ranges::count_if(region_.closedColumns, [=](const GapColumn& column) {
            return column.firstLine->index <= last && column.lastLine->index >= first;
        });
        constexpr int workOfEntry = 4; // beside that of white: its alignment
        // Ten lines with 6 columns of white and 3 entries cost 10 * (6 + 12) = 180, out of 7000
        // for each line of the part.
        workLeft_ -= (last - first + 1) * (white + workOfEntry * int64_t(trial.set.entries.size()));
        trial.score = Fa_ScoreTabSet(trial, ScoreRule::Plain);
    }

    GapRegion& region_;
    TabSetArray& array_;
    int64_t workLeft_;            // looks at a line for a column
    std::vector<LineRange> open_; // lines still to be searched, the highest at the back
};

bool hasWideGap(const PageLine& line) {
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next)
        if (gap->gapFlags & GapFlag::Wide) return true;
    return false;
}

bool isLineGroup(const LineRange& lines) {
    if (lines.last->index - lines.first->index < 5) return false;
    for (const PageLine* line = lines.first; line != lines.last; line = Fa_NextLine(line))
        if (!(line->formatFlags & FormatFlag::InGroup)) return false;
    return true;
}

// Headings that stand above a table are left out.
PageLine* firstRow(const LineRange& lines) {
    // In a group of six lines or more, a centred first line is taken as a row and not as a
    // heading.
    if (isLineGroup(lines)) return lines.first;
    PageLine* line = lines.first;
    while (isWithin(line, lines) && Fa_IsCentredLine(*line) && !hasWideGap(*line)) line = Fa_NextLine(line);
    return isWithin(line, lines) ? line : nullptr;
}

void TabSetSearch::searchIn(const LineRange& lines) {
    PageLine* start = firstRow(lines);
    std::optional<TabSet> set = start ? Fa_FindTabSet(*start, lines) : std::nullopt;
    if (!set) return;
    PageLine* first = set->firstLine;
    // The split may take lines off the end of the set, so the rest of the range is worked out
    // after it. Lines cut off are then searched again.
    PageLine* lower = set->entries.size() < 2 ? nullptr : Fa_SplitTabSet(*set);
    addOpen(Fa_NextLine(set->lastLine), lines.last);
    if (lower) {
        // A set that splits is not stored; both halves are searched anew and get columns of their
        // own. The lower half goes on the stack first, so that the upper one is taken first.
        addOpen(lower, set->lastLine);
        addOpen(first, Fa_PrevLine(lower));
    } else if (set->entries.size() >= 2) {
        Fa_StoreTabSet(*set, array_);
    }
    // Pushed last, as these lines are the highest.
    if (first != lines.first) addOpen(lines.first, Fa_PrevLine(first));
}

// Columns that stand close together become one where that lets more text start at tab stops.
void Fa_MergeCloseEntries(TabSetTrial& best) {
    const int strictScore = Fa_ScoreTabSet(best, ScoreRule::EveryTabStop);
    if (strictScore >= best.score) return;
    // From here on both sides of the comparison use the strict rule; against the plain score a
    // merger would look worse than it is.
    best.score = strictScore;
    const PageLine& last = *best.set.lastLine;
    constexpr uint32_t before = GapFlag::NumberBefore | GapFlag::TokenBefore,
                       after = GapFlag::NumberAfter | GapFlag::TokenAfter;
    const auto isFirm = [](uint32_t flags) {
        // A label, a ruling, or a number or token on both sides keeps columns apart even when they
        // are close.
        return flags & (GapFlag::AfterLabel | GapFlag::Ruled) || (flags & before && flags & after);
    };
    for (size_t i = 1; i < best.set.entries.size();) {
        const TabEntry &left = best.set.entries[i - 1], &right = best.set.entries[i];
        if (right.left - left.right < Fa_QuartersToDistance(8, last.formatFont) && !isFirm(right.gapFlags)) {
            // The merger is tried on a copy, so a worse score leaves the columns as they were.
            TabSetTrial merged = best;
            merged.set.entries[i - 1].right = right.right;
            merged.set.entries.erase(merged.set.entries.begin() + ptrdiff_t(i));
            Fa_ChooseAlignment(merged.set.entries[i - 1], *merged.set.firstLine, last.index);
            merged.score = Fa_ScoreTabSet(merged, ScoreRule::EveryTabStop);
            if (merged.score > best.score) {
                best = std::move(merged);
                // The references left and right are no longer valid once best is replaced. The
                // index stays, so that the joined column is compared with its next neighbour.
                continue;
            }
        }
        i++;
    }
}

std::optional<TabSet> TabSetSearch::Fa_FindTabSet(PageLine& start, const LineRange& lines) {
    std::optional<TabSetTrial> best;
    for (PageLine* line = &start; !best && !isTired() && isWithin(line, lines); line = Fa_NextLine(line))
        best = Fa_TryTabSetAt(*line, lines);
    if (!best) return std::nullopt;
    // The rows may fit together better without the first ones.
    for (PageLine* line = Fa_NextLine(best->set.firstLine);
         !isTired() && isWithin(line, lines) && line->index <= best->set.lastLine->index; line = Fa_NextLine(line)) {
        std::optional<TabSetTrial> other = Fa_TryTabSetAt(*line, lines);
        if (!other) continue;
        // With a best of 180, a trial of 164 ends the attempts.
        if (best->score - other->score > farBelowBest) break;
        // More columns win even at a slightly lower score: 170 with four columns replaces 180 with
        // three.
        if (other->score > best->score || other->set.entries.size() > best->set.entries.size()) best = std::move(other);
    }
    Fa_MergeCloseEntries(*best);
    return std::move(best->set);
}

std::optional<TabSetTrial> TabSetSearch::Fa_TryTabSetAt(PageLine& first, const LineRange& lines) {
    // The trial starts as a single line, so a row on its own can be a result if its score is high
    // enough.
    TabSetTrial work{.contextFirst = &first, .contextLast = &first, .set = {.firstLine = &first, .lastLine = &first}};
    work.set.left = Fa_ColumnLeftBound(first, first.index);
    work.set.right = Fa_ColumnRightBound(first, first.index);
    build(work);
    TabSetTrial best = work;
    // The work trial may fall behind for a while and recover with later lines, but not by more
    // than one row's points.
    const auto isLost = [&] { return isTired() || best.score - work.score > farBelowBest; };
    const auto extendTo = [&](PageLine& line) {
        if (work.set.lastLine != &line) Fa_TryExtendTo(line, best, work);
    };
    if (Fa_LineJoinsNext(work.set)) {
        PageLine* taken = &first;
        for (PageLine* line = Fa_NextLine(&first); isWithin(line, lines) && !isLost(); line = Fa_NextLine(line)) {
            // Lines that fit are passed over without a rebuild, which is the costly step. At a
            // misfit the set is first extended to the last line that fitted, so that this state
            // can become the best, and then to the misfit itself.
            if (!Fa_LineFitsTabSet(*line, work.set)) {
                extendTo(*taken);
                if (isLost()) break;
                extendTo(*line);
            }
            taken = line;
        }
        // Takes in fitting lines at the end of the range; it does nothing if the set already ends
        // there.
        extendTo(*taken);
    }
    if (best.score < leastScore) return std::nullopt;
    return best;
}

void TabSetSearch::Fa_TryExtendTo(PageLine& line, TabSetTrial& best, TabSetTrial& work) {
    PageLine& oldLast = *work.set.lastLine;
    if (line.index > work.contextLast->index) work.contextLast = &line;
    work.set.lastLine = &line;
    // Bounds only widen: the new lines are measured from the old last line on and joined with what
    // was known.
    work.set.left = std::min(work.set.left, Fa_ColumnLeftBound(oldLast, line.index));
    work.set.right = std::max(work.set.right, Fa_ColumnRightBound(oldLast, line.index));
    build(work);
    // The best set stays, but the work trial keeps its added lines for the next attempt.
    if (work.score < best.score) return;
    if (work.contextLast != best.contextLast) {
        // The best so far is held against the new lines as well, with its own columns or those of the longer set.
        TabSetTrial withNewColumns = best;
        withNewColumns.set.left = work.set.left;
        withNewColumns.set.right = work.set.right;
        withNewColumns.set.entries = work.set.entries;
        best.score = std::max(best.score, Fa_ScoreTabSet(withNewColumns, ScoreRule::Plain));
        best.contextLast = work.contextLast;
        best.score = std::max(best.score, Fa_ScoreTabSet(best, ScoreRule::Plain));
    }
    // A tie goes to the longer set.
    if (work.score >= best.score) best = work;
}

} // namespace

void Fa_BuildRegionTabSets(GapRegion& region, TabSetArray& array) {
    // Hardly a page has more rows; without a limit the search would take the cube of a region's lines.
    constexpr int mostRows = 120;
    PageLine* first = region.firstLine;
    while (first && first->index <= region.lastLine->index) {
        // The cut goes by index: 300 lines from index 0 make parts of 120, 120 and 60. No set
        // reaches over a cut.
        const int end = first->index + mostRows;
        GapRegion part{.firstLine = first};
        for (PageLine* line = first; line && line->index < end && line->index <= region.lastLine->index;
             line = Fa_NextLine(line))
            part.lastLine = line;
        // A column of white that crosses a cut goes to both parts. The first line always enters
        // the part, so lastLine is set here.
        std::ranges::copy_if(
            region.closedColumns, std::back_inserter(part.closedColumns), [&](const GapColumn& column) {
                return column.firstLine->index <= part.lastLine->index && column.lastLine->index >= first->index;
            });
        // The parts share the array, so the limit on sets holds for the region as a whole, while
        // each part has its own allowance of work.
        TabSetSearch(part, array).searchAll();
        first = Fa_NextLine(part.lastLine);
    }
}

TabSet* Fa_StoreTabSet(const TabSet& set, TabSetArray& array) {
    if (array.sets.size() >= mostTabSets) return nullptr;
    const auto isAbove = [&set](const TabSet* other) { return other->lastLine->index <= set.firstLine->index; };
    // Looks from the back for the last set that ends at or before the new one's first line; base()
    // then points just behind it. If there is none, the new set goes to the front.
    const auto behind = std::find_if(array.sets.rbegin(), array.sets.rend(), isAbove).base();
    TabSet* stored = Fa_NewTabSet();
    *stored = set;
    array.sets.insert(behind, stored);
    return stored;
}

/*
 * Finds strokes in a fragment and tells them from the letters that hang on them. Each row becomes
 * a list of runs linked to those they touch above and below, and successive passes change the type
 * of the runs: stroke, neighbour of a stroke, isolated, or ink. The order of the passes matters,
 * since each reads the types left by those before. Numbers of runs start at 1, so that 0 can mean
 * no neighbour. Fragments without a stroke, or whose stroke seems to belong to a letter or a box,
 * yield no graph.
 */
#include "fragments/strokes/StrokeGraph.h"

#include "fragments/ComponentExtraction.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>

namespace {

constexpr int longRunInMm = 8; // longer than any letter's own
constexpr int stepInMm = 2;    // the shortest run of a stroke that steps from row to row

// Both ends belong to the run, so this is one less than its pixels: a single pixel has length 0.
int lengthOf(const DkRun& run) { return run.end - run.start; }

// Gaps of one pixel in a row do not count.
void appendRuns(std::span<const ColumnSpan> ink, std::vector<DkRun>& runs) {
    // Runs are joined only from here on, never with those of the row before or with the blank
    // entry.
    const size_t first = runs.size();
    for (const ColumnSpan& run : ink) {
        // Columns 3 to 7 and 9 to 12 become 3 to 12, as 9 - 7 = 2; a run that starts at 10 stays
        // separate.
        if (runs.size() > first && run.first - runs.back().end <= 2)
            runs.back().end = run.last;
        else
            runs.push_back({run.first, run.last});
    }
}

// Rows that follow one another have long runs over most of the fragment's width.
bool Dk_HasLongStroke(const FragmentRecord& fragment, int shortestStep, int rowsPerMm) {
    // A quick test before the graph is built. It only adds up the extent of long runs in
    // successive rows, without asking whether they touch.
    const Box& box = fragment.box;
    if (Box_Height(box) <= rowsPerMm) return true;
    const int most = Box_Width(box) - Box_Width(box) / 4;
    // Reversed bounds stand for no run yet: the difference cannot reach the limit until a run is
    // taken in.
    int left = box.right, right = box.left;
    std::vector<DkRun> runs;
    for (int row = box.top; row <= box.bottom; ++row) {
        bool isLong = false;
        runs.clear();
        appendRuns(runsOfRow(fragment.runs, row), runs);
        for (const DkRun& run : runs) {
            if (lengthOf(run) < shortestStep) continue;
            isLong = true;
            left = std::min(left, run.start);
            right = std::max(right, run.end);
        }
        if (right - left >= most) return true;
        // A row without a long run ends the stroke, and the extent starts afresh.
        if (!isLong) {
            left = box.right;
            right = box.left;
        }
    }
    return false;
}

// The neighbours are kept as a range from first to last, which holds only because links are made
// from left to right.
void link(DkRun& upper, int upperNumber, DkRun& lower, int lowerNumber) {
    if (upper.downFirst == 0) upper.downFirst = lowerNumber;
    upper.downLast = lowerNumber;
    if (lower.upFirst == 0) lower.upFirst = upperNumber;
    lower.upLast = upperNumber;
}

// Runs are neighbours when they touch, corners included.
void Dk_LinkRunRows(DkRunGraph& graph) {
    for (size_t i = 1; i < graph.rows.size(); ++i) {
        const DkRunRow &above = graph.rows[i - 1], &row = graph.rows[i];
        // Only moves forward: a lower run that ends before this upper one cannot touch a later one
        // either. A run that does touch is not passed over, as the next upper run may touch it
        // too.
        int first = 1;
        for (int u = 1; u <= above.runCount; ++u) {
            DkRun& upper = above.runs[u];
            while (first <= row.runCount && row.runs[first].end + 1 < upper.start) ++first;
            for (int l = first; l <= row.runCount && row.runs[l].start <= upper.end + 1; ++l)
                link(upper, u, row.runs[l], l);
        }
    }
}

template<class Change> void forEachRun(DkRunGraph& graph, Change change) {
    for (size_t row = 0; row < graph.rows.size(); ++row)
        for (int i = 1; i <= graph.rows[row].runCount; ++i) change(row, graph.rows[row].runs[i]);
}

template<class Visit> void forNeighbours(DkRunGraph& graph, size_t row, const DkRun& run, Visit visit) {
    // The test for 0 keeps runs without neighbours from visiting the blank entry, and the first
    // row from reaching above the graph.
    for (int i = run.upFirst; i > 0 && i <= run.upLast; ++i) visit(graph.rows[row - 1].runs[i], RunType::AboveStroke);
    for (int i = run.downFirst; i > 0 && i <= run.downLast; ++i)
        visit(graph.rows[row + 1].runs[i], RunType::BelowStroke);
}

// A slanting stroke steps from row to row: none of its runs is long, but together they are.
void markSteppingStrokes(DkRunGraph& graph, int longRun, int shortestStep) {
    constexpr int flat = 8; // at least so many times as long as high
    std::vector<bool> isSeen(graph.runs.size());
    // Each run is taken once, even when its group is rejected later. Its place in the vector
    // serves as its number.
    const auto isNewStep = [&](const DkRun& run) {
        if (lengthOf(run) < shortestStep || isSeen[size_t(&run - graph.runs.data())]) return false;
        isSeen[size_t(&run - graph.runs.data())] = true;
        return true;
    };
    std::vector<std::pair<int, DkRun*>> steps; // with their rows
    forEachRun(graph, [&](size_t startRow, DkRun& start) {
        if (!isNewStep(start)) return;
        steps = {{int(startRow), &start}};
        int left = start.start, right = start.end, bottom = int(startRow), top = bottom;
        for (size_t i = 0; i < steps.size(); ++i) {
            // A copy, not a reference: the visit below appends to the same vector, which may move
            // its elements.
            const auto [row, step] = steps[i];
            left = std::min(left, step->start);
            right = std::max(right, step->end);
            top = std::min(top, row);
            bottom = std::max(bottom, row);
            forNeighbours(graph, size_t(row), *step, [&, row = row](DkRun& next, int side) {
                if (isNewStep(next)) steps.push_back({side == RunType::AboveStroke ? row - 1 : row + 1, &next});
            });
        }
        // At 12 rows per mm the long run is 96. An extent of 100 columns passes over 12 rows,
        // which ask for 96, but not over 13, which ask for 104.
        if (right - left <= longRun || right - left < flat * (bottom - top + 1)) return;
        for (const auto& [row, step] : steps) step->type = RunType::Stroke;
    });
}

DkRunGraph Dk_BuildRunGraph(const FragmentRecord& fragment, int longRun, int shortestStep) {
    DkRunGraph graph;
    // Room for one blank per row besides the runs; if the vector had to grow, those pointers would
    // dangle.
    graph.runs.reserve(fragment.runCount + Box_Height(fragment.box)); // the rows point into it
    for (int row = fragment.box.top; row <= fragment.box.bottom; ++row) {
        const size_t blank = graph.runs.size();
        // Takes number 0 of the row, so that the first real run has number 1.
        graph.runs.push_back({});
        appendRuns(runsOfRow(fragment.runs, row), graph.runs);
        graph.rows.push_back({row, int(graph.runs.size() - blank) - 1, &graph.runs[blank]});
    }
    for (DkRun& run : graph.runs) run.type = lengthOf(run) > longRun ? RunType::Stroke : RunType::Ink;
    // The links come first, because stepping strokes are followed along them.
    Dk_LinkRunRows(graph);
    markSteppingStrokes(graph, longRun, shortestStep);
    return graph;
}

int inkOfRow(const DkRunRow& row) {
    int ink = 0;
    for (int i = 1; i <= row.runCount; ++i) ink += lengthOf(row.runs[i]) + 1;
    return ink;
}

// A stroke of a single row may be the fullest row of a broad letter: then the rows above thin out slowly.
bool Dk_StrokeBelongsToGlyph(const DkRunGraph& graph, int rowsPerMm) {
    const auto isStrokeRow = [](const DkRunRow& row) {
        return std::any_of(row.runs + 1, row.runs + 1 + row.runCount,
                           [](const DkRun& run) { return run.type == RunType::Stroke; });
    };
    const auto& rows = graph.rows;
    const auto stroke = std::find_if(rows.begin(), rows.end(), isStrokeRow);
    const int strokeRow = int(stroke - rows.begin());
    // Only a stroke one row thick, more than a millimetre below the top, can be the fullest row of
    // a letter.
    if (stroke == rows.end() || (stroke + 1 != rows.end() && isStrokeRow(stroke[1])) || strokeRow <= rowsPerMm)
        return false;

    const int widest = inkOfRow(*stroke), reach = std::max(2, rowsPerMm / 4);
    int narrowest = strokeRow, least = widest;
    for (int row = strokeRow - 1; row >= std::max(strokeRow - reach, 0); --row) {
        const int ink = inkOfRow(rows[row]);
        // Ink that falls at once to less than a quarter shows a stroke with thin stems on it, not
        // a broad letter.
        if (ink < widest / 4) return false;
        // On equal ink the higher row is taken, so the search below starts above the whole narrow
        // part.
        if (ink > least) continue;
        narrowest = row;
        least = ink;
    }
    // Not even the thinnest row near the stroke is down to half of it, so the ink thins out
    // slowly.
    if (least > widest / 2) return true;
    for (int row = narrowest - 1; row >= narrowest - reach; --row) {
        // With 100 pixels in the stroke and 40 at the narrowest, a row of 36 means further
        // thinning, thus a letter, while one of 66 means that something broader stands above, thus
        // a stroke.
        if (row < 0 || inkOfRow(rows[row]) < least - 3) return true;
        if (inkOfRow(rows[row]) - least > widest / 4) return false;
    }
    return true;
}

void Dk_MarkStrokeNeighbours(DkRunGraph& graph) {
    forEachRun(graph, [&graph](size_t row, const DkRun& stroke) {
        if (stroke.type != RunType::Stroke) return;
        forNeighbours(graph, row, stroke, [&stroke](DkRun& neighbour, int side) {
            // Beside a stroke over columns 10 to 200, a run from 50 to 60 is marked; one from 195
            // to 205 juts out and stays ink. Between two strokes the lower one is visited last and
            // decides the mark.
            const bool isWithin = stroke.start <= neighbour.start && neighbour.end <= stroke.end;
            if (neighbour.type != RunType::Stroke && isWithin) neighbour.type = side;
        });
    });
}

void Dk_MarkIsolatedRuns(DkRunGraph& graph) {
    std::vector<DkRun*> isolated;
    forEachRun(graph, [&](size_t row, DkRun& run) {
        bool hasInk = false;
        // Strokes and their marked neighbours do not count as ink here, so the neighbours must be
        // marked before.
        forNeighbours(graph, row, run, [&hasInk](const DkRun& other, int) { hasInk |= other.type == RunType::Ink; });
        if (run.type == RunType::Ink && !hasInk) isolated.push_back(&run);
    });
    for (DkRun* run : isolated) run->type = RunType::Isolated;
}

// Marks chains of runs. Returns the length of the longest.
int Dk_MarkVerticalChains(DkRunGraph& graph, int longChain) {
    // At most one neighbour above and one below; having none gives 0 on both ends and passes too.
    const auto isSinglyLinked = [](const DkRun& run) {
        return run.upFirst == run.upLast && run.downFirst == run.downLast;
    };
    int longest = 0;
    std::vector<DkRun*> chain;
    forEachRun(graph, [&](size_t row, DkRun& head) {
        if (head.type != RunType::Ink) return;
        if (!isSinglyLinked(head)) {
            // Forks and junctions cannot be part of a chain.
            head.type = RunType::ChainEnd;
            return;
        }
        chain = {&head};
        while (chain.back()->downFirst) {
            // A link downwards proves that there is a next row. The row number is the visitor's
            // own copy, so counting it up does not disturb the walk over the graph.
            DkRun& next = graph.rows[++row].runs[chain.back()->downFirst];
            if (next.type != RunType::Ink) break;
            if (!isSinglyLinked(next)) {
                next.type = RunType::ChainEnd;
                break;
            }
            chain.push_back(&next);
        }
        const int length = int(chain.size());
        // The head keeps its type but counts in the length: with a limit of 6, a chain of 7 runs
        // gets 6 marks.
        for (int i = 1; i < length; ++i) chain[i]->type = length >= longChain ? RunType::Chain : RunType::ChainEnd;
        longest = std::max(longest, length);
    });
    return longest;
}

bool Dk_ChainsMostlyNarrow(DkRunGraph& graph, int rowsPerMm) {
    int balance = 0;
    forEachRun(graph, [&](size_t, const DkRun& run) {
        // Every run of a chain has one vote, so long stems weigh more than short ones; a tie is
        // not narrow.
        if (run.type == RunType::Chain) balance += lengthOf(run) < rowsPerMm ? 1 : -1;
    });
    return balance > 0;
}

void Dk_ResetChainTypes(DkRunGraph& graph) {
    forEachRun(graph, [](size_t, DkRun& run) {
        if (run.type == RunType::ChainEnd || run.type == RunType::Chain) run.type = RunType::Ink;
    });
}

// The bars of boxes and of large letters stand on stems that are thicker than those of underlined text.
bool standsOnThickStems(DkRunGraph& graph, const Box& box, int rowsPerMm) {
    // Low or very long fragments are not tested, and may keep their strokes whatever the stems.
    if (Box_Height(box) <= 3 * rowsPerMm || Box_Width(box) > 8 * Box_Height(box)) return false;
    const int longChain = rowsPerMm / 2;
    const bool isThick =
        Dk_MarkVerticalChains(graph, longChain) >= longChain && !Dk_ChainsMostlyNarrow(graph, rowsPerMm);
    // The marks serve this test alone. Left in place, they would hide the stems from
    // carriesLetters, which extracts only ink.
    Dk_ResetChainTypes(graph);
    return isThick;
}

}

std::optional<DkRunGraph> Dk_BuildStrokeGraph(const FragmentRecord& fragment, int rowsPerMm) {
    const Box& box = fragment.box;
    const int longRun = longRunInMm * rowsPerMm, shortestStep = stepInMm * rowsPerMm;
    // The cheap tests come first, and the graph is built only for fragments that pass them.
    if (Box_Width(box) < longRun) return std::nullopt;
    if (!Dk_HasLongStroke(fragment, shortestStep, rowsPerMm)) return std::nullopt;
    DkRunGraph graph = Dk_BuildRunGraph(fragment, longRun, shortestStep);
    if (std::ranges::none_of(graph.runs, [](const DkRun& run) { return run.type == RunType::Stroke; }))
        return std::nullopt;
    if (Dk_StrokeBelongsToGlyph(graph, rowsPerMm)) return std::nullopt;
    Dk_MarkStrokeNeighbours(graph);
    Dk_MarkIsolatedRuns(graph);
    // Stems are sought only now, when strokes and their neighbours no longer count as ink and
    // cannot lengthen a chain.
    if (standsOnThickStems(graph, box, rowsPerMm)) return std::nullopt;
    // What is higher than wide may be one large letter, or a frame.
    if (Box_Width(box) < Box_Height(box) && !carriesLetters(graph, rowsPerMm)) return std::nullopt;
    return graph;
}

bool carriesLetters(const DkRunGraph& graph, int rowsPerMm) {
    constexpr int fewest = 3;
    const int whole = int(graph.rows.size());
    OCR::FragmentVector pieces;
    Frag_ExtractFromRowTable(graph, pieces, RunType::Ink);
    const auto isLetter = [=](const auto& piece) {
        const int height = Box_Height(piece->box), width = Box_Width(piece->box);
        // At 12 rows per mm, in a fragment of 120 rows, a letter is 13 to 39 rows high and less
        // than three times as long in one direction as in the other.
        return rowsPerMm < height && 3 * height < whole && height < 3 * width && width < 3 * height;
    };
    return std::ranges::count_if(pieces, isLetter) >= fewest;
}

// Gives letters back the row where they touch the stroke. The run there takes the columns of the
// single run beyond it, away from the stroke, and becomes ink again: 40 to 60 under one from 45 to
// 50 shrinks to 45 to 50.
void Dk_ReclaimStrokeNeighbours(DkRunGraph& graph) {
    forEachRun(graph, [&graph](size_t row, DkRun& run) {
        const bool isAbove = run.type == RunType::AboveStroke;
        if (!isAbove && run.type != RunType::BelowStroke) return;
        const int first = isAbove ? run.upFirst : run.downFirst, last = isAbove ? run.upLast : run.downLast;
        // With no run beyond, or several, there is no telling which columns belong to the letter.
        if (first == 0 || first != last) return;
        const DkRun& before = graph.rows[isAbove ? row - 1 : row + 1].runs[first];
        // Above a stroke the letter must reach at least one row further up; below it, one run is
        // enough.
        const bool goesOn = !isAbove || before.upFirst > 0;
        if (!goesOn || before.start < run.start || before.end > run.end) return;
        run.start = before.start;
        run.end = before.end;
        run.type = RunType::Ink;
    });
}

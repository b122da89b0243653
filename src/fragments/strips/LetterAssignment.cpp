/*
 * Puts letters into the lines that cover their rows, and then merges away lines that hold only a
 * few scattered ones. AssignFragments asks holderOf, which compares the best line of each strip
 * that the letter spans; a letter without a clear holder stays in zone.fragments.
 * AbsorbSparseRecords judges lines by the fragments they got, so it has to come after, and takerOf
 * tells it whether the line above or below is near enough to take a sparse one.
 */
#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/StripSteps.h"

#include <algorithm>

namespace {

struct Holder {
    WorkingGroupRecord* line = nullptr;
    int common = 0, rest = 0; // rows of the line that the letter has, and has not
    int total = 0;            // common rows with all lines of the strip
    int64_t weight = 0;
};

Holder BestRecordInStrip(const StripRecord& strip, RowRange letter) {
    Holder best;
    for (WorkingGroupRecord* line : strip.groups) {
        const RowRange band = line->band(strip.start, strip.end);
        const int common = Seg_Overlap(letter, band);
        // Lines that lose still add to the total, which tells holderOf how contested the letter
        // is.
        best.total += common;
        if (common <= best.common) continue;
        best.line = line;
        best.common = common;
        best.rest = heightOf(band) - common;
    }
    return best;
}

WorkingGroupRecord* holderOf(const StripZone& zone, const FragmentRecord& letter) {
    const RowRange rows = deskewedRows(letter);
    // A letter of 20 rows is held by a line with more than 15 of them, or with more than 10 if
    // that is over three quarters of the largest total in a strip: 12 pass with a total of 15, but
    // not of 16.
    const int most = std::max(3 * heightOf(rows) / 4, 1), half = std::max((heightOf(rows) + 1) / 2, 1);
    Holder best;
    int total = 0;
    for (int i = zone.StripOf(letter.box.left); i <= zone.StripOf(letter.box.right); ++i) {
        const StripRecord& strip = zone.strips[size_t(i)];
        Holder own = BestRecordInStrip(strip, rows);
        total = std::max(total, own.total);
        if (!own.line) continue;
        own.weight =
            int64_t(std::min(strip.end, letter.box.right) - std::max(strip.start, letter.box.left) + 1) * own.common;
        // If two lines each have over three quarters of the letter, the one it fills better wins,
        // whatever the width: 16 rows of 20 give 16 - 4 = 12, 18 of 40 give 18 - 22 = -4.
        const bool areRivals = best.line && best.line != own.line && own.common > most && best.common > most;
        if (areRivals ? best.common - best.rest < own.common - own.rest : own.weight > best.weight) best = own;
    }
    const bool isHeld = best.common > most || (best.common > half && 4 * best.common > 3 * total);
    return isHeld ? best.line : nullptr;
}

// Few fragments, far from one another
bool IsSparse(WorkingGroupRecord& line) {
    const int count = int(line.fragments.size());
    if (count <= 1) return true;
    std::ranges::stable_sort(line.fragments, {}, [](const auto& fragment) { return fragment->box.left; });
    int widths = 0, strokes = 0, gaps = 0, right = line.fragments.front()->box.right;
    for (const auto& fragment : line.fragments) {
        const int height = std::max(Box_Height(fragment->box), 1);
        widths += Box_Width(fragment->box);
        // Runs per row, rounded: 50 runs in 20 rows give (10 + 50) / 20 = 3.
        strokes += (height / 2 + fragment->runCount) / height;
        gaps += std::max(fragment->box.left - right, 0);
        right = fragment->box.right;
    }
    const int width = widths / count, gap = gaps / (count - 1);
    if (strokes >= 3 * count) return false;
    // Two or three letters are sparse at smaller gaps: with a mean width of 10, a gap of 30 is
    // enough for two, but not for three.
    return gap > 8 * width || (count == 2 && gap > 2 * width) || (count == 3 && gap > 4 * width);
}

// Next to a line in the strip where that has its middle
struct Neighbour {
    WorkingGroupRecord* line;
    int distance;
};

Neighbour takerOf(const StripZone& zone, const WorkingGroupRecord& sparse, int step) {
    const int first = zone.StripOfFirstPoint(sparse), last = zone.StripOfLastPoint(sparse);
    const auto& lines = zone.strips[size_t((first + last) / 2)].groups;
    const auto own = std::ranges::find(lines, &sparse);
    if (own == lines.end() || (step < 0 ? own == lines.begin() : own + 1 == lines.end())) return {};
    WorkingGroupRecord& line = **(own + step);

    const RowRange rows = sparse.RowRangeBetween();
    // Measured from one strip before to one strip after, as far as the zone goes.
    const RowRange its = line.RowRangeBetween(zone.strips[size_t(std::max(first - 1, 0))].start,
                                              zone.strips[size_t(std::min(last + 1, zone.stripCount() - 1))].start);
    const int common = Seg_Overlap(rows, its), height = heightOf(its);
    const int distance = common > 0 ? -common : step < 0 ? rows.top - its.bottom : its.top - rows.bottom;
    // Fewer rows may stick out of a line above than of one below: at a height of 40, up to 9
    // against 19.
    const bool isNear = 3 * distance < height && (step < 0 ? 4 : 2) * (heightOf(rows) - common) < height &&
                        3 * (medianHeight(sparse.fragments) - common) < medianHeight(line.fragments);
    return isNear ? Neighbour{&line, distance} : Neighbour{};
}

}

void AssignFragments(StripZone& zone) {
    for (auto place = zone.fragments.begin(); place != zone.fragments.end();) {
        const int height = Box_Height((*place)->box);
        const bool isLetter = height >= zone.minLineHeight && height <= zone.maxLineHeight;
        if (WorkingGroupRecord* line = isLetter ? holderOf(zone, **place) : nullptr) {
            line->fragments.push_back(std::move(*place));
            place = zone.fragments.erase(place);
        } else {
            ++place;
        }
    }
}

void AbsorbSparseRecords(StripZone& zone) {
    for (WorkingGroupRecord& line : zone.groups) {
        if (line.isGone || !IsSparse(line)) continue;
        const Neighbour above = takerOf(zone, line, -1), below = takerOf(zone, line, 1);
        // The line above wins when both are equally near.
        if (above.line && !(below.line && below.distance < above.distance))
            zone.merge(*above.line, line);
        else if (below.line)
            zone.merge(*below.line, line);
    }
}

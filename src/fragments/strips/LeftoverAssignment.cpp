/*
 * Gives fragments lower than the least line height to a line nearby, and leaves in the zone those
 * that have none. lineOf seeks the nearest line in all strips that the fragment spans, together
 * with the nearer of that line's neighbours; if the two are almost equally near, the distance to
 * their letters decides. What was placed leaves zone.fragments, so a repeated call sees only the
 * rest.
 */
#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/StripSteps.h"

#include <algorithm>

namespace {

struct NearLine {
    WorkingGroupRecord* line = nullptr;
    RowRange band{};
    int distance = 0; // in rows; below 0: common ones
};

// The nearest line in a strip, with the nearer one of those above and below it.
struct NearLines {
    NearLine best, neighbour;
    bool isNeighbourAbove = false;
};

NearLines NearestRecordInStrip(const StripRecord& strip, RowRange rows) {
    std::vector<NearLine> lines;
    for (WorkingGroupRecord* line : strip.groups) {
        const RowRange band = line->PointNear(strip.start);
        lines.push_back({line, band, -commonRows(band, rows)});
    }
    NearLines near;
    const auto best = std::ranges::min_element(lines, {}, &NearLine::distance);
    if (best == lines.end()) return near;
    near.best = *best;
    const bool hasAbove = best != lines.begin(), hasBelow = best + 1 != lines.end();
    // On equal distances the line below is the neighbour.
    near.isNeighbourAbove = hasAbove && !(hasBelow && (best + 1)->distance <= (best - 1)->distance);
    if (hasAbove || hasBelow) near.neighbour = near.isNeighbourAbove ? *(best - 1) : *(best + 1);
    return near;
}

int64_t distanceToLetters(const FragmentRecord& dot, const WorkingGroupRecord& line) {
    int64_t least = INT64_MAX;
    const RowRange rows = deskewedRows(dot);
    for (const auto& letter : line.fragments) {
        const int64_t beside = std::max(-sharedColumns(dot.box, letter->box), 0);
        const int64_t beyond = std::max(-commonRows(rows, deskewedRows(*letter)), 0);
        // Rows weigh more than columns: 4 rows and 5 columns away give 48 + 50 = 98. A line
        // without letters stays at INT64_MAX.
        least = std::min(least, 3 * beyond * beyond + 2 * beside * beside);
    }
    return least;
}

WorkingGroupRecord* lineOf(const StripZone& zone, const FragmentRecord& dot) {
    const RowRange rows = deskewedRows(dot);
    NearLines near;
    for (int i = zone.StripOf(dot.box.left); i <= zone.StripOf(dot.box.right); ++i) {
        const NearLines own = NearestRecordInStrip(zone.strips[size_t(i)], rows);
        if (own.best.line && (!near.best.line || own.best.distance < near.best.distance)) near = own;
    }
    const auto& [best, neighbour, isAbove] = near;
    // The distance must be under a third of the line's height: for 30 rows, 9 passes and 10 does
    // not.
    if (!best.line || 3 * best.distance >= heightOf(best.band)) return nullptr;
    const int tallest = std::max(heightOf(best.band), heightOf(neighbour.band));
    // A neighbour above competes only if it shares rows with the dot. With a tallest band of 40
    // rows and a neighbour below at 3, a best distance of -6 settles it, as -6 < 3 - 8, but -4
    // leaves it to the letters.
    if (!neighbour.line || (isAbove && neighbour.distance >= 0) || best.distance < neighbour.distance - tallest / 5)
        return best.line;
    WorkingGroupRecord *upper = isAbove ? neighbour.line : best.line, *lower = isAbove ? best.line : neighbour.line;
    return distanceToLetters(dot, *upper) < distanceToLetters(dot, *lower) ? upper : lower;
}

}

void AssignLeftovers(StripZone& zone) {
    for (auto place = zone.fragments.begin(); place != zone.fragments.end();) {
        const bool isSmall = Box_Height((*place)->box) < zone.minLineHeight;
        if (WorkingGroupRecord* line = isSmall ? lineOf(zone, **place) : nullptr) {
            line->fragments.push_back(std::move(*place));
            place = zone.fragments.erase(place);
        } else {
            ++place;
        }
    }
}

/*
 * Makes lines longer strip by strip, the one with the highest peak first, to the left and then to
 * the right. For each step surroundingsOf reads what occupies the next strip beside the line's
 * end, and ExtendOrJoin either joins a line that ends there or takes the free rows. Each step
 * changes the strips that later ones read, so the order of the lines decides who gets contested
 * rows.
 */
#include "fragments/strips/StripSteps.h"

#include <algorithm>

namespace {

// What lies in a strip beside the end of a line
struct Surroundings {
    WorkingGroupRecord* partner = nullptr; // another line that ends there, with the most common rows
    int common = 0, allCommon = 0;         // with it, and with all lines that end there
    RowRange room{};                       // of the partner, as far as others leave it
    RowRange freeRows{0, -1};              // the most that no line takes
};

Surroundings surroundingsOf(const StripZone& zone, const WorkingGroupRecord& line, StripSide side) {
    const int place = stripBeyond(zone, line, side);
    const StripRecord& strip = zone.strips[size_t(place)];
    const int column = side == StripSide::Left ? strip.end : strip.start;
    const RowRange own = endOf(line, side);
    Surroundings found;
    int freeFrom = own.top;
    const auto addFree = [&](RowRange rows) {
        if (heightOf(rows) > heightOf(found.freeRows)) found.freeRows = rows;
    };
    // The sweep needs the strip's lines from top to bottom: freeFrom is the first row below those
    // passed so far.
    for (size_t i = 0; i < strip.groups.size(); ++i) {
        WorkingGroupRecord& other = *strip.groups[i];
        const RowRange band = other.PointNear(column);
        if (&other == &line || Seg_Overlap(band, own) == 0) continue;
        addFree({freeFrom, band.top - 1});
        // The other line ends in this strip if its own next strip is the one we come from: for
        // place 4 and side Left, strip 5.
        if (stripBeyond(zone, other, opposite(side)) == place + (side == StripSide::Left ? 1 : -1)) {
            const RowRange end = endOf(other, opposite(side));
            const int common = Seg_Overlap(end, own);
            found.allCommon += common;
            if (common > found.common) {
                found.partner = &other;
                found.common = common;
                const int next =
                    i + 1 < strip.groups.size() ? strip.groups[i + 1]->PointNear(column).top - 1 : end.bottom;
                // With an end of rows 10 to 20, freeFrom 8, next 26 and own.bottom 24 the room is
                // 8 to 24. It is never smaller than the end itself.
                found.room = {std::min(freeFrom, end.top), std::max(std::min(next, own.bottom), end.bottom)};
            }
        }
        freeFrom = std::max(freeFrom, band.bottom + 1);
    }
    addFree({freeFrom, own.bottom});
    return found;
}

bool isMuchOf(int common, int height) { return 10 * common > 4 * height; }

// Whether the line grew by a strip.
bool ExtendOrJoin(StripZone& zone, WorkingGroupRecord& line, StripSide side) {
    const int place = stripBeyond(zone, line, side);
    if (place < 0 || place >= zone.stripCount()) return false;
    const StripRecord& strip = zone.strips[size_t(place)];
    const auto goOn = [&](RowRange rows) { line.path[strip.start] = line.path[strip.end] = rows; };
    const int height = heightOf(endOf(line, side));

    const Surroundings there = surroundingsOf(zone, line, side);
    if (there.partner) {
        if (there.allCommon > 2 * there.common) return false;
        WorkingGroupRecord& partner = *there.partner;
        // If the partner is marked ambiguous on this side, the join is refused when its own best
        // match is another line.
        if (side == StripSide::Right ? partner.predAmbiguous : partner.succAmbiguous) {
            const Surroundings back = surroundingsOf(zone, partner, opposite(side));
            if (back.partner && (back.partner != &line || back.allCommon > 2 * there.common)) return false;
        }
        if (isMuchOf(there.common, height) || isMuchOf(there.common, heightOf(there.room))) {
            goOn(there.room);
            zone.merge(line, partner);
            return true;
        }
    }
    // A partner that shares too few rows leads here as well, and the line may still go on past it.
    if (!isMuchOf(heightOf(there.freeRows), height)) return false;
    goOn(there.freeRows);
    zone.insert(line, place);
    return true;
}

}

void FinalMerge(StripZone& zone) {
    std::vector<WorkingGroupRecord*> strongestFirst;
    for (WorkingGroupRecord& line : zone.groups) strongestFirst.push_back(&line);
    std::ranges::stable_sort(strongestFirst, std::greater(), &WorkingGroupRecord::peak);
    // Lines that were merged into others stay in this list, so one can be gone before its turn.
    for (WorkingGroupRecord* line : strongestFirst)
        for (const StripSide side : {StripSide::Left, StripSide::Right})
            while (!line->isGone && ExtendOrJoin(zone, *line, side)) {
            }
}

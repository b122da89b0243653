/*
 * Joins the line pieces of neighbouring strips into lines that run through the zone, going from
 * left to right. In each strip thin lines are folded into their neighbours first, then lines and
 * the pieces in the next strip choose each other by common rows, and agreed pairs are merged. A
 * line without a partner may still be extended into free rows of the next strip. Since merged and
 * extended lines are then members of that strip, the next round carries them on.
 */
#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/StripSteps.h"

#include <algorithm>

namespace {

using Lines = std::vector<WorkingGroupRecord*>;

int gapBetween(RowRange a, RowRange b) { return std::max({b.top - a.bottom - 1, a.top - b.bottom - 1, 0}); }

// Dots and accents make thin lines of their own, close to that of their letters.
bool AcceptFold(const StripZone& zone, const WorkingGroupRecord& line, const WorkingGroupRecord& thin, int strip) {
    const RowRange own = thin.LastPoint().rows;
    const int height = std::max(heightOf(own), 1), start = zone.strips[size_t(strip)].start;
    // At 300 dpi this takes lines of up to 11 rows with a gap of up to 18. The second test allows
    // 14 rows, but more than half of them must lie where the line ran in the inch before this
    // strip.
    if (height * 25 < zone.xDpi && gapBetween(own, line.LastPoint().rows) * 16 < zone.xDpi) return true;
    return height * 20 < zone.xDpi && height < 2 * Seg_Overlap(own, line.RowRangeBetween(start - zone.xDpi, start));
}

void FoldThinRecords(StripZone& zone, int strip) {
    const StripRecord& own = zone.strips[size_t(strip)];
    for (size_t i = 0; i < own.groups.size(); ++i) {
        WorkingGroupRecord& thin = *own.groups[i];
        const RowRange rows = thin.firstPoint().rows;
        // A line that began in an earlier strip is not folded, however thin it is here.
        if (thin.firstPoint().column < own.start || heightOf(rows) * 16 > zone.yDpi) continue;
        const auto taker = [&](size_t place) {
            const bool isLine = place < own.groups.size() && AcceptFold(zone, *own.groups[place], thin, strip);
            return isLine ? own.groups[place] : nullptr;
        };
        // For the first line i - 1 wraps around to a huge index, which the range check in taker
        // turns down.
        WorkingGroupRecord *above = taker(i - 1), *below = taker(i + 1);
        if (above && below) {
            // At equal distances the line below wins.
            const int toAbove = rows.top - above->LastPoint().rows.bottom;
            const int toBelow = below->LastPoint().rows.top - rows.bottom;
            (toBelow <= toAbove ? above : below) = nullptr;
        }
        if (!above && !below) continue;
        zone.merge(above ? *above : *below, thin);
        // The merge took the thin line out of this list, so the same place now holds the next one
        // to look at.
        --i;
    }
}

// Lines keep the height that they had in the strip before, as far as the next one leaves room.
void RebandStrip(StripZone& zone, int strip) {
    const StripRecord& own = zone.strips[size_t(strip)];
    const int before = zone.strips[size_t(strip) - 1].start;
    int lowest = 0;
    for (size_t i = 0; i < own.groups.size(); ++i) {
        WorkingGroupRecord& line = *own.groups[i];
        const RowRange usual = line.RowRangeBetween(before);
        RowRange rows = line.LastPoint().rows;
        // Bands can grow here but not shrink. The top moves up to its usual row unless the line
        // above already reaches there.
        rows.top = std::min(rows.top, std::max(usual.top, lowest));
        int bottom = usual.bottom;
        if (i + 1 < own.groups.size()) {
            const WorkingGroupRecord& next = *own.groups[i + 1];
            bottom = std::min(bottom, next.LastPoint().rows.top - 1);
            const int nextTop = next.RowRangeBetween(before).top;
            // Where both lines lay claim to the same rows they meet halfway: a bottom of 48 and a
            // usual next top of 44 give 46.
            if (nextTop < bottom) bottom = (bottom + nextTop) / 2;
        }
        rows.bottom = std::max(rows.bottom, bottom);
        line.path[own.start] = line.path[own.end] = rows;
        lowest = rows.bottom + 1;
    }
}

void ChooseSuccessors(const Lines& lines, const Lines& nextLines) {
    for (WorkingGroupRecord* line : lines) {
        const RowRange own = line->LastPoint().rows;
        int best = 0, total = 0;
        line->succ = nullptr;
        for (WorkingGroupRecord* next : nextLines) {
            const int common = Seg_Overlap(own, next->firstPoint().rows);
            total += common;
            if (common <= best) continue;
            best = common;
            line->succ = next;
        }
        // The best must have 60% of all common rows: 12 against 8 is enough, 11 against 9 is not.
        // A line that meets nothing passes with no successor and is not marked ambiguous, so
        // ContinueUnlinked can extend it.
        if (5 * best >= 3 * total) continue;
        line->succ = nullptr;
        line->succAmbiguous = 2 * total >= heightOf(own);
    }
}

// Whether a line and the one that it wants to go on in belong together. `rivals` follow it in its strip.
enum class Match { Yes, No, Unclear };
Match matchOf(const WorkingGroupRecord& line, std::span<WorkingGroupRecord* const> rivals) {
    const RowRange own = line.LastPoint().rows, next = line.succ->firstPoint().rows;
    const int common = Seg_Overlap(own, next);
    if (3 * common > 2 * std::max(heightOf(own), heightOf(next))) return Match::Yes;
    int best = common, others = 0;
    // Lines are sorted from top to bottom, so those that want the same successor are looked for
    // right after this one, up to the first that wants another.
    for (const WorkingGroupRecord* rival : rivals) {
        if (rival->succ != line.succ) break;
        const int itsCommon = Seg_Overlap(rival->LastPoint().rows, next);
        best = std::max(best, itsCommon);
        others += itsCommon;
    }
    if (2 * common > std::min(heightOf(own), heightOf(next)) && common > 2 * others) return Match::Yes;
    // Common rows of 10 against 9 are unclear, as 10 is less than 60% of 19. With 5 against 15 the
    // answer is No, which leaves the successor to the rival.
    return 5 * best < 3 * (common + others) ? Match::Unclear : Match::No;
}

void ConfirmSuccessors(const Lines& lines) {
    for (size_t i = 0; i < lines.size(); ++i) {
        WorkingGroupRecord& line = *lines[i];
        if (!line.succ) continue;
        WorkingGroupRecord& next = *line.succ;
        const Match match =
            next.pred || next.predAmbiguous ? Match::No : matchOf(line, std::span(lines).subspan(i + 1));
        if (match == Match::Yes) {
            next.pred = &line;
            continue;
        }
        // Once set, this mark makes later lines fail on the same successor. Clearing succ below
        // matters as well, because LinkStrips merges whatever is still set.
        next.predAmbiguous |= match == Match::Unclear;
        line.succAmbiguous = match == Match::Unclear;
        line.succ = nullptr;
    }
}

// A line without a successor goes on where the next strip has room for it: words end, and others follow.
void ContinueUnlinked(StripZone& zone, int strip) {
    StripRecord& next = zone.strips[size_t(strip) + 1];
    for (WorkingGroupRecord* line : zone.strips[size_t(strip)].groups) {
        if (line->succ || line->succAmbiguous) continue;
        const RowRange own = line->LastPoint().rows;
        int freeFrom = own.top;
        for (size_t i = 0; i <= next.groups.size() && freeFrom <= own.bottom; ++i) {
            const RowRange taken =
                i < next.groups.size() ? next.groups[i]->LastPoint().rows : RowRange{own.bottom + 1, own.bottom + 1};
            // For a line in rows 100 to 139 and a taken band of 110 to 115, the room above has 10
            // rows, too few. The range added after the last line then offers 116 to 139, which is
            // more than half the height.
            const RowRange room{freeFrom, std::min(taken.top - 1, own.bottom)};
            if (2 * heightOf(room) > heightOf(own)) {
                line->path[next.start] = line->path[next.end] = room;
                // Inserting at i keeps the strip sorted. RebandStrip can widen a narrowed band in
                // the next round.
                next.groups.insert(next.groups.begin() + ptrdiff_t(i), line);
                break;
            }
            freeFrom = std::max(freeFrom, taken.bottom + 1);
        }
    }
}

}

int Seg_Overlap(RowRange a, RowRange b) { return std::max(commonRows(a, b), 0); }

void LinkStrips(StripZone& zone) {
    for (int strip = 0; strip + 1 < zone.stripCount(); ++strip) {
        const Lines& lines = zone.strips[size_t(strip)].groups;
        // Thin lines go first, or their rows would compete for successors.
        FoldThinRecords(zone, strip);
        if (strip > 0) RebandStrip(zone, strip);
        ChooseSuccessors(lines, zone.strips[size_t(strip) + 1].groups);
        ConfirmSuccessors(lines);
        // The line is already in this strip and insert skips it there, so merging does not disturb
        // the list being walked.
        for (WorkingGroupRecord* line : lines)
            if (line->succ) zone.merge(*line, *line->succ);
        ContinueUnlinked(zone, strip);
    }
    // The loop stops before the last strip, which has no next one to link to but still needs its
    // thin lines folded.
    FoldThinRecords(zone, zone.stripCount() - 1);
}

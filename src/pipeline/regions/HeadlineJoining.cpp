/*
 * Merges zones that are parts of one headline. Each headline zone first takes in the words and
 * dashes beside it, then the dots over it, so that dots are looked for over its full width. After
 * that the zones are gone through from top to bottom, and lines that follow each other closely are
 * joined. A zone merged earlier may still be listed, so both passes ask Obj_At before they extend
 * a zone.
 */
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

namespace {

bool isRuledOff(const Box& above, const Box& below) {
    const Box between{.left = below.left, .top = above.bottom, .right = below.right, .bottom = below.top};
    return std::ranges::any_of(Obj_Handles(Select::HorizontalRuling),
                               [&](int ruling) { return Rect_Intersects(outlineOf(ruling).box, between); });
}

// The lines of one headline are as high as each other, and begin or have their middle below each other.
bool isNextLine(const Box& line, const Box& next) {
    const int height = Box_Height(line), nextHeight = Box_Height(next);
    const int lower = std::min(height, nextHeight), gap = next.top - line.bottom;
    // Heights of 40 and 60 pass as equal, 40 and 61 don't; the gap may then be anything from 20
    // rows of overlap to 40 rows of white.
    if (gap < -lower / 2 || gap > lower || 2 * std::max(height, nextHeight) > 3 * lower) return false;
    // The second value is twice the distance between the middles, so both tests allow half the
    // lower height.
    const int shift = next.left - line.left, middles = next.left + next.right - line.left - line.right;
    return (2 * std::abs(shift) <= lower || std::abs(middles) <= lower) && !isRuledOff(line, next);
}

bool isHeadline(int zone) { return Obj_At(zone) && Obj_At(zone)->type == ObjectType::Headline; }

int lineHeightOf(int zone, RegionMerger& merger) {
    // The shift brings the height from the smaller scale of the print back to rows of the page, in
    // which the boxes are measured.
    return usualHeight(merger.printOf(zone).lines) << Pg_ScaleLevelY(2);
}

// Flat, and within the line
bool isDashOf(const Box& headline, int lineHeight, const Box& piece) {
    const int height = Box_Height(piece);
    return 3 * height < lineHeight && 2 * height <= Box_Width(piece) && headline.top < piece.top &&
           piece.bottom < headline.bottom;
}

// Where no other letter rises as high, the dots of the line are regions of their own.
bool isDotOver(const Box& line, int lineHeight, const Box& piece) {
    const int height = Box_Height(piece), gap = line.top - piece.bottom;
    return 2 * height < lineHeight && Box_Width(piece) < 2 * height && gap > 0 && 3 * gap < lineHeight &&
           line.left < piece.left && piece.right < line.right;
}

void joinDotsOf(int headline, RegionMerger& merger) {
    // A copy, so that a dot already merged doesn't raise the top that the next one is measured
    // from.
    const Box line = outlineOf(headline).box;
    const int lineHeight = lineHeightOf(headline, merger);
    for (const int zone : Obj_Handles(Select::Zone))
        if (isDotOver(line, lineHeight, outlineOf(zone).box)) merger.merge(headline, zone);
}

// Blanks of large print are as wide as gutters, but no column ends there, nor at a dash.
void joinWordsOf(int headline, RegionMerger& merger, const ColumnGutters& gutters) {
    const int lineHeight = lineHeightOf(headline, merger);
    bool isBehindDash = false;
    // A merge ends the pass, and the next begins with a fresh list and the grown box, so one word
    // can bring another into reach. It is over when a pass joins nothing.
    const auto joins = [&](int zone) {
        const Box &line = outlineOf(headline).box, &next = outlineOf(zone).box;
        const int gap = -sharedColumns(line, next);
        if (zone == headline || gap <= 0 || 3 * gap >= 2 * lineHeight) return false;
        const bool isDash = isDashOf(line, lineHeight, next);
        const bool isWord =
            isHeadline(zone) && 4 * sharedRows(line, next) > 3 * std::max(Box_Height(line), Box_Height(next));
        if (!isDash && (!isWord || (!isBehindDash && gutters.part(headline, zone)))) return false;
        // Holds for the next merge only: a dash sets it, a word clears it.
        isBehindDash = isDash;
        merger.merge(headline, zone);
        return true;
    };
    while (std::ranges::any_of(Obj_Handles(Select::Zone), joins)) continue;
}

} // namespace

void joinHeadlines(RegionMerger& merger, const ColumnGutters& gutters) {
    for (const int zone : Obj_Handles(Select::Zone))
        if (isHeadline(zone)) {
            joinWordsOf(zone, merger, gutters);
            joinDotsOf(zone, merger);
        }
    // A last line of one word is too narrow to be found as a headline: these are at least half an inch wide.
    const auto areHeadline = [&](int line, int next) {
        const auto isOneWord = [&](int zone) {
            return 2 * Box_Width(outlineOf(zone).box) < Eng_Page().xDpi && merger.printOf(zone).lines.size() == 1;
        };
        // One of the two must be a headline already; two single words don't make one.
        return isHeadline(line) ? isHeadline(next) || isOneWord(next) : isHeadline(next) && isOneWord(line);
    };
    std::vector<int> zones = Obj_Handles(Select::Zone);
    std::ranges::stable_sort(zones, {}, [](int zone) { return outlineOf(zone).box.top; });
    for (size_t i = 0; i < zones.size(); i++) {
        if (!Obj_At(zones[i])) continue;
        // Only the line joined last is compared, as the grown outline would be several lines high.
        Box line = outlineOf(zones[i]).box;
        for (size_t k = i + 1; k < zones.size(); k++) {
            // A zone that doesn't fit is passed over, since zones beside the headline may come
            // between its lines in this order.
            if (!Obj_At(zones[k]) || !isNextLine(line, outlineOf(zones[k]).box) || !areHeadline(zones[i], zones[k]))
                continue;
            line = outlineOf(zones[k]).box;
            merger.merge(zones[i], zones[k]);
        }
    }
}

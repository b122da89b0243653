/*
 * Removes from each line the fragments that are smaller and thinner than its strokes allow, then
 * moves short fragments that lie close to the line's ink from shortList to attached. Size alone
 * does not condemn a speck: its neighbours are searched first, to see whether it is a dot of a
 * diaeresis, the dot of an i or a stop. The line's statistics must have been measured before, and
 * its main list must be sorted by left edge, since both steps look only at a window of neighbours.
 */
#include "fragments/FragmentMarks.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/ZoneDecomposition.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>

namespace {

// A fragment must keep all three limits to count as a speck. Without counted runs its mean run is
// 0, and its size alone decides.
struct SpeckLimits {
    int height, width, meanRun;

    bool include(const FragmentRecord& fragment) const {
        const int own = fragment.runCount ? fragment.ink / fragment.runCount : 0;
        return Box_Height(fragment.box) <= height && Box_Width(fragment.box) <= width && own <= meanRun;
    }
};

bool areOfOneSize(const Box& a, const Box& b) {
    return std::abs(Box_Height(a) - Box_Height(b)) <= 1 && std::abs(Box_Width(a) - Box_Width(b)) <= 1;
}

// The first fragment that passes the test, among those that start at most `reach` columns to the left or right.
template<class Test>
const FragmentRecord* findNear(const OCR::FragmentList& line, OCR::FragmentList::iterator place, int reach,
                               Test isWanted) {
    // Reach is measured between left edges and relies on the order of the list. The right side is
    // searched first, beginning with the fragment itself, so the test has to reject that one.
    const int left = (*place)->box.left;
    for (OCR::FragmentList::const_iterator i = place; i != line.end() && (*i)->box.left <= left + reach; ++i)
        if (isWanted((*i)->box)) return i->get();
    for (OCR::FragmentList::const_iterator i = place; i != line.begin() && (*--i)->box.left >= left - reach;)
        if (isWanted((*i)->box)) return i->get();
    return nullptr;
}

// Two dots side by side, close above one letter: in small print those of a capital are no larger than specks.
bool isDiaeresis(const FragmentGroupRecord& line, OCR::FragmentList::iterator dot) {
    const Box& own = (*dot)->box;
    const int reach = line.stats.bodyHeight / 2, widestLetter = 2 * line.stats.bodyHeight;
    // The reach includes the dot's own width because the twin's left edge lies that much further
    // off than the gap. With a bodyHeight of 30 the gap may be 2 to 15 columns.
    const FragmentRecord* twin = findNear(line.main, dot, reach + Box_Width(own), [&](const Box& box) {
        const int apart = std::max(box.left - own.right, own.left - box.right);
        return std::abs(box.top - own.top) <= 1 && apart > 1 && apart <= reach && areOfOneSize(box, own);
    });
    if (!twin) return false;
    const int left = std::min(own.left, twin->box.left), right = std::max(own.right, twin->box.right);
    // The letter must span both dots and start at most half a bodyHeight below them.
    return findNear(line.main, dot, widestLetter, [&](const Box& box) {
        return box.left <= left && right <= box.right && box.top > own.bottom && box.top - own.bottom <= reach;
    });
}

// At the foot of a letter, and not between two, as crumbs of torn letters are. Worn stops stand a little off.
bool isStop(const FragmentGroupRecord& line, OCR::FragmentList::iterator dot) {
    const Box& own = (*dot)->box;
    const int body = line.stats.bodyHeight, off = std::abs(own.bottom - line.stats.baseRow);
    // With a bodyHeight of 24 the foot may be 4 rows off the baseline, and a letter must end at
    // most 9 columns before. Within 2 rows and 8 columns it is a stop at once; otherwise no tall
    // fragment may follow within 6 columns.
    if (off > std::max(body / 6, 1)) return false;
    const FragmentRecord* before = findNear(line.main, dot, 2 * body, [&](const Box& box) {
        return box.right < own.left && 5 * (own.left - box.right) <= 2 * body && Box_Height(box) > body / 2;
    });
    if (!before) return false;
    if (off <= std::max(body / 12, 1) && own.left - before->box.right <= body / 3) return true;
    return !findNear(line.main, dot, body, [&](const Box& box) {
        return box.left > own.right && 4 * (box.left - own.right) <= body && Box_Height(box) > body / 2;
    });
}

// The dot of an i close above its stem, or a stop on the baseline: in small print they are no larger either.
bool isDotOfText(const FragmentGroupRecord& line, OCR::FragmentList::iterator dot) {
    if (isStop(line, dot)) return true;
    const Box& own = (*dot)->box;
    const int body = line.stats.bodyHeight;
    // The stem must share columns with the dot and be narrow: for a bodyHeight of 24, at most 6
    // wide, over 12 tall and at most 8 rows below the dot.
    return findNear(line.main, dot, body / 4, [&](const Box& box) {
        return box.left <= own.right && own.left <= box.right && Box_Height(box) > body / 2 &&
               4 * Box_Width(box) <= body && box.top > own.bottom && box.top - own.bottom <= body / 3;
    });
}

void dropSpecks(FragmentGroupRecord& line, int xDpi, int yDpi) {
    const GroupStats& stats = line.stats;
    const int stroke = stats.fullStroke;
    // Beside strokes one pixel wide nothing can be told apart as thinner.
    if (stroke <= 1) return;
    // The stroke is measured in columns; this turns it into rows where the resolutions differ, so
    // 6 columns at 200 by 100 dpi make 3 rows.
    const int strokeHeight = stroke * yDpi / xDpi;
    const SpeckLimits inside{std::min(yDpi / 140, strokeHeight - 1), std::min(xDpi / 140, stroke - 1),
                             std::min(stats.thinStroke, stroke - 2)};
    // Away from the text the limits are looser. At 300 dpi and a stroke of 4 a speck may be 3 by 3
    // pixels here, but only 2 by 2 inside.
    const SpeckLimits outside{std::min(yDpi / 100, strokeHeight), std::min(xDpi / 100, stroke), stroke - 2};
    // For a baseRow of 500 and a bodyHeight of 30, only what ends above row 461 or starts below
    // row 509 is outside.
    const int upper = stats.baseRow - int(stats.bodyHeight * 1.3333);
    const int lower = stats.baseRow + int(stats.bodyHeight * 0.3333);
    std::vector<OCR::FragmentList::iterator> specks;
    for (auto place = line.main.begin(); place != line.main.end(); ++place) {
        const FragmentRecord& fragment = **place;
        const bool isOutside = fragment.box.bottom < upper || fragment.box.top > lower;
        if (inside.include(fragment) || (isOutside && outside.include(fragment)))
            if (!isDiaeresis(line, place) && !isDotOfText(line, place)) specks.push_back(place);
    }
    // Erased only after all are judged, so that no verdict depends on which neighbours have
    // already gone.
    for (const auto place : specks) line.main.erase(place);
}

void attachTouchingFragments(FragmentGroupRecord& line) {
    Frag_SortListByLeft(line.shortList);
    auto firstNear = line.main.begin();
    for (auto place = line.shortList.begin(); place != line.shortList.end();) {
        const FragmentRecord& fragment = **place;
        const Box& box = fragment.box;
        // Distance is taken from the centre of the fragment, so half its longer side is added to
        // two stroke widths. A dot of 10 by 6 with a strokeWidth of 3 reaches 5 + 6 = 11.
        const int reach = std::max(Box_Height(box), Box_Width(box)) / 2 + 2 * line.stats.strokeWidth;
        const int64_t limit = int64_t(reach) * reach;
        const int x = centreColumn(box), y = (box.top + box.bottom) / 2;
        bool isAttached = false;
        // Strays are never attached. For the others firstNear only moves forward, which is why
        // shortList was sorted before the loop.
        if (fragment.mark != FragmentMark::Stray) {
            while (firstNear != line.main.end() && box.left > (*firstNear)->box.right + reach) ++firstNear;
            for (auto near = firstNear; near != line.main.end() && (*near)->box.left < box.right + reach; ++near) {
                isAttached = Frag_SquaredDistance(**near, x, y, limit, limit) <= limit;
                if (isAttached) break;
            }
        }
        place = isAttached ? moveFragment(line.shortList, place, line.attached) : std::next(place);
    }
    Frag_SortListByLeft(line.attached);
}

}

void Dk_CleanGroups(FragmentGroupList& lines, int xDpi, int yDpi) {
    for (FragmentGroupRecord& line : lines.records) {
        // Specks go first, or dots could be attached to dirt that is then removed.
        dropSpecks(line, xDpi, yDpi);
        attachTouchingFragments(line);
    }
}

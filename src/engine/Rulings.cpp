/*
 * Holds the page's rulings in two lists, with the row where the text band begins, and answers
 * questions about where boxes lie in relation to them. Rulings are added one by one and turned
 * with the page. Eng_MarkLinesOnRulings links them to the strokes in the rule lists, so it has to
 * run while those strokes are still filed.
 */
#include "engine/Rulings.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/RuleLists.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

struct PageRulings {
    std::vector<RulingRecord> horizontal, vertical;
    int bandTop = -1;
};

PageRulings rulings;

void flip(std::vector<RulingRecord>& list) {
    const int right = Eng_Page().width - 1, bottom = Eng_Page().height - 1;
    for (RulingRecord& ruling : list) {
        const Box box = ruling.box;
        // The sides change places so that left stays below right: on a page 1000 wide, 100 to 300
        // becomes 699 to 899.
        ruling.box = {.left = right - box.right,
                      .top = bottom - box.bottom,
                      .right = right - box.left,
                      .bottom = bottom - box.top};
    }
}

bool liesOn(const RuleSegment& segment, const RulingRecord& ruling, int tolerance) {
    const int overlap = std::min(segment.x2, ruling.box.right) - std::max(segment.x1, ruling.box.left);
    // At 300 dpi the tolerance is 18, so with thicknesses 3 and 2 the rows must differ by less
    // than 23. Merely touching end to end is not enough; some length must be shared.
    return std::abs(ruling.box.bottom - segment.y1) < tolerance + ruling.thickness + segment.thickness && overlap > 0;
}

} // namespace

// The span looks into the vector itself: changes reach the stored rulings, and adding a ruling can
// leave the span dangling.
std::span<RulingRecord> Eng_GetHorizontalRulings() { return rulings.horizontal; }
std::span<RulingRecord> Eng_GetVerticalRulings() { return rulings.vertical; }

bool Eng_IsRulingBetween(const Box& left, const Box& right) {
    return std::ranges::any_of(rulings.vertical, [&](const RulingRecord& ruling) {
        // Centres are compared and not edges, so a box may reach a little across the ruling.
        return centreColumn(left) < ruling.box.left && ruling.box.left < centreColumn(right) &&
               sharedRows(left, ruling.box) > 0 && sharedRows(right, ruling.box) > 0;
    });
}

bool Eng_IsInText(const RulingRecord& ruling, bool isHorizontal) {
    auto middle = ruling.box;
    // Only the length shrinks to its middle, so a ruling may stick out of the zone at its ends,
    // but its whole extent across must lie inside.
    if (isHorizontal)
        middle.left = middle.right = (middle.left + middle.right) / 2;
    else
        middle.top = middle.bottom = (middle.top + middle.bottom) / 2;
    return std::ranges::any_of(Obj_Handles(Select::Zone), [&](int handle) {
        const auto& zone = Obj_At(handle)->outline.box;
        return Obj_IsTextType(handle) && zone.left <= middle.left && middle.right <= zone.right &&
               zone.top <= middle.top && middle.bottom <= zone.bottom;
    });
}

void Eng_AddHorizontalRuling(int x1, int x2, int y, int thickness) {
    rulings.horizontal.push_back({.box = {.left = x1, .top = y, .right = x2, .bottom = y}, .thickness = thickness});
}

void Eng_AddVerticalRuling(int y1, int y2, int x, int thickness) {
    rulings.vertical.push_back({.box = {.left = x, .top = y1, .right = x, .bottom = y2}, .thickness = thickness});
}

// The band row is kept; Eng_ResetBand clears it.
void Eng_FreeRulings() {
    rulings.horizontal.clear();
    rulings.vertical.clear();
}

void Eng_FlipRulings() {
    flip(rulings.horizontal);
    flip(rulings.vertical);
}

void Eng_MarkLinesOnRulings() {
    const int tolerance = Eng_Page().yDpi / 16;
    for (const RuleSegment* segment = Ln_HorizontalStrokes(); segment; segment = segment->next) {
        if (!(segment->flags & RuleFlag::Underline)) continue;
        const auto match =
            std::find_if(rulings.horizontal.begin(), rulings.horizontal.end(),
                         [&](const RulingRecord& ruling) { return liesOn(*segment, ruling, tolerance); });
        // Only the first ruling that fits is marked for a stroke.
        if (match != rulings.horizontal.end()) match->underText = true;
    }
}

void Eng_SetBandTop(int row) { rulings.bandTop = row; }
int Eng_GetBandTop() { return rulings.bandTop; }
void Eng_ResetBand() { rulings.bandTop = -1; }
// The comparison is strict: rows 10 to 21 have middle 15, which is outside for a band top of 16
// but not of 15.
bool Eng_IsOutsideBand(const Box& box) { return (box.top + box.bottom) >> 1 < rulings.bandTop; }

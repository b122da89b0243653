#include "text/StrokeRemoval.h"

#include "engine/Memory.h"
#include "engine/PageGeometry.h"
#include "engine/RuleLists.h"
#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "text/SegmentChunk.h"
#include "text/SpanWalk.h"
#include "text/StraightStrokes.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <utility>

namespace {

constexpr int deepestProfile = 100; // of a piece with holes, only so much beside the stroke is looked at

StrokeProfile profileWithin(ScanFragment* fragment, const Box& box, bool upright) {
    SChunk* chunk = Sc_NewFromFragment(fragment);
    chunk->box = box;
    StrokeProfile profile = upright ? Blob_RowExtremes(*chunk) : Blob_ColumnExtremes(*chunk);
    Sc_Destroy(chunk);
    return profile;
}

Box farPart(Box box, bool upright) {
    if (upright)
        box.left = std::max(box.left, box.right - deepestProfile + 1);
    else
        box.top = std::max(box.top, box.bottom - deepestProfile + 1);
    return box;
}

Box nearPart(Box box, bool upright) {
    if (upright)
        box.right = std::min(box.right, box.left + deepestProfile - 1);
    else
        box.bottom = std::min(box.bottom, box.top + deepestProfile - 1);
    return box;
}

struct Stroke {
    StrokeProfile profile;
    int thickness;
    bool upright;

    bool isPure(const InkExtent& extent) const {
        return extent.hasInk() && std::abs(extent.max - extent.min - thickness) <= 2;
    }
};

// A row of touching letters is as straight as a stroke, but not solid, nothing hangs on it, and no stroke is so short.
bool isStroke(int thickness, const ScanFragment& fragment, bool upright) {
    const int width = Box_Width(fragment.box), height = Box_Height(fragment.box);
    const bool isSolid = 4 * int64_t(fragment.ink) >= 3 * int64_t(width) * height;
    return isSolid || 2 * thickness < (upright ? width : height) || 16 * thickness < (upright ? height : width);
}

std::optional<Stroke> findStroke(ScanFragment* fragment, bool upright) {
    const Box& box = fragment->box;
    const int tolerance = (upright ? Eng_Page().xDpi : Eng_Page().yDpi) / 40;
    const bool isDeep = (upright ? Box_Width(box) : Box_Height(box)) > deepestProfile;
    const bool hasHoles = fragment->loops != 0;
    const auto strokeOf = [&](StrokeProfile& profile, StrokeSide side) -> std::optional<Stroke> {
        const auto thickness = Ln_StraightnessWalk(profile, side, tolerance);
        if (!thickness || !isStroke(*thickness, *fragment, upright)) return {};
        return Stroke{std::move(profile), *thickness, upright};
    };
    StrokeProfile profile = profileWithin(fragment, isDeep && hasHoles ? farPart(box, upright) : box, upright);
    if (auto stroke = strokeOf(profile, StrokeSide::Far)) return stroke;
    if (isDeep && (hasHoles || Box_Height(box) > pageLimits().largestCharacterHeight)) {
        profile = profileWithin(fragment, nearPart(box, upright), upright);
    }
    return strokeOf(profile, StrokeSide::Near);
}

bool isAtPageEdge(const Box& box, bool upright) {
    const int margin = Eng_Page().xDpi / 4;
    if (!upright) return box.bottom >= Eng_Page().height - margin;
    return box.left < margin || box.right >= Eng_Page().width - margin;
}

int middle(const InkExtent& extent) { return (extent.min + extent.max) / 2; }

void fileStroke(const Stroke& stroke, const ScanFragment& fragment) {
    const StrokeProfile& profile = stroke.profile;
    const auto isPure = [&](const InkExtent& extent) { return stroke.isPure(extent); };
    const auto first = std::find_if(profile.begin(), profile.end(), isPure);
    const auto last = std::find_if(profile.rbegin(), profile.rend(), isPure);
    const int atFirst = middle(first == profile.end() ? profile.front() : *first);
    const int atLast = middle(last == profile.rend() ? profile.back() : *last);

    RuleSegment* rule = Mem_New<RuleSegment>();
    const Box& box = fragment.box;
    if (stroke.upright)
        std::tie(rule->x1, rule->y1, rule->x2, rule->y2) = std::tuple(atFirst, box.top, atLast, box.bottom);
    else
        std::tie(rule->x1, rule->y1, rule->x2, rule->y2) = std::tuple(box.left, atFirst, box.right, atLast);
    rule->thickness = stroke.thickness;
    rule->vertical = stroke.upright;
    rule->flags = fragment.flags;
    rule->region = fragment.region;
    Ln_AddRule(rule);
}

// Where a letter touches the stroke, the stroke is taken to run as it does beside it.
StrokeProfile bandOf(const Stroke& stroke) {
    StrokeProfile band = stroke.profile;
    const int count = int(band.size());
    int previous = -1;
    for (int place = 0; place < count; ++place) {
        if (!stroke.isPure(stroke.profile[place])) continue;
        for (int filled = previous + 1; filled < place; ++filled) {
            const bool takesPrevious = previous >= 0 && filled - previous <= place - filled;
            band[filled] = stroke.profile[takesPrevious ? previous : place];
        }
        previous = place;
    }
    for (int filled = previous + 1; previous >= 0 && filled < count; ++filled) band[filled] = stroke.profile[previous];
    return band;
}

struct Run {
    int row, first, last;
};

// The ink outside the stroke, with a pixel of slack, by row and column.
std::vector<Run> inkBeside(const Stroke& stroke, const ScanFragment& fragment) {
    const StrokeProfile band = bandOf(stroke);
    const Box& box = fragment.box;
    const auto isInStroke = [&](int row, int column) {
        const InkExtent& extent = band[stroke.upright ? row - box.top : column - box.left];
        const int across = stroke.upright ? column : row;
        return across >= extent.min - 1 && across <= extent.max + 1;
    };
    std::vector<Run> rest;
    forEachSpan(fragment, [&](const SpanCell& span) {
        bool isOpen = false;
        for (int column = span.first; column <= span.last; ++column) {
            const bool stays = !isInStroke(span.row, column);
            if (stays && !isOpen)
                rest.push_back({span.row, column, column});
            else if (stays)
                rest.back().last = column;
            isOpen = stays;
        }
    });
    return rest;
}

struct RestSupply final : SpanSupply {
    const std::vector<Run>& runs;
    const int region;
    size_t position = 0;

    RestSupply(const std::vector<Run>& runs, int region) : runs(runs), region(region) {}
    int next(SpanCell*& cell, int& owner) override {
        if (position == runs.size()) return ScanEnd::UsedUp;
        cell = spanPool().take();
        if (!cell) return ScanEnd::Stopped;
        const Run& run = runs[position++];
        cell->row = run.row;
        cell->first = run.first;
        cell->last = run.last;
        owner = region;
        return 0;
    }
};

void scanRest(const std::vector<Run>& runs, int region, uint32_t flags, bool upright, ScanFragment*& pieces) {
    const int leastExtent = Eng_Page().yDpi / 90;
    RestSupply supply(runs, region);
    FragmentScanState scan{};
    Frag_InitScanState(scan, Connectivity::Eight);
    for (ScanFragment* piece = nullptr; Frag_ScanNext(piece, scan, supply) == 0 && piece;) {
        if ((upright ? Box_Width(piece->box) : Box_Height(piece->box)) < leastExtent) {
            Frag_DestroyFragment(piece);
            continue;
        }
        piece->flags |= flags;
        piece->next = pieces;
        pieces = piece;
    }
}

} // namespace

bool Ln_ScanRegionForRules(ScanFragment* fragment, StrokeCourse course, ScanFragment*& pieces) {
    const bool upright = course == StrokeCourse::Upright;
    if (fragment->loops > Box_Width(fragment->box) / std::max(pageLimits().smallestRuleWidth, 1)) return false;
    const std::optional<Stroke> stroke = findStroke(fragment, upright);
    if (!stroke) return false;
    // Strokes at the page's edge are shadows of the scan.
    if (!isAtPageEdge(fragment->box, upright)) fileStroke(*stroke, *fragment);
    const std::vector<Run> rest = inkBeside(*stroke, *fragment);
    const int region = fragment->region;
    const uint32_t flags = (fragment->flags & FragFlag::Cut) | FragFlag::FreedFromStroke;
    Frag_DestroyFragment(fragment);
    scanRest(rest, region, flags, upright, pieces);
    return true;
}

void Ln_FragmentToRule(ScanFragment* fragment, StrokeCourse course) {
    const Box& box = fragment->box;
    const SpanCell &first = *fragment->firstCell, &last = *fragment->lastCell;
    RuleSegment* rule = Mem_New<RuleSegment>();
    if (course == StrokeCourse::Upright) {
        *rule = {.x1 = (first.first + first.last) / 2,
                 .y1 = first.row,
                 .x2 = (last.first + last.last) / 2,
                 .y2 = last.row,
                 .vertical = true};
        rule->thickness = std::abs(rule->x1 - rule->x2);
    } else {
        const bool falls = first.first < (box.left + box.right) / 2;
        const int top = box.top + 2, bottom = box.bottom - 2;
        *rule = {.x1 = box.left, .y1 = falls ? top : bottom, .x2 = box.right, .y2 = falls ? bottom : top};
        rule->thickness = std::abs(rule->y1 - rule->y2);
    }
    rule->region = fragment->region;
    rule->flags = fragment->flags;
    Frag_DestroyFragment(fragment);
    Ln_AddRule(rule);
}

#include "fragments/RegionGroups.h"

#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/Rulings.h"
#include "fragments/CellParity.h"
#include "fragments/ComponentExtraction.h"
#include "fragments/ZoneDecomposition.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int smallestKeptInk = 11;
constexpr int mostDots = 200000;    // of one or two pixels. A dithered picture has millions
constexpr int mostRunsPerRow = 300; // of connected ink. A row of 100 joined letters has fewer

struct GroupState {
    GroupLimits limits{};
    bool isReady = false;
};
GroupState state;

// Level ones run along the edges of a cell, and leave flat pieces there.
bool isOfCellEdge(const Box& piece, const RegionObject& zone) {
    const int slim = Eng_Page().yDpi / 75;
    const Box& cell = zone.outline.box;
    return zone.layout && zone.layout->values.flags & LayoutFlag::Cell && Box_Height(piece) <= slim &&
           Box_Width(piece) > 2 * Box_Height(piece) &&
           (piece.top <= cell.top + slim || piece.bottom >= cell.bottom - slim);
}

bool isBetweenUprights(const Box& piece) {
    const int near = Eng_Page().xDpi / 12;
    const auto isUprightAt = [&](int column) {
        return std::ranges::any_of(Eng_GetVerticalRulings(), [&](const RulingRecord& ruling) {
            return std::abs(ruling.box.left - column) <= near && sharedRows(ruling.box, piece) > -near;
        });
    };
    return isUprightAt(piece.left) && isUprightAt(piece.right);
}

// A level one that goes on beyond the region, or behind the sides of a cell, or whose rough edge reaches into the
// region; a line to write on lies in it as a whole.
bool isOfRulingBeyond(const Box& piece, const Box& region) {
    const int slim = Eng_Page().yDpi / 75, beyond = Eng_Page().xDpi / 12;
    if (Box_Height(piece) > slim) return false;
    const Box& room = isBetweenUprights(piece) ? piece : region;
    return std::ranges::any_of(Eng_GetHorizontalRulings(), [&](const RulingRecord& ruling) {
        const Box& box = ruling.box;
        const int row = centreRow(box), apart = std::abs(centreRow(piece) - row);
        if (sharedColumns(piece, box) < -beyond) return false;
        const bool isEdge =
            (row < region.top && piece.top <= region.top) || (row > region.bottom && piece.bottom >= region.bottom);
        return isEdge ? apart <= slim + (ruling.thickness + 1) / 2
                      : apart <= slim && (box.right > room.right + beyond || box.left < room.left - beyond);
    });
}

// Of a chart: one thin stroke that slants through its box, longer and flatter than any of a letter.
bool isSlantingLine(const FragmentRecord& piece) {
    const int width = Box_Width(piece.box), height = Box_Height(piece.box);
    return 3 * width > Eng_Page().xDpi && 4 * width > 5 * height && width < 8 * height &&
           8 * int64_t(piece.ink) < int64_t(width) * height && 10 * piece.runCount <= 11 * height;
}

// Passes over what can't be text, or would take much memory or time.
class TextInk {
public:
    TextInk(const RegionObject& region, bool dropsSpecks) : zone(region), leastInk(dropsSpecks ? smallestKeptInk : 0) {}
    unsigned operator()(const FragmentRecord& fragment) {
        if (fragment.ink < leastInk || fragment.runCount > mostRunsPerRow * Box_Height(fragment.box)) return 0;
        if (isOfUprightRuling(fragment.box) || isOfCellEdge(fragment.box, zone) ||
            isOfRulingBeyond(fragment.box, zone.outline.box) || isSlantingLine(fragment))
            return 0;
        return fragment.ink > 2 || ++dots <= mostDots ? Extract::Keep : 0;
    }

private:
    const RegionObject& zone;
    int leastInk, dots = 0;
};

std::shared_ptr<FragmentGroupList> makeGroups(const RegionObject& region) {
    auto groups = std::make_shared<FragmentGroupList>();
    const bool dropsSpecks = (region.flags & ObjectFlag::DropSpecks) || region.type == ObjectType::ClassMaskZone;
    const FragmentSource& source = Obj_GetComponents(region.handle);
    OCR::FragmentVector all, text;
    Frag_ExtractComponents(source, all, ScanMode::WithRuns, TextInk(region, dropsSpecks));
    const bool isSplit = !all.empty() && !source.inverted && SplitZoneFragments(region.handle, all, text);
    OCR::FragmentVector& chosen = isSplit ? text : all;
    if (!chosen.empty()) Grp_DecomposeZone(region.handle, chosen, *groups);
    return groups;
}

}

bool isOfUprightRuling(const Box& piece) {
    const int slim = Eng_Page().xDpi / 75, crossing = Eng_Page().yDpi / 12, middle = (piece.left + piece.right) / 2;
    if (Box_Width(piece) > slim) return false;
    bool comesFromAbove = false, goesOnBelow = false;
    for (const RulingRecord& ruling : Eng_GetVerticalRulings()) {
        if (std::abs(middle - ruling.box.left) > slim + (ruling.thickness + 1) / 2) continue;
        const int top = ruling.box.top, bottom = ruling.box.bottom;
        comesFromAbove |= top <= piece.top && piece.bottom <= bottom + crossing;
        goesOnBelow |= top - crossing <= piece.top && piece.bottom <= bottom;
    }
    return comesFromAbove && goesOnBelow;
}

const GroupLimits& groupLimits() { return state.limits; }

void Grp_PageSetup() {
    Grp_ClearAllRegionGroups();
    const int x = Eng_Page().xDpi, y = Eng_Page().yDpi;
    const auto thousandths = [](int count, int dpi) { return std::max(count * dpi / 1000, 1); };
    state.limits = {
        x, y, thousandths(2000, y), thousandths(40, x), thousandths(40, y), thousandths(6, x), thousandths(6, y)};
    state.isReady = true;
}

void Grp_ClearReady() { state.isReady = false; }

void Grp_ClearAllRegionGroups() {
    // Without a list of them, which would need memory: this is how memory is given back.
    for (int handle = 1; handle <= Obj_LastHandle(); ++handle) Grp_ClearRegionGroups(handle);
}

void Grp_ClearRegionGroups(int handle) {
    RegionObject* region = Obj_At(handle);
    if (!region) return;
    region->groups = nullptr;
    region->components = nullptr;
}

std::shared_ptr<FragmentGroupList> Grp_GetRegionFragmentGroups(int handle) {
    if (!state.isReady) Grp_ClearAllRegionGroups();
    state.isReady = true;
    RegionObject* region = Obj_At(handle);
    if (!region) return std::make_shared<FragmentGroupList>();
    if (!region->groups) region->groups = makeGroups(*region);
    return region->groups;
}

void Grp_MarkSeparatedFragments(int handle) {
    for (FragmentGroupRecord& line : Grp_GetRegionFragmentGroups(handle)->records) {
        const int middle = (line.stats.boxTopRow + line.stats.baseRow) / 2;
        std::vector<int> separators;
        for (const RegionObject* object = Obj_At(Obj_At(handle)->chainNext); object && object->handle > 0;
             object = Obj_At(object->chainNext)) {
            const Box& box = object->outline.box;
            if (box.top < middle && middle < box.bottom) separators.push_back(box.right);
        }
        std::sort(separators.begin(), separators.end());
        markBetweenColumns(line, separators);
    }
}

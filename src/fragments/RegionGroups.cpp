#include "fragments/RegionGroups.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "fragments/CellParity.h"
#include "fragments/ComponentExtraction.h"
#include "fragments/ZoneDecomposition.h"
#include "fragments/pictures/PictureTextSplit.h"

#include <algorithm>

namespace {

constexpr int smallestKeptInk = 11;

struct GroupState {
    GroupLimits limits{};
    bool isReady = false;
};
GroupState state;

unsigned Grp_DropSmallComponent(const FragmentRecord& fragment) {
    return fragment.ink < smallestKeptInk ? 0 : Extract::Keep;
}

std::shared_ptr<FragmentGroupList> makeGroups(const RegionObject& region) {
    auto groups = std::make_shared<FragmentGroupList>();
    const bool dropsSpecks = (region.flags & ObjectFlag::DropSpecks) || region.type == ObjectType::ClassMaskZone;
    const FragmentSource& source = Obj_GetComponents(region.handle);
    OCR::FragmentVector all, text;
    Frag_ExtractComponents(source, all, ScanMode::WithRuns, dropsSpecks ? Grp_DropSmallComponent : FragmentFilter{});
    const bool isSplit = !all.empty() && !source.inverted && SplitZoneFragments(region.handle, all, text);
    OCR::FragmentVector& chosen = isSplit ? text : all;
    if (!chosen.empty()) Grp_DecomposeZone(region.handle, chosen, *groups);
    return groups;
}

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
    for (int handle : Obj_Handles(Select::Any)) Grp_ClearRegionGroups(handle);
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

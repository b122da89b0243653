#pragma once

// Turning what a pass found into the objects of the page.

#include "engine/RegionObject.h"
#include "imaging/PageImageDescriptor.h"
#include "imaging/bitmap/Bitmap.h"
#include "pipeline/PassImages.h"

#include <cstdint>
#include <functional>

// Replaces the zones by the regions found, and analyses the layout unless the flags say otherwise. 0, or a failure
// after which the zones are those of before.
int makeRegions(PassImages&, uint32_t passFlags);

// Sees the masks of every pass that finds regions, before these are made. For programs that show how a page is read.
std::function<void(const PassImages&)>& Pg_PassWatch();

// Measures the regions that are there, and analyses their layout.
void measureRegions(const Bitmap& large);

// Cells of the label map that belong to no object but may
inline constexpr int openLabel = 2501;

void Pg_WriteMaskLabel(const Bitmap& mask, PageImageDescriptor&, int label);

struct RegionKind {
    int objectClass, type = ObjectType::Plain, mark = ObjectMark::Plain;
};

int newRegion(const RegionKind&, const Outline&); // its handle; below 1: there is none left

enum class Places { All, Open }; // open: wherever the map holds a label

// Every region that hangs together by its sides becomes an object with an outline of corners, and its cells get the
// object's label. tooManyRegions (RegionSearch.h) when the handles do not reach, else 0.
int Pg_RegisterTracedRegions(const Bitmap& mask, PageImageDescriptor&, Places, const RegionKind&);

// Types that objects have only while regions are looked for.
enum class TypeStep {
    BeforeRegions, // rulings are no zones
    AfterRegions   // every zone is an ordinary one
};

void Pg_NormaliseObjectTypes(TypeStep);

#pragma once

// Whether small components, such as the letters of an area, stand in lines.

#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/Box.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

using ComponentList = std::vector<const CcrComponent*>;
ComponentList Ccr_ListComponents(const CcrObject&); // valid as long as the object

// What of the ink hangs together with these pieces, as far as their boxes reach. The ink is a part of the page at the
// middle scale, from this place on.
Bitmap reachedBy(const ComponentList&, const Bitmap& ink, Point place = {0, 0});

struct Resolution {
    int x, y;
};

// Components by their places in the list
struct NeighbourTable {
    std::vector<std::vector<int>> contained; // for each one those that lie within its box
    std::vector<std::vector<int>> chains;    // each the nearest to the next, from left to right; one alone is a chain
};

// Neighbours overlap in height and are at most an inch apart, differences in height counted in. Compares all with all.
NeighbourTable Ccr_FindNeighbours(const ComponentList&, const Resolution&);

struct ComponentLine {
    std::span<const int> members;
    int medianHeight;
    const ComponentList& components;
    const NeighbourTable& table;
};

struct LineMembers {
    std::vector<int> inLine, others;
};

// Decides which members of a line count. Those that it leaves out are in neither list.
using LineJudge = std::function<LineMembers(const ComponentLine&)>;

struct ComponentsInLines {
    ComponentList inLines, others;
};
ComponentsInLines Ccr_AnalyseNeighbours(const ComponentList&, const Resolution&, const LineJudge&);

// A cheaper measure for very many components: how strongly rows of them alternate with gaps, in per cent of what each
// component could add, and how much more so than along diagonals. Nothing without components.
struct RowStructure {
    int64_t beyondDiagonals, strength;
};
std::optional<RowStructure> Ccr_BucketComponents(const ComponentList&, const Box& framePart, const Resolution&);

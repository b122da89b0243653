#pragma once

// Joining the regions that a pass found, before anything else knows of them. They have outlines of corners, and their
// cells in the label map follow at the end.

#include "engine/ObjectTable.h"
#include "imaging/PageImageDescriptor.h"
#include "pipeline/text/PrintLines.h"

#include <cstdint>
#include <optional>
#include <vector>

class RegionMerger {
public:
    explicit RegionMerger(const Bitmap& largePrint); // must outlive it

    void startStep(const char* name) { step = name; } // what follows is its work

    // The other region goes, and its area belongs to the first from then on.
    void merge(int region, int other);
    void merge(int region, int other, const Outline& merged);
    void drop(int region); // its area belongs to nobody
    int ownerOf(int label) const {
        while (owners[label] != label) label = owners[label];
        return label;
    }
    void relabel(PageImageDescriptor&) const;

    // What the zone holds, worked out anew when it has taken another region
    const ZonePrint& printOf(int zone);

private:
    void give(int region, int taker); // 0: to nobody

    const Bitmap& large;
    const char* step = "";
    std::vector<int> owners;
    std::vector<std::optional<ZonePrint>> prints;
    bool hasChanges = false;
};

// The steps; MergingSteps.cpp has their order.
struct PassImages;
class ClosedFrames;
class ColumnGutters;
void Pg_MergeNonTextRegions(RegionMerger&);
void Pg_AbsorbIntoNonText(RegionMerger&, const PassImages&);
void joinGrids(RegionMerger&, const ClosedFrames&);                // each with all that stands in it
void Zone_BuildRuledFrames(RegionMerger&);                         // round the entries between level rulings
void Zone_JoinBetweenRulings(RegionMerger&, const ColumnGutters&); // the pieces of a line
void Pg_MergeContainedRegions(RegionMerger&, const ClosedFrames&);
void Pg_MergeVerticalNeighbours(RegionMerger&); // texts and pictures with the rulings they stand on
void joinItemNumbers(RegionMerger&, const ColumnGutters&);
void Pg_MergeSmallZones(RegionMerger&, const PassImages&, const ColumnGutters&, bool keepsNarrow);
void dropBorders(RegionMerger&, const Bitmap& large);    // ornaments and shadows round the text, and punched holes
void joinHeadlines(RegionMerger&, const ColumnGutters&); // the lines of each, and their words
void joinCutParagraphs(RegionMerger&, const ColumnGutters&);
void joinAlongLeaders(RegionMerger&, const PassImages&, const ColumnGutters&);
void joinLinesToWriteOn(RegionMerger&, const ColumnGutters&);
void joinRows(RegionMerger&, const PassImages&, const ClosedFrames&, const ColumnGutters&);
// Text with nothing beside it takes the whole width of its frame, so that frames below each other make up a column.
void widenToFrames(const ClosedFrames&);

// What they ask of regions
bool Zone_PolygonEdgeHasInk(const Outline&, const Bitmap& mask); // mask at the middle scale
inline const Outline& outlineOf(int region) { return Obj_At(region)->outline; }
inline std::vector<int> regionsAndRulings() {
    return Obj_Handles({Select::Zone, Select::Picture, Select::VerticalRuling, Select::HorizontalRuling});
}
int widthOf(int region);
int heightOf(int region);
int64_t boxAreaOf(int region);
int64_t sharedArea(int a, int b); // of their boxes
std::vector<int> largestFirst(std::vector<int> regions);
struct ZonesExtent {
    int width, height;
};
ZonesExtent zonesExtent(); // what all text found together takes up

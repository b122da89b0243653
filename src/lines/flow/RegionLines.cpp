#include "lines/flow/RegionLines.h"

#include "classify/referencelines/LineSlope.h"
#include "classify/referencelines/ReferenceLines.h"
#include "engine/ObjectTable.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxSize.h"
#include "text/WordChunk.h"

namespace {

// A tall initial reaches down beside the next lines: its line stands where the other words do.
int placeOf(const TextLine& line) {
    const WordChunk* first = line.firstWord;
    if (!first || !(first->wordFlags & Word::TallInitial) || line.partOf) return centreRow(line.box);
    return first->next ? centreRow(first->next->box) : line.box.top;
}

int slopeLevel(const TextLine& line) { return line.estimate ? line.estimate->level : 0; }

// The nearest line whose slope was measured, one step up and one step down in turn.
const TextLine* nearestMeasuredLine(const TextLine& line) {
    const TextLine *above = line.prev, *below = line.next;
    while (above || below) {
        if (above) {
            if (slopeLevel(*above) >= SlopeLevel::Known) return above;
            above = above->prev;
        }
        if (below) {
            if (slopeLevel(*below) >= SlopeLevel::Known) return below;
            below = below->next;
        }
    }
    return nullptr;
}

void insertSorted(TextLine*& first, TextLine& line) {
    const int position = placeOf(line);
    TextLine* before = nullptr;
    TextLine* after = first;
    while (after && placeOf(*after) <= position) {
        before = after;
        after = after->next;
    }
    line.prev = before;
    line.next = after;
    if (after) after->prev = &line;
    (before ? before->next : first) = &line;
}

} // namespace

std::vector<RegionObject*> zonesInOrder() {
    std::vector<RegionObject*> zones;
    for (int handle : Obj_Handles(Select::ZonesInOrder)) {
        if (RegionObject* zone = Obj_At(handle)) zones.push_back(zone);
    }
    return zones;
}

void fileLine(TextLine& line) {
    if (line.flags & LineFlag::Filed || !line.firstWord) return;
    RegionObject* region = Obj_At(line.firstWord->region);
    if (!region) return;
    insertSorted(region->firstLine, line);
    line.flags |= LineFlag::Filed;
    if (slopeLevel(line) >= SlopeLevel::Guessed) return;
    if (const TextLine* measured = nearestMeasuredLine(line)) Ln_SeedEstimate(line, *measured->estimate);
}

void unlinkFiledLine(TextLine& line, int region) {
    if (!(line.flags & LineFlag::Filed)) return;
    if (line.next) line.next->prev = line.prev;
    if (line.prev)
        line.prev->next = line.next;
    else if (RegionObject* owner = Obj_At(region); owner && owner->firstLine == &line)
        owner->firstLine = line.next;
    line.next = line.prev = nullptr;
    line.flags &= ~LineFlag::Filed;
}

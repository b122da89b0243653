// "Name ______ Date ______": the lines to write on belong to the text beside them.

#include "pipeline/PageLevels.h"
#include "pipeline/PassImages.h"
#include "pipeline/PrintLines.h"
#include "pipeline/RegionMerging.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct ZoneLine {
    int zone;
    PrintLine line;
};

std::vector<ZoneLine> linesOfZones(const PassImages& images, const RegionMerger& merger) {
    std::vector<ZoneLine> lines;
    for (const int zone : Obj_Handles(Select::Zone))
        for (const PrintLine& line : linesOf(zone, images.page.large, merger)) lines.push_back({zone, line});
    return lines;
}

// On the large image
Box placeOf(int ruling) {
    const Box& box = outlineOf(ruling).box;
    const int across = Pg_ScaleLevelX(2), down = Pg_ScaleLevelY(2);
    return {
        .left = box.left >> across, .top = box.top >> down, .right = box.right >> across, .bottom = box.bottom >> down};
}

// The ruling goes on at the foot of the line, on one side of it. It may have taken the foot of the last letter.
bool isBeside(const PrintLine& line, const Box& ruling) {
    const int height = heightOf(line), gap = std::max(ruling.left - line.right, line.left - ruling.right);
    return -3 * height / 2 <= gap && -4 * gap <= widthOf(ruling) && gap <= 2 * height &&
           std::abs(line.bottom - middleOf(ruling)) <= height / 2;
}

} // namespace

void joinLinesToWriteOn(RegionMerger& merger, const PassImages& images) {
    const std::vector<int> rulings = Obj_Handles(Select::HorizontalRuling);
    if (rulings.empty()) return;
    const std::vector<ZoneLine> lines = linesOfZones(images, merger);
    for (const int ruling : rulings) {
        const Box place = placeOf(ruling);
        int text = 0;
        for (const ZoneLine& beside : lines) {
            if (!isBeside(beside.line, place)) continue;
            const int zone = merger.ownerOf(beside.zone);
            if (text && zone != text)
                merger.merge(text, zone);
            else
                text = zone;
        }
        if (text) merger.merge(text, ruling);
    }
}

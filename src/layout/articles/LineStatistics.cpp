#include "layout/articles/LineStatistics.h"

#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <cmath>

namespace {

using Lines = std::vector<Box>;

Lines linesOf(PageAccessTable& page, int block) {
    Lines lines;
    int line = 0;
    for (const PageWord& word : page.Words(block)) {
        if (word.box.right <= word.box.left || word.box.bottom <= word.box.top) continue;
        if (word.line == line)
            Box_Union(lines.back(), word.box);
        else
            lines.push_back(word.box);
        line = word.line;
    }
    return lines;
}

std::optional<int> pitchOf(const Lines& lines) {
    constexpr int uneven = 1;
    constexpr float mostDeviation = 0.1F;
    std::vector<int> steps;
    for (size_t i = 1; i < lines.size(); ++i)
        if (lines[i].top > lines[i - 1].top) steps.push_back(lines[i].top - lines[i - 1].top);
    if (steps.empty()) return {};
    if (steps.size() < 3) return steps[0];
    std::ranges::sort(steps);
    const size_t middle = steps.size() / 2;
    const float deviation = float(steps[middle] - steps[middle - 1]) / float(steps[middle]) / 2;
    return deviation <= mostDeviation ? steps[middle] : uneven;
}

} // namespace

bool updateRegionWithTextSeg(LA& la, LATextRgn& region) {
    if (region.lines.isMeasured) return false;
    const Lines lines = linesOf(la.page, region.id);
    region.lines.isMeasured = true;
    region.lines.isValid = !lines.empty();
    if (lines.empty()) return false;
    static_cast<Box&>(region) = boxAround(lines);
    region.lineCount = int(lines.size());
    region.lines.pitch = pitchOf(lines).value_or(-1);
    return true;
}

float linePitch(const LATextRgn& region) {
    constexpr float pitchByHeight = 1.3F; // of a single line
    if (region.lines.isValid && region.lineCount > 1 && region.lines.pitch > 0) return float(region.lines.pitch);
    const float height = float(region.height()) / float(region.lineCount);
    return region.lines.isValid && region.lineCount == 1 ? height * pitchByHeight : height;
}

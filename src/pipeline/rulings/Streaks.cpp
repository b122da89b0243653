#include "engine/PageImage.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/rulings/RulingMasks.h"

#include <algorithm>

namespace {

// The print beside an upright line, both at the large scale. The white within and between the letters of a line of text
// is filled.
class PrintBeside {
public:
    PrintBeside(const Bitmap& textLines, const PassSettings& settings)
        : lines(textLines), touching(settings.resolution.workXDpi / 25), near(settings.resolution.workXDpi) {}

    // Columns of the middle scale
    void look(int row, int left, int right) {
        const uint8_t* ink = lines.row(std::min(2 * row, lines.height - 1));
        const int before = 2 * left - 1, after = 2 * right + 2;
        const auto hasInk = [&](int first, int last) {
            return inkInRange(ink, std::max(first, 0), std::min(last, lines.width - 1)) > 0;
        };
        rowsInText += hasInk(before - near, before) && hasInk(after, after + near);
        rowsInWords += hasInk(before - touching, before) && hasInk(after, after + touching);
    }
    bool isCrossed() const { return rowsInWords > near / 4 && 2 * rowsInWords > rowsInText; }

private:
    const Bitmap& lines;
    const int touching, near;
    int rowsInText = 0, rowsInWords = 0;
};

// Stems of letters that stand below each other end between the lines.
bool isUnbroken(const FoundComponent& line, const ReductionShifts& shifts) {
    const Bitmap& page = Eng_PageImage();
    int rows = 0, inked = 0;
    for (const IpRun* run = line.runs; run; run = run->next) {
        const int left = run->first << shifts.x, top = run->row << shifts.y;
        const int right = std::min((run->last + 1) << shifts.x, page.width) - 1;
        for (int y = top; y < std::min(top + (1 << shifts.y), page.height); ++y, ++rows)
            inked += inkInRange(page.row(y), left, right) > 0;
    }
    return 20 * inked >= 19 * rows;
}

// The sides of frames and the rulings of tables run from one level line to another.
bool isOfFrame(const FoundComponent& line, const Bitmap& horizontal) {
    constexpr int near = 6;
    const Box box = boxOf(line);
    const auto meetsLevelLine = [&](int row) {
        const int first = std::max(box.left - near, 0), last = std::min(box.right + near, horizontal.width - 1);
        for (int y = std::max(row - near, 0); y <= std::min(row + near, horizontal.height - 1); ++y)
            if (inkInRange(horizontal.row(y), first, last)) return true;
        return false;
    };
    return meetsLevelLine(box.top) && meetsLevelLine(box.bottom);
}

Bitmap findStreaks(const RulingMasks& rulings, const Bitmap& large, const PassSettings& settings) {
    const Bitmap& vertical = rulings.vertical;
    const Bitmap print = withoutSpecks(without(large, doubled(united(vertical, rulings.horizontal))));
    const Bitmap lines = dilatedV(print, settings.resolution.workYDpi / 7);
    const auto isStreak = [&](const FoundComponent& found) {
        if (isOfFrame(found, rulings.horizontal) || !isUnbroken(found, settings.shifts)) return false;
        PrintBeside beside(lines, settings);
        for (const IpRun* run = found.runs; run; run = run->next) beside.look(run->row, run->first, run->last);
        return beside.isCrossed();
    };
    return chosenPieces(vertical, isStreak);
}

// Strokes of letters that run across the lines stay whole.
void eraseLines(Bitmap& page, const Bitmap& lines) {
    std::vector<int> widths;
    for (int y = 0; y < lines.height; ++y)
        forEachRun(lines.row(y), lines.width, [&](int first, int last) { widths.push_back(last - first + 1); });
    if (widths.empty()) return;
    const Bitmap rest = without(page, lines);
    remove(page, without(lines, closedH(rest, medianOf(widths) + 1)));
}

} // namespace

void takeStreaks(RulingMasks& rulings, Bitmap& large, const PassSettings& settings) {
    const RulingMasks streaks{copyOf(rulings.horizontal), findStreaks(rulings, large, settings)};
    if (Bm_IsEmpty(streaks.vertical)) return;
    Bitmap lines = blankLike(Eng_PageImage());
    Pg_PaintRectList(Pg_UprightLineRects(streaks, settings), lines);
    eraseLines(Eng_PageImage(), lines);
    eraseLines(large, doubled(streaks.vertical)); // a white line would part the text as the white between columns does
    remove(rulings.vertical, streaks.vertical);
}

/*
 * Separates the white ground of a page from the ink that may belong to pictures. Pg_WhiteRunLevels
 * reads white runs from the page image, goes from the shortest level to longer ones, and gathers
 * what they cover. Pg_FindCandidateAreas follows the ink that sticks out of this ground through
 * the larger image. It takes its text lines from longLines, which hold a mask only if the ground
 * was made with long lines.
 */
#include "pipeline/pictures/PictureCandidates.h"

#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/runs/RunExtraction.h"
#include "imaging/runs/RunSmoothing.h"
#include "imaging/scaling/RowSubsampling.h"

#include <array>

namespace {

// White that is long enough joins with other such white above and below, over gaps up to a height.
struct WhiteLevel {
    int length, gap;
};
using WhiteLevels = std::array<WhiteLevel, 4>; // the longest first

WhiteLevels whiteLevels(const PassSettings& settings) {
    const int x = Eng_Page().xDpi, y = Eng_Page().yDpi, largest = Eng_GetParam(Param::LargestType) * 5 / 4;
    const ReductionShifts& shifts = settings.shifts;
    // At 300 dpi and shifts of 2 the lengths are 225, 150, 75 and 37 pixels, and the last three
    // gaps 37, 18 and 9.
    return {{{3 * x >> shifts.x, settings.resolution.workYDpi * largest / 144},
             {2 * x >> shifts.x, y / 2 >> shifts.y},
             {x >> shifts.x, y / 4 >> shifts.y},
             {x / 2 >> shifts.x, y / 8 >> shifts.y}}};
}

// The page's rows at the middle scale's width
Bitmap narrowedPage(int factor) {
    const Bitmap& page = Eng_PageImage();
    Bitmap narrow = Bm_Create((page.width + factor - 1) / factor, page.height);
    Ip_Subsample2(Ip_State(), imageRows(narrow), imageRows(page), factor);
    return narrow;
}

// Every white run of a page row that has at least the length, less so much at its end. White at the page's edges goes
// on into a border on either side.
Bitmap shortenedWhite(const Bitmap& vertical, int border, int length, const ReductionShifts& shifts) {
    const Bitmap page = narrowedPage(1 << shifts.x);
    Bitmap white = Bm_Create(vertical.width + 2 * border, vertical.height);
    RowRuns runs;
    for (int y = 0; y < page.height; y++) {
        uint8_t* row = page.row(y);
        const uint8_t* rulings = vertical.row(y >> shifts.y);
        // Vertical rulings are blanked in the narrowed copy, so that white runs on across them.
        for (int i = 0; i < (page.width + 7) / 8; i++) row[i] &= ~rulings[i];
        runs.clear();
        appendBlankRuns(row, 0, page.width - 1, border, runs);
        for (ColumnSpan run : runs) {
            if (run.first == border) run.first = 0;
            if (run.last == border + page.width - 1) run.last = white.width - 1;
            // With a length of 37, a run from 100 to 199 leaves 100 to 163: the places where a
            // stretch of that length can start. Rows of the page that share a row here add up.
            Bm_SetBitRange(white.row(y >> shifts.y), run.first, run.last - length + 1);
        }
    }
    return white;
}

} // namespace

WhiteGround Pg_WhiteRunLevels(const RulingMasks& rulings, const PassSettings& settings, bool withLongLines) {
    const WhiteLevels levels = whiteLevels(settings);
    const int border = (levels.front().length + 31) / 32 * 32, last = int(levels.size()) - 1;
    const Box inside{
        .left = border, .top = 0, .right = border + rulings.vertical.width - 1, .bottom = rulings.vertical.height - 1};
    Bitmap white = shortenedWhite(rulings.vertical, border, levels.back().length, settings.shifts);
    Bitmap ground = blankLike(white);
    const auto takeOver = [&](Bitmap& area) {
        area = blankLike(rulings.vertical);
        Bm_CopyRect(ground, inside, area, {0, 0});
    };
    WhiteGround found;
    for (int i = last; i >= (withLongLines ? 0 : 1); i--) {
        // The runs are already shorter by the last level's length less one, so the difference is
        // enough: from 37 to 75 they lose 38 more.
        if (i < last) Bm_ErodeRunsH(white, white, levels[i].length - levels[i + 1].length + 1);
        // What the shorter levels gathered is saved before the longest one, which then starts on
        // an empty ground.
        if (i == 0) {
            takeOver(found.areas);
            ground = blankLike(ground);
        }
        // Gaps are closed in a copy, as the next level has to shorten the unjoined runs.
        Bitmap joined = copyOf(white);
        Bm_FilterRunsV(joined, joined, levels[i].gap, Outside::Ink);
        Bm_DilateRunsH(joined, ground, levels[i].length);
    }
    takeOver(withLongLines ? found.longLines : found.areas);
    if (withLongLines) remove(found.longLines, found.areas);
    return found;
}

CandidateInk Pg_FindCandidateAreas(const Bitmap& ink, const Bitmap& allInk, const WhiteGround& ground,
                                   const PassSettings& settings) {
    const Bitmap lines = connectedTo(ground.longLines, ink, FillMode::Connected8);
    const Bitmap outside = doubled(without(ink, ground.areas));
    return {halved(connectedTo(outside, allInk, FillMode::Connected8)),
            closedH(lines, Eng_Page().xDpi / 2 >> settings.shifts.x)};
}

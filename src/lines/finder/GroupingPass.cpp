/*
 * Reads the connected ink of a region piece by piece, sorts out strokes and pictures, and gathers
 * the rest in bands that end at rows with little ink. When about an inch has gathered, the
 * finished bands are closed: their piece sizes are counted per column, noise limits follow from
 * the counts, specks are dropped, and what remains is placed in lines. The scanner, the bands and
 * the waiting lines live in the object, so each call goes on where the last one stopped, until
 * RegionEnd.
 */
#include "lines/finder/GroupingPass.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "engine/RegionObject.h"
#include "fragments/EdgeInk.h"
#include "fragments/PageLimits.h"
#include "fragments/SpanStore.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "lines/finder/InkTexture.h"
#include "lines/flow/RecognitionRun.h"
#include "pipeline/wholepage/RunClass.h"
#include "text/PendingWords.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {

// Less ink than this in its box, and it is no letter.
bool isThin(const ScanFragment& fragment) {
    // A box of 40 by 50 needs an ink of 180 to pass. The products are taken in 64 bits, since
    // large boxes would overflow an int.
    return 100 * int64_t(fragment.ink) < 9 * int64_t(Box_Width(fragment.box)) * Box_Height(fragment.box);
}

} // namespace

// Works in two states, told apart by `peak`. While it is negative, `last` climbs to the greatest
// open ink, counting only amounts above half the region's width. A fall below half of that starts
// the search for the lowest point, which ends when the ink more than doubles again. With a width
// of 1000, the amounts 800, 300, 100, 250 give a valley at the row of the 100.
bool InkValleys::Ln_TrackInkValley(int64_t openInk, int bottom, int regionWidth) {
    if (peak < 0) {
        if (openInk > last && openInk > regionWidth / 2) {
            last = openInk;
        } else if (openInk < last / 2) {
            peak = last;
            minimum = openInk;
            row = bottom;
        }
        return false;
    }
    if (openInk < minimum) {
        minimum = openInk;
        row = bottom;
    }
    if (openInk <= 2 * minimum || 2 * minimum >= peak) return false;
    peak = -1;
    last = 0;
    return true;
}

// Starts with one band over the whole region, which splitBands later cuts from the top down.
// `lastSplit` reads `box`, so `box` must stay declared before it.
GroupingPass::GroupingPass(int handle)
    : region(handle), box(Obj_At(handle)->outline.box), isInverted(Obj_At(handle)->mark == ObjectMark::Inverted),
      isHeadline(Obj_At(handle)->type == ObjectType::Headline), ink(handle), lastSplit(box.top), lines(handle) {
    Frag_InitScanState(scanner, connectivityOfPrint());
    scanner.marksUnfinished = true;
    const bool keepsAll = Eng_IsLowResolution() || isThinPrint();
    Frag_SetScanPair(keepsAll ? 0 : Eng_Page().xDpi / 100 - 2, keepsAll ? 0 : Eng_Page().yDpi / 100 - 2, scanner);
    // The width in inches, rounded to the nearest and at least one: at 300 dpi, 1000 pixels give 3
    // columns and 1050 give 4.
    const int columns = std::max(0, (Box_Width(box) - Eng_Page().xDpi / 2) / Eng_Page().xDpi) + 1;
    bands.push_back({.top = box.top, .bottom = box.bottom, .fragments = {}, .columns = std::vector<Column>(columns)});
}

// The pass owns ink in four places: still open in the scanner, finished but not fetched, returned
// by strokes, and waiting in bands.
GroupingPass::~GroupingPass() {
    Frag_FreeFrontList(scanner);
    for (ScanFragment** list : {&scanner.firstFinished, &returned}) {
        while (ScanFragment* fragment = *list) {
            *list = fragment->next;
            Frag_DestroyFragment(fragment);
        }
    }
    for (Band& band : bands)
        for (ScanFragment* fragment : band.fragments) Frag_DestroyFragment(fragment);
}

int GroupingPass::columnAt(int x) const {
    // Because the count is rounded, the last column also takes what is left over: with 3 columns
    // at 300 dpi, an offset of 950 gives 3 and is held to 2. Bands all have the same number of
    // columns, so the first can answer for them.
    return std::clamp((x - box.left) / Eng_Page().xDpi, 0, int(bands.front().columns.size()) - 1);
}

// Null: the region has no more ink, or no cell is free for it.
ScanFragment* GroupingPass::nextFragment() {
    ScanFragment* fragment = returned;
    if (fragment) {
        returned = fragment->next;
        fragment->next = nullptr;
        return fragment;
    }
    int code = Frag_ScanNext(fragment, scanner, ink);
    // The end of a batch is not the end of the region. The caller then gets null and simply asks
    // again.
    isFinished = code != 0 && code != ScanEnd::BatchEnd;
    return fragment;
}

bool GroupingPass::offerAsStroke(ScanFragment* fragment, StrokeCourse course) {
    // True means the fragment is used up. Pieces put into `returned` are handed out by
    // nextFragment and go through all the tests like new ink.
    return Ln_ScanRegionForRules(fragment, course, returned);
}

// False: the fragment is gone.
bool GroupingPass::Ln_TestGroupFragment(ScanFragment* fragment) {
    const PageLimits& limits = pageLimits();
    const int height = Box_Height(fragment->box), width = Box_Width(fragment->box);
    if (isInverted && Pg_MeasureBoxEdgeInk(*fragment)) {
        Frag_DestroyFragment(fragment);
        return false;
    }
    if (isHeadline) return Ln_TestHeadlineFragment(fragment);
    const uint32_t scrap = FragFlag::Cut | FragFlag::FreedFromStroke;
    // Both flags must be set; a piece that is only cut is dealt with further down.
    if ((fragment->flags & scrap) == scrap &&
        offerAsStroke(fragment, width > height ? StrokeCourse::Level : StrokeCourse::Upright))
        return false;

    // So narrow a piece is a rule without further question. At a height of 300 the width must be
    // below 18.
    if (width < height / 16 && width < limits.smallestRuleWidth) {
        Ln_FragmentToRule(fragment, StrokeCourse::Upright);
        return false;
    }
    // Between a sixteenth and an eighth of the height, only pieces taller than any letter are
    // offered, since an "l" or "I" can be that slim.
    const bool isUpright = width < height / 16 || (width < height / 8 && height > limits.largestCharacterHeight);
    if (isUpright && offerAsStroke(fragment, StrokeCourse::Upright)) return false;

    if (height < width / 16 && height < limits.smallestTextHeight) {
        Ln_FragmentToRule(fragment, StrokeCourse::Level);
        return false;
    }
    const bool isLevel = height < width / 16 || (height < width / 8 && width > limits.longStroke);
    if (isLevel && offerAsStroke(fragment, StrokeCourse::Level)) return false;

    if (height > limits.largeHeight || width > limits.largeWidth) return Ln_TestLargeFragment(fragment);
    // Sixty holes to an inch of height, but at least 15: at 300 dpi a height of 100 allows 20, and
    // a height of 50 still allows 15.
    const int mostHoles = std::max(15, height * 60 / std::max(Eng_Page().yDpi, 1));
    if (!isInverted && fragment->loops > mostHoles) { // a picture, or words that touch their underline
        if (offerAsStroke(fragment, StrokeCourse::Level)) return false;
        currentRun().feed.setAside.Ln_AddToSegmentList({fragment});
        return false;
    }
    if (fragment->flags & FragFlag::Cut) { // off ink that is taller than any letter
        // Beside something already set aside, the piece is taken as part of it.
        if (currentRun().feed.setAside.Ln_IsNearSegment({fragment}))
            currentRun().feed.setAside.Ln_AddToSegmentList({fragment});
        else
            Ln_FragmentToRule(fragment, StrokeCourse::Upright);
        return false;
    }
    if (!isThin(*fragment)) return true;
    Frag_DestroyFragment(fragment);
    return false;
}

// Letters of a headline may be as thin as strokes, and where they touch, as large as pictures. Only its underline goes.
bool GroupingPass::Ln_TestHeadlineFragment(ScanFragment* fragment) {
    const PageLimits& limits = pageLimits();
    const int height = Box_Height(fragment->box), width = Box_Width(fragment->box);
    const bool hasUnderline = width > limits.largeWidth || (height < width / 8 && width > limits.longStroke);
    if (hasUnderline && offerAsStroke(fragment, StrokeCourse::Level)) return false;
    if (height <= limits.largeHeight) return true;
    Frag_DestroyFragment(fragment);
    return false;
}

bool GroupingPass::Ln_TestLargeFragment(ScanFragment* fragment) {
    const PageLimits& limits = pageLimits();
    const int height = Box_Height(fragment->box), width = Box_Width(fragment->box);
    // The stroke is sought along the longer side.
    if (offerAsStroke(fragment, height > width ? StrokeCourse::Upright : StrokeCourse::Level)) return false;
    // Wide, low pieces may be letters that touch. If largeWidth were 400 and largeHeight 200, a
    // piece 600 wide would stay at a height of 90 and be a picture at 110.
    const bool isPicture = height > width || width > 2 * limits.largeWidth ||
                           (width > limits.largeWidth && height > limits.largeHeight / 2);
    if (!isPicture && !isThin(*fragment)) return true;
    if (isPicture)
        currentRun().feed.setAside.Ln_AddToSegmentList({fragment});
    else
        Frag_DestroyFragment(fragment);
    return false;
}

// Bands lie in order from top to bottom, so the first that reaches the fragment's bottom is the
// right one. A piece that crosses a valley goes to the band below it.
void GroupingPass::addToBand(ScanFragment* fragment) {
    const auto holds = [&](const Band& band) { return band.bottom >= fragment->box.bottom; };
    const auto band = std::ranges::find_if(bands, holds);
    (band == bands.end() ? bands.back() : *band).fragments.push_back(fragment);
}

// Ends the last band at the valley. True: an inch of the region or more has gathered.
bool GroupingPass::splitBands(int bottom) {
    if (!valleys.Ln_TrackInkValley(scanner.openInk, bottom, Box_Width(box))) return false;
    const int y = Eng_Page().yDpi, row = valleys.row;
    Band& last = bands.back();
    // Neither part may be too low: at 300 dpi the upper one needs more than 41 rows and the lower
    // one more than 75. Otherwise the valley is passed over and the band goes on.
    if (row - last.top <= 10 * y / 72 || last.bottom - row <= y / 4) return false;
    const int columns = int(last.columns.size());
    last.bottom = row;
    bands.push_back({.top = row + 1, .bottom = box.bottom, .fragments = {}, .columns = std::vector<Column>(columns)});
    // The band is split even when this returns false. `lastSplit` stays where it was, so that low
    // bands add up to an inch.
    if (row - lastSplit < y) return false;
    lastSplit = row;
    return true;
}

void GroupingPass::Ln_BuildBandHistograms(Band& band) {
    // Lower pieces, such as dots, would pull the usual height down. At 300 dpi the limit is 16
    // rows.
    const int leastTall = 4 * Eng_Page().yDpi / 72;
    int64_t heights = 0, tall = 0;
    for (const ScanFragment* fragment : band.fragments) {
        const int height = Box_Height(fragment->box);
        if (height <= leastTall) continue;
        heights += height;
        ++tall;
    }
    const int usual = tall ? int(heights / tall) : 0;
    for (const ScanFragment* fragment : band.fragments) {
        const int height = Box_Height(fragment->box), width = Box_Width(fragment->box);
        // Letters that touch count as so many.
        const bool isJoined = usual > 0 && height >= usual && height <= 3 * usual && width > 2 * usual;
        // With a usual height of 30, a piece 100 wide and 40 high with an ink of 900 counts as
        // three letters of 300.
        const int letters = isJoined ? width / usual : 1;
        // A piece that spans several columns is counted in each of them.
        for (int column = columnAt(fragment->box.left); column <= columnAt(fragment->box.right); ++column)
            band.columns[column].sizes.add(fragment->ink / letters, letters);
    }
    band.isMeasured = true;
}

void GroupingPass::Ln_DecideNoiseThresholds(std::list<Band>::iterator band) {
    // Only a band of similar height lends its sizes: for a height of 100, one from 71 to 129.
    const auto isAlike = [&](const Band& other) {
        const int height = std::max(band->bottom - band->top, 1);
        return other.isMeasured && 10 * std::abs(other.bottom - other.top - height) < 3 * height;
    };
    const int columns = int(band->columns.size());
    for (int column = 0; column < columns; ++column) {
        // A copy, so that borrowed sizes do not pile up in the band and pass on to the next one.
        InkSizes sizes = band->columns[column].sizes;
        if (band != bands.begin() && isAlike(*std::prev(band))) sizes.add(std::prev(band)->columns[column].sizes);
        if (std::next(band) != bands.end() && isAlike(*std::next(band)))
            sizes.add(std::next(band)->columns[column].sizes);
        band->columns[column].threshold =
            Ln_DecideNoiseThreshold(sizes, columns > 1, Eng_GetState(State::ObjectAlone) != 0);
    }
    band->isDecided = true;
}

void GroupingPass::Ln_FilterBandNoise(Band& band) {
    const auto thresholdOf = [&](const ScanFragment& fragment) {
        // Though counted in each column it touches, a piece is judged by the one at its centre.
        return band.columns[columnAt(centreColumn(fragment.box))].threshold;
    };
    const auto drop = [&](auto isNoise) {
        // Destroying and erasing go together, so the band never keeps a pointer to a destroyed
        // fragment.
        return std::erase_if(band.fragments, [&](ScanFragment* fragment) {
            if (!isNoise(*fragment)) return false;
            currentRun().lost(fragment->box, "speck");
            Frag_DestroyFragment(fragment);
            return true;
        });
    };
    const size_t dropped = drop([&](const ScanFragment& fragment) {
        const NoiseThreshold threshold = thresholdOf(fragment);
        return threshold.dropsAll || fragment.ink <= threshold.ink;
    });
    // Texture is looked for only where specks were found.
    if (!dropped || isInverted) return;
    drop([&](ScanFragment& fragment) {
        const int64_t area = int64_t(Box_Width(fragment.box)) * Box_Height(fragment.box);
        // The texture test comes last, so it runs only for pieces that pass the simple ones.
        return 2 * int64_t(fragment.ink) < area && thresholdOf(fragment).ink > 2 && Ln_IsTexture(fragment);
    });
}

// Makes lines of the bands that end above the row. Returns how many.
int GroupingPass::Ln_CloseBands(int row) {
    // All bands are measured before one is decided, because a band may borrow sizes from the one
    // after it.
    for (Band& band : bands)
        if (!band.isMeasured && band.bottom <= row) Ln_BuildBandHistograms(band);
    int closed = -1;
    for (auto band = bands.begin(); band != bands.end(); ++band) {
        if (!band->isMeasured || band->isDecided) continue;
        Ln_DecideNoiseThresholds(band);
        Ln_FilterBandNoise(*band);
        for (ScanFragment* fragment : band->fragments) lines.place(fragment);
        // The fragments now belong to the lines. Left here, they would be destroyed a second time
        // with the pass.
        band->fragments.clear();
        closed = band->bottom;
    }
    // This is how the region ends: once all bands are decided, another call finds nothing to close
    // and returns 0.
    if (closed < 0) return 0;
    const int delivered = lines.deliverUpTo(row == INT_MAX ? row : closed);
    // Lines leave column by column: only above what still waits is everything out.
    WordFeed& feed = currentRun().feed;
    if (delivered) feed.deliveredBottom = std::min(closed, lines.firstWaitingRow(closed));
    return delivered;
}

Supply GroupingPass::Ln_GroupingPass() {
    for (;;) {
        // Strokes may have returned pieces after the scanner ran dry, so both must be used up.
        if (isFinished && !returned) return Ln_CloseBands(INT_MAX) ? Supply::Delivered : Supply::RegionEnd;
        const bool isFull = Ln_SpansAreLow() && Ln_SpanCellCount() >= Ln_MostSpanCells();
        if (isFull && !Wd_HasPending()) {
            // What is open can't be finished: make lines of the rest.
            Frag_FreeFrontList(scanner);
            if (Ln_CloseBands(INT_MAX)) return Supply::Delivered;
            return Supply::RegionEnd;
        }
        // While words are pending, a full store does not end the region. The pass can stop here
        // with NoSpans and go on at the next call.
        if (!Ln_EnsureFreeSpans(Wd_HasPending())) return Supply::NoSpans;
        ScanFragment* fragment = nextFragment();
        if (!fragment) continue;
        // Read before the test, which may destroy the fragment. Ink that is turned away still
        // helps to find the valleys.
        const int bottom = fragment->box.bottom;
        if (Ln_TestGroupFragment(fragment)) addToBand(fragment);
        if (!splitBands(bottom)) continue;
        const int open = Frag_MinPosInGroup(scanner);
        // Bands that reach below the row of open ink wait, as a piece of theirs may still be
        // unfinished. With nothing open, the valley itself is the limit.
        if (Ln_CloseBands(open < 0 ? valleys.row : open)) return Supply::Delivered;
    }
}

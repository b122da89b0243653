/*
 * Marks where a page has text and headlines, and which gutters part its columns. White larger than
 * the measured gaps between letters and lines becomes a mask of dividers; print closed across
 * those gaps, less the dividers, becomes the first text areas. Small line ends are then linked to
 * them, and gutters from white lanes, rulings and lists cut them apart before the headlines are
 * picked out. The measures in Dividers are taken once and shared by these steps. Results go into
 * PassImages, whose pictures, rulings and large image are read on the way.
 */
#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/DirectionalFill.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/runs/RunTagging.h"
#include "imaging/runs/RunWidthSelection.h"
#include "imaging/scaling/BitmapTurning.h"
#include "imaging/scaling/Scaling.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/tables/Leaders.h"
#include "pipeline/text/GutterMask.h"
#include "pipeline/text/PageWhite.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/text/PrintSpacing.h"
#include "pipeline/text/TypedPrint.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

Bitmap enlarged(const Bitmap& image, const Bitmap& like, int (*expand)(const Bitmap&, Bitmap&)) {
    Bitmap result = blankLike(like);
    expand(image, result);
    return result;
}

// What stands upright for 4 * length pixels (2 * length with one halving)
Bitmap erodedByTallLine(const Bitmap& image, int length, int halvings) {
    if (!halvings) return erodedV(image, length);
    // Halving with And sets a row only where both of its rows are set, so a break of a single
    // pixel still counts. A length of 30 with two halvings asks for about 120 rows.
    return doubledRows(erodedByTallLine(halvedRows(image, RasterCode::And), length, halvings - 1), image.height);
}

// Wide components without their thin parts, small ones as they are
Bitmap solidPrint(const Bitmap& print, const PassSettings& settings) {
    const Bitmap solid = openedH(print, settings.across(3));
    Bitmap small = copyOf(print);
    // Components that hold a wide run leave small here; only their wide parts come back through
    // the union.
    takeConnected(solid, small, FillMode::Connected4);
    return united(small, solid);
}

// Finds the white that divides the print of a page into blocks: wider and higher than what lies between the letters and
// lines of these blocks.
struct Dividers {
    const Bitmap& print;
    const PassImages& images;
    const PassSettings& settings;
    // These initialisers build on each other, so the order of declaration counts. With a measured
    // letterGap of 4 and a lineGap of 6, aboveLineGap is 7, columnHeight 30 and wordGap 4.
    const Bitmap white = inverted(solidPrint(print, settings));
    const PrintSpacing spacing = measuredSpacing(white, images.page.large);
    const int aboveLineGap = spacing.lineGap + 1, columnHeight = 3 * (spacing.letterGap + spacing.lineGap);
    const int letterGap = std::max(spacing.letterGap, 2), wordGap = std::max(letterGap, 3);
    Bitmap blocks = halved(halved(print)); // of print, at a quarter of the scale
    Bitmap level = {}, upright = {};       // white that is wider than high, and higher than wide

    Bitmap find() {
        // Fills level and upright and closes blocks, on which the steps below rely, so it has to
        // come first.
        findGaps();
        const Bitmap rows = longRows(), columns = withoutBlanks(whiteColumns());
        const Bitmap ends = columnEnds(columns);
        Bitmap dividers = united(dilatedH(rows, letterGap), ends);
        add(dividers, columns);
        // The widened masks reach over ink, which is taken out again here. Islands follow
        // afterwards, as they may hold ink that is to stay in the dividers.
        remove(dividers, print);
        return withoutIslands(std::move(dividers));
    }

    Bitmap fromBlocks(const Bitmap& image) const { return enlarged(image, print, Bm_Expand4); }

    // White within the page's content that is more than a gap between lines, or near a long one
    Bitmap largeGaps() {
        const Bitmap gaps = openedV(white, 2), high = openedV(gaps, aboveLineGap);
        // White of two rows or more passes if it is aboveLineGap high itself or lies beside a long
        // stretch that is.
        const Bitmap large = common(gaps, united(high, dilatedH(openedH(high, settings.across(30)), 3 * wordGap)));
        // Made from the blocks before the next line closes them, and at an eighth of the scale,
        // hence Bm_Expand8. White outside it, as in the margins, yields no gaps.
        const Bitmap content = closedByBlock(halved(blocks), settings.across(20), settings.down(20));
        blocks = closedByBlock(blocks, settings.down(6), settings.across(6));
        return common(large, enlarged(content, print, Bm_Expand8));
    }

    void findGaps() {
        Bitmap gaps = largeGaps();
        PixelPlane heights = *Bm_CreatePixelPlane(gaps.width, gaps.height, 0, CellKind::Byte), widths = heights;
        // Heights are taken before pictures and rulings are cut out, widths afterwards, so only
        // the widths end at them.
        Run_TagRunsV(gaps, heights);
        // Eroding the pictures spares white near their upper and lower edges: with an aboveLineGap
        // of 7 the line is 15 long, and 7 rows stay at each edge.
        if (images.hasPictures) remove(gaps, erodedV(images.pictures, 2 * aboveLineGap + 1));
        remove(gaps, images.rulings.vertical);
        Run_TagRunsH(gaps, widths);
        level = blankLike(gaps);
        Run_CompareGrey(widths, heights, 10, 8, level);
        upright = blankLike(gaps);
        Run_CompareGrey(heights, widths, 2, 1, upright);
        if (images.hasPictures) remove(upright, erodedH(images.pictures, settings.across(5)));
    }

    Bitmap longRows() const {
        const Bitmap rows = openedV(openedH(closedH(level, settings.across(3)), settings.across(30)), 2);
        const Bitmap cores = common(dilatedH(openedV(rows, aboveLineGap), 3 * wordGap), rows);
        // A thin row stays over its whole run if some part of it holds a core; thin rows without
        // one go.
        return dilatedH(connectedTo(cores, rows, FillMode::HorizontalRuns), 5);
    }

    Bitmap whiteColumns() const {
        const Bitmap nearPrint = common(upright, fromBlocks(dilatedH(blocks, 2)));
        // With a columnHeight of 30 and a wordGap of 4, white 8 wide needs 15 rows and narrower
        // white 30. Farther from the blocks it needs about 120, as the two halvings below multiply
        // the length by four.
        Bitmap columns =
            united(openedH(openedV(nearPrint, columnHeight / 2), 2 * wordGap), openedV(nearPrint, columnHeight));
        const Bitmap around = common(upright, fromBlocks(dilatedH(blocks, settings.down(6))));
        add(columns, connectedTo(erodedByTallLine(around, columnHeight, 2), around, FillMode::VerticalRuns));
        return wideOrTall(wideEnough(columns));
    }

    Bitmap wideEnough(const Bitmap& columns) const {
        const int gap = spacing.letterGap;
        // With a gap of 4, parts 3 wide stay if they touch one that is 4 wide, so a column may
        // narrow a little on its way. With a gap of 7 it may narrow to 5, and from 9 on to 7.
        const int narrowest = gap <= 1 ? 1 : gap <= 5 ? gap - 1 : gap <= 8 ? gap - 2 : 7;
        if (narrowest < 2) return closedV(openedH(columns, letterGap), aboveLineGap);
        const Bitmap wide = openedH(columns, narrowest);
        return closedV(connectedTo(openedH(wide, letterGap), wide, FillMode::Connected8), aboveLineGap);
    }

    Bitmap wideOrTall(const Bitmap& columns) const {
        // Columns are joined across lines of print only to judge their size: what returns is taken
        // from columns, so the bridges stay out. Narrow ones must be 2 * columnHeight tall, since
        // one halving doubles the length.
        const Bitmap joined = closedV(columns, 2 * columnHeight), wide = openedH(joined, 2 * wordGap);
        const Bitmap tall = erodedByTallLine(without(joined, wide), columnHeight, 1);
        return connectedTo(united(wide, tall), columns, FillMode::Connected8);
    }

    // The blanks of typed print often stand below each other.
    Bitmap withoutBlanks(Bitmap columns) const {
        // A pitch of 0 leaves the columns alone, and without columns the search for one is spared.
        const int pitch = Bm_IsEmpty(columns) ? 0 : pitchOf(linesOf(images.page.large));
        return pitch ? openedH(columns, widestTypedBlank(pitch) >> Pg_ScaleLevelX(1)) : std::move(columns);
    }

    // Level white at the upper and lower ends of columns
    Bitmap columnEnds(const Bitmap& columns) const {
        const Bitmap inBlocks = common(fromBlocks(erodedH(blocks, settings.across(20))), columns);
        const Bitmap tall =
            connectedTo(erodedByTallLine(inBlocks, columnHeight - 3, 2), columns, FillMode::VerticalRuns);
        // Taking the middles out leaves both ends of each column, 10 rows each with an
        // aboveLineGap of 7. As the middles are widened for this, an end beside the middle of
        // another column doesn't count.
        const Bitmap middles = erodedV(tall, 3 * aboveLineGap);
        Bitmap ends = without(tall, dilatedH(middles, settings.across(30)));
        // Moves the ends that touch print out of ends. The lines below need the rest, which they
        // follow into the strip above or below the column, so this has to come before them.
        const Bitmap atPrint = takeConnected(dilatedV(inverted(white), 3), ends, FillMode::Connected4);
        const Bitmap beyond = without(dilatedV(tall, 2 * aboveLineGap), dilatedH(tall, settings.across(30)));
        Bitmap further = common(connectedTo(ends, united(ends, beyond), FillMode::Connected4), beyond);
        further = common(further, fromBlocks(eroded(blocks, fixedElement(FixedElement::Square3))));
        const Bitmap seeds = united(atPrint, further);
        // Seeds grow to whole level runs of white; without the middles, no run crosses the middle
        // of a column.
        return dilatedV(connectedTo(seeds, without(white, middles), FillMode::HorizontalRuns), 3);
    }

    // Specks of ground that dividers run round belong to them.
    Bitmap withoutIslands(Bitmap dividers) const {
        const Bitmap ground = without(withoutHoles(dividers, FillMode::Connected4), dividers);
        Bitmap islands = closedH(ground, settings.across(6));
        // Ground that is wide or high enough anywhere leaves a core, which saves its whole island.
        // Only smaller islands join the dividers.
        const Bitmap cores = united(erodedH(islands, settings.across(3)), erodedV(islands, settings.down(4)));
        takeConnected(cores, islands, FillMode::Connected8);
        add(dividers, islands);
        return dividers;
    }
};

Bitmap textBetween(const Bitmap& dividers, const Dividers& page) {
    const PassSettings& settings = page.settings;
    const RulingMasks& rulings = page.images.rulings;
    // Closing by n pixels bridges n - 1 of them, hence letterGap + 1 here and aboveLineGap, which
    // is lineGap + 1, below. Dividers are cut out afterwards, as the closing runs over them.
    Bitmap text = closedH(page.print, std::max(settings.across(10), page.letterGap + 1));
    text = without(closedV(text, std::max(settings.down(6), page.aboveLineGap)), dividers);
    // Level rulings leave the text only if they cross an upright one somewhere; otherwise they
    // stay in it.
    const bool isTable = !Bm_IsEmpty(common(rulings.horizontal, rulings.vertical));
    if (isTable) remove(text, rulings.horizontal);
    remove(text, rulings.vertical);
    remove(text, page.images.pictures);
    Bitmap filled = blankLike(text);
    Bm_DirectionalFill(text, filled, 3, 2, FillSteps::Even, 1);
    // The fill may run back over upright rulings, so they are taken out once more.
    return without(filled, rulings.vertical);
}

// From each run of the specks to the nearer text beside it
Bitmap linksToNearerText(const Bitmap& specks, const Bitmap& text, int reach) {
    Bitmap links = blankLike(text);
    for (int y = 0; y < specks.height; y++)
        forEachRun(specks.row(y), specks.width, [&](int first, int last) {
            const int left = distanceToInk(text, first, y, -1, reach), right = distanceToInk(text, last, y, 1, reach);
            // Equal distances go to the left. A run from 50 to 51 with text 3 to its left and 5 to
            // its right sets 47 to 51. The limits keep links within the row.
            if (left <= right)
                Bm_SetBitRange(links.row(y), std::max(first - left, 0), last);
            else
                Bm_SetBitRange(links.row(y), first, std::min(last + right, specks.width - 1));
        });
    return links;
}

// The stop behind the last word of a line is no larger than a speck, so it stands beside the text. In a gutter it must
// not link the texts on both sides.
void addLineEnds(Bitmap& text, const Dividers& page) {
    // A line of 2 * reach + 1 spreads by reach to each side, 6 columns with a letterGap of 4.
    const int reach = page.letterGap + 2, tall = page.settings.down(50);
    Bitmap specks = without(halved(page.images.page.large), page.print);
    remove(specks, dilatedH(page.images.rulings.vertical, 3)); // the rims of rulings
    const Bitmap ends = common(without(dilatedH(text, 2 * reach + 1), text), specks);
    if (Bm_IsEmpty(ends)) return;
    // Ends in tall white between texts are linked to one side only; the others spread to both.
    const Bitmap inGutters = common(ends, Bm_DropShortRunsV(inverted(text), tall));
    Bitmap joined = dilatedH(without(ends, inGutters), 2 * reach + 1);
    add(joined, linksToNearerText(inGutters, text, reach));
    remove(joined, page.images.rulings.vertical);
    remove(joined, page.images.pictures);
    add(text, joined);
}

// The areas whose upright strokes are longer than nearly all others on the page
Bitmap largeType(const Bitmap& text, const Dividers& page) {
    const PassSettings& settings = page.settings;
    const RulingMasks& rulings = page.images.rulings;
    const int tallest = page.spacing.tallest;
    // The images are turned, so a height here is a width on the page: minHeight comes from across
    // and maxWidth from down. As tallest is in hundredths, 450 stands for 4.5 pixels and gives a
    // smallestMean of 405 and a longestRun of 18.
    const RunWidthSelection selection{.smallestMean = 90 * tallest / 100,
                                      .longestRun = 4 * tallest / 100,
                                      .minHeight = settings.across(6),
                                      .maxWidth = settings.down(80)};
    const Bitmap large = Bm_RotateOrtho2(
        Bm_SelectComponentsByRunWidth(Bm_RotateOrtho1(text), Bm_RotateOrtho1(page.images.page.large), selection));
    const Bitmap lines = closedH(large, 4 * page.wordGap);
    // Lines narrower than this leave no seed and drop out; the others come back whole, with the
    // closed gaps between their words.
    Bitmap headlines = connectedTo(erodedH(lines, settings.across(20)), lines, FillMode::Connected4);
    remove(headlines, rulings.vertical);
    remove(headlines, without(dilatedV(rulings.horizontal, 3), large));
    return headlines;
}

// A gutter may go on between the letters of a headline above it, and a wide one between the words of a quotation or a
// table that stands across it. What was filled in beside it stays as a sliver.
void cutAlong(const std::vector<WhiteLane>& gutters, Bitmap& text, const Dividers& page) {
    constexpr int narrowest = 3;
    std::vector<WhiteLane> narrow, wide;
    std::ranges::partition_copy(gutters, std::back_inserter(narrow), std::back_inserter(wide), &WhiteLane::isNarrow);
    const Bitmap lines = closedV(closedH(page.print, page.wordGap), page.aboveLineGap);
    // Narrow gutters cut through lines of print, wide ones only through what lies outside them.
    // Large type is spared by both.
    const Bitmap cuts = without(united(gutterMask(narrow), without(gutterMask(wide), lines)), largeType(text, page));
    remove(text, cuts);
    // Slivers are components without a run of 3 pixels. Only those that a cut touches or adjoins
    // go; thin text elsewhere stays.
    const Bitmap slivers = without(text, connectedTo(openedH(text, narrowest), text, FillMode::Connected4));
    remove(text, connectedTo(dilatedH(cuts, narrowest), slivers, FillMode::Connected4));
}

// The blanks of a listing stand below each other.
bool isInListing(const WhiteLane& lane, const Bitmap& large) {
    const Box box = Pg_BoxAtLevel(lane.box, 2);
    const Box across{.left = 0, .top = box.top, .right = large.width - 1, .bottom = box.bottom};
    // The print is judged over the whole width of the page at the height of the lane. A wide lane
    // stays a gutter even in typed print.
    return lane.isNarrow && areTyped(linesIn(large, clipped(across, wholeOf(large))));
}

Bitmap onPage(const Bitmap& pictures) {
    Bitmap enlarged = blankLike(Eng_PageImage());
    // On a blank image, Xor merely sets the pixels of the pictures.
    Bm_CombineReducedMask(enlarged, pictures, Pg_ScaleLevelX(1), Pg_ScaleLevelY(1), RasterCode::Xor);
    return enlarged;
}

} // namespace

void Pg_RunHistogramSegmentation(const Bitmap& middle, PassImages& images, const PassSettings& settings) {
    // Without print, images stays as it was.
    if (Bm_IsEmpty(middle)) return;
    Dividers page{middle, images, settings};
    images.text = textBetween(page.find(), page);
    addLineEnds(images.text, page);
    images.leaders = leadersOf(without(images.page.large, doubled(images.rulings.horizontal)));
    images.lanes = findWhiteLanes(Eng_PageImage(), onPage(images.pictures));
    images.gutters = guttersAmong(images.lanes);
    // Comes before further gutters are added, so only those from lanes are tested for listings;
    // images.lanes keeps them all.
    std::erase_if(images.gutters, [&](const WhiteLane& lane) { return isInListing(lane, images.page.large); });
    std::ranges::copy(guttersBetweenRulings(images.rulings.horizontal, middle), std::back_inserter(images.gutters));
    const std::vector<WhiteLane> betweenLists = guttersBetweenLists(
        without(images.page.large, doubled(images.rulings.vertical)), doubled(images.rulings.horizontal));
    std::ranges::copy(betweenLists, std::back_inserter(images.gutters));
    if (!images.gutters.empty()) cutAlong(images.gutters, images.text, page);
    // Sought anew, since the cuts have changed the text since cutAlong looked for large type.
    images.headlines = largeType(images.text, page);
    add(images.text, images.headlines);
    const Bitmap uncrossed = gutterMask(betweenLists); // headings of lists may stand beside each other
    // Closing the gaps between words may have bridged the white between lists again, and the
    // headlines were added to the text, so this cut comes last and applies to both.
    for (Bitmap* areas : {&images.text, &images.headlines}) remove(*areas, uncrossed);
}

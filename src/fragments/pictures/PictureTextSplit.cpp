/*
 * Separates the text of a region from its pictures and hands back the text's fragments. Measuring
 * fills the textures and histograms, locating uses them to adjust the picture areas and may call
 * the split off, and the last step drops picture fragments, with an opening of the ink before or
 * after if the stroke widths allow it. Textures belong to fragments by index, so a list must be
 * the one measured last when it is distributed. On false, the caller's text is left untouched.
 */
#include "engine/RegionObject.h"
#include "fragments/BitmapFragments.h"
#include "fragments/RegionGroups.h"
#include "fragments/ZoneDecomposition.h"
#include "fragments/pictures/PictureAreas.h"
#include "fragments/pictures/TextureMeter.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/regions/ObjectPainting.h"

#include <algorithm>

namespace {

// Stroke widths: a width of 1 falls into bin 0.
struct TextureStats {
    FragHistogram smoothWidths, raggedWidths;
    FragHistogram runsInPictures; // of smooth fragments

    explicit TextureStats(int xDpi) : smoothWidths(xDpi / 2), raggedWidths(xDpi / 2), runsInPictures(xDpi / 2) {}
};

// An empty histogram passes, since 0 >= 0, so binHolding then returns 0.
bool holds(const FragHistogram& counts, int upTo, int percent) {
    return 100 * Frag_HistRangeSum(counts, 0, upTo) >= percent * counts.total;
}

// The first bin, at most `last`, up to which so many percent lie.
int binHolding(const FragHistogram& counts, int percent, int last) {
    int bin = 0;
    while (bin < last && !holds(counts, bin, percent)) ++bin;
    // May be `last` without holding the percentage, so callers get a bound and not a promise.
    return bin;
}

// How wide the strokes are that an opening takes out, before or after the pictures' ink is left out. 0: none.
struct OpeningWidths {
    int before, after;
};

OpeningWidths Split_ChooseWidths(const TextureStats& stats) {
    const FragHistogram &letters = stats.smoothWidths, &dots = stats.raggedWidths;
    // Two bins below where 30 percent of the letters' strokes lie, and no higher than the bin of
    // the thinnest 3 percent. With bins 5 and 4 this is 3, and `after` may then reach bin 2.
    const int thin = std::min(binHolding(letters, 30, 7) - 2, binHolding(letters, 3, 5));
    int after = binHolding(dots, 75, std::max(thin - 1, 0));
    // Happens only at 0, where no bin is left below the letters; -1 becomes width 0 on return.
    if (after == thin) after = -1;

    const int thinnest = binHolding(letters, 10, 5);
    // A tenth of the letters have strokes at most two pixels wide, and an opening would eat them.
    if (thinnest < 2) return {0, 0};
    int limit = thinnest - 2;
    // Here `limit` is at most 1, so `before` can only be bin 0: an opening of width 1 before the
    // split, or none at all.
    if (thinnest == 2) {
        limit = std::min(after, 1);
        after = -1;
    }
    const int before = std::max(binHolding(dots, 90, std::max(limit - 1, 0)), after);
    const FragHistogram& runs = stats.runsInPictures;
    // Opening first pays only if over a tenth of the runs in the pictures are short enough to be
    // removed.
    const bool takesMuch = 10 * Frag_HistRangeSum(runs, 0, before) > runs.total;
    return {takesMuch ? before + 1 : 0, after + 1};
}

// Where rows are much coarser than columns, the element is lower, so that it does not take out
// flat strokes. 300 by 300 dpi gives squares; 200 by 100 gives PairFromLeft or Block3x2, and 204
// by 98 gives Bar3 for widths above 1.
FixedElement openingElement(int width, int xDpi, int yDpi) {
    if (width == 1) return 3 * xDpi < 4 * yDpi ? FixedElement::Square2 : FixedElement::PairFromLeft;
    if (4 * yDpi >= 3 * xDpi) return FixedElement::Square3;
    return 2 * yDpi < xDpi ? FixedElement::Bar3 : FixedElement::Block3x2;
}

// Text and pictures of one region.
class PictureTextSplit {
public:
    PictureTextSplit(PictureAreas possible, int x, int y)
        : xDpi(x), yDpi(y), pictures(std::move(possible)), stats(x), meter(x) {}

    void measure(const OCR::FragmentVector& fragments) {
        constexpr int leastSide = 10;
        // At 300 dpi a box must be more than 10 pixels wide to count, at 200 dpi more than 6;
        // smaller ones say little about the strokes of letters.
        const int leastWidth = std::min(xDpi / 30, leastSide), leastHeight = std::min(yDpi / 30, leastSide);
        // Starts afresh, as textOf measures a second time after an opening.
        stats = TextureStats(xDpi);
        textures.clear();
        for (const auto& fragment : fragments) {
            // Every fragment gets its texture before the loop may skip it, or the indexes would no
            // longer match.
            const InkTexture& texture = textures.emplace_back(meter.measure(*fragment));
            const Box& box = fragment->box;
            if (texture.isRagged()) stats.raggedWidths.add(texture.strokeWidth - 1);
            if (!texture.isSmooth() || Box_Width(box) <= leastWidth || Box_Height(box) <= leastHeight) continue;
            stats.smoothWidths.add(texture.strokeWidth - 1);
            // These are the runs of the fragment measured just above, so they must be read before
            // the next one.
            const FragHistogram& lengths = meter.runLengths();
            if (lengths.total == 0 || !pictures.holdCentreOf(box)) continue;
            for (int bin = 0; bin <= lengths.top; ++bin) stats.runsInPictures.add(bin, lengths.bins[bin]);
        }
    }

    // False: there is no picture to speak of.
    bool locate(const OCR::FragmentVector& fragments, int region) {
        const bool fewHairlines = Frag_HistRangeSum(stats.smoothWidths, 0, 0) * 10 <= stats.smoothWidths.total;
        const PictureAreas::Shares shares = pictures.adjustTo(fragments, textures);
        // With 100 picture pixels, up to 133 of text still make the whole region a picture, unless
        // over a tenth of the smooth strokes are one pixel wide.
        isAllPicture = 3 * shares.text < 4 * shares.pictures && fewHairlines;
        // Pictures of at most a twenty-fifth of the text are not worth a split.
        if (!isAllPicture && 25 * shares.pictures <= shares.text) return false;
        if (shares.text < 5 * shares.pictures) Obj_At(region)->flags |= ObjectFlag::DropSpecks;
        return true;
    }

    OCR::FragmentVector textOf(OCR::FragmentVector& fragments) {
        const OpeningWidths widths = Split_ChooseWidths(stats);
        if (widths.before > 0) {
            OCR::FragmentVector parts = opened(fragments, widths.before);
            // The opening has made new fragments, for which the old textures do not hold.
            measure(parts);
            return Split_Distribute(parts);
        }
        OCR::FragmentVector text = Split_Distribute(fragments);
        // Here the split comes first, with the textures at hand; the opened text is not judged
        // again and needs no new measure.
        return widths.after > 0 ? opened(text, widths.after) : std::move(text);
    }

private:
    bool isInPicture(const Box& box) const { return isAllPicture || pictures.holdCentreOf(box); }

    // Letters come apart from the dots and hairs that join them to a picture.
    OCR::FragmentVector opened(const OCR::FragmentVector& fragments, int width) const {
        constexpr int64_t largestOpened = 360000;
        const Strel& element = fixedElement(openingElement(width, xDpi, yDpi));
        OCR::FragmentVector parts;
        for (const auto& fragment : fragments) {
            const Box& box = fragment->box;
            // Large boxes, above 600 by 600 pixels for instance, pass unopened, like those outside
            // the pictures.
            if (!isInPicture(box) || int64_t(Box_Width(box)) * Box_Height(box) > largestOpened) {
                parts.push_back(fragment);
                continue;
            }
            // An opening would leave nothing of a box smaller than the element, so the fragment is
            // dropped.
            if (Box_Width(box) < element.width || Box_Height(box) < element.height) continue;
            Bitmap ink = Bm_CreateForBox(box);
            Bm_PaintFragment(*fragment, ink, {box.left, box.top});
            // The global function; the member of the same name would hide it.
            const Bitmap thick = ::opened(ink, element);
            SpanAllocator image{imageRows(thick)};
            FragmentSource source;
            // With four-connectivity, parts that touch only at a corner come apart. The box's
            // corner is passed on below to put the new fragments at their place on the page.
            Frag_InitSource(source, image, Connectivity::Four);
            Frag_SetScanWindow(source, wholeOf(thick), box.left, box.top);
            Frag_ExtractComponents(source, parts, ScanMode::WithRuns);
        }
        return parts;
    }

    OCR::FragmentVector Split_Distribute(const OCR::FragmentVector& fragments) const {
        OCR::FragmentVector text;
        for (size_t i = 0; i < fragments.size(); ++i)
            if (!isInPicture(fragments[i]->box) || (!isOfPicture(*fragments[i]) && isText(textures[i])))
                text.push_back(fragments[i]);
        return text;
    }

    // Dots, and dark parts of a picture, whose dots hang together: a row runs through them many times.
    bool isOfPicture(const FragmentRecord& fragment) const {
        const Box& box = fragment.box;
        // At 300 dpi, more than 100 pixels both ways; such a fragment is picture if its rows
        // average over eight runs.
        const bool isLarge = 3 * Box_Width(box) > xDpi && 3 * Box_Height(box) > yDpi;
        return pictures.holdAsDot(fragment) || (isLarge && fragment.runCount > 8 * Box_Height(box));
    }

    bool isText(const InkTexture& texture) const {
        if (texture.isSmooth() || texture.isRagged()) return texture.isSmooth();
        // In between, its strokes must be too wide for the dots, or not too thin for the letters.
        const int width = texture.strokeWidth - 1;
        const int64_t dotsAsWide = Frag_HistRangeSum(stats.raggedWidths, width, stats.raggedWidths.top);
        const int64_t lettersAsThin = Frag_HistRangeSum(stats.smoothWidths, 0, width);
        // Text if the ragged strokes at least this wide are no more than four times the smooth
        // ones at most this wide, or if at least a twentieth of all smooth strokes are that thin.
        return dotsAsWide <= 4 * lettersAsThin || stats.smoothWidths.total <= 20 * lettersAsThin;
    }

    int xDpi, yDpi;
    PictureAreas pictures;
    bool isAllPicture = false;
    TextureStats stats;
    TextureMeter meter;
    std::vector<InkTexture> textures;
};

}

bool SplitZoneFragments(int region, OCR::FragmentVector& all, OCR::FragmentVector& text) {
    const int xDpi = groupLimits().xDpi, yDpi = groupLimits().yDpi;
    PictureAreas possible(region, all, xDpi, yDpi);
    // Below a twenty-fifth of the region's area the split is given up before any fragment is
    // measured.
    if (possible.pagePixels() * 25 < Pg_ObjectOutlineArea(region)) return false;
    PictureTextSplit split(std::move(possible), xDpi, yDpi);
    split.measure(all);
    if (!split.locate(all, region)) return false;
    text = split.textOf(all);
    return true;
}

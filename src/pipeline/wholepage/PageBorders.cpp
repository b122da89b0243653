/*
 * Takes the borders out of the picture mask and parts what is left. Both searches, for upright and
 * for level borders, start from long lines that touch the edges, grow them to their full thickness
 * and add the long lines that meet them. Solid areas are set aside first, so that dark pictures do
 * not pass for lines. Without borders both masks stay as they are.
 */
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/regions/RegionSearch.h"

namespace {

Bitmap grownWithin(const Bitmap& image, const Strel& element, const Bitmap& limits) {
    return common(dilated(image, element), limits);
}

Bitmap grownTwice(const Bitmap& image, FixedElement element, const Bitmap& limits) {
    return grownWithin(grownWithin(image, fixedElement(element), limits), fixedElement(element), limits);
}

// The black edges and frames that scanners leave: lines nearly as long as the page close to its edges, and the long
// lines that meet them. At half the middle scale.
struct BorderSearch {
    const Bitmap& ink;
    const PassSettings& settings;
    // Members are initialized in the order of their declaration: solid reads ink and settings, and
    // lines reads solid, so they must stay in this order.
    const Bitmap solid = solidAreas(), lines = without(ink, solid);

    Bitmap find() const { return united(upright(), level()); }

    Bitmap solidAreas() const {
        // Only areas both wide and high enough leave a core. Widening it again and growing it
        // within the ink brings back the outline.
        const Bitmap cores = openedV(erodedH(ink, settings.across(18)), settings.down(18));
        return grownTwice(dilatedH(cores, settings.across(18)), FixedElement::Square3, ink);
    }

    Bitmap edges(Bitmap (*eroded)(const Bitmap&, int), int depth) const {
        Bitmap all = blankLike(lines);
        Bm_SetAll(all);
        // What erosion takes off a full mask is a strip along the edges: left and right with
        // erodedH, top and bottom with erodedV.
        return without(all, eroded(all, depth));
    }

    Bitmap meeting(const Bitmap& border, const Bitmap& longLines) const {
        const Bitmap whole = without(grownTwice(longLines, FixedElement::Cross3, lines), solid);
        // The border is part of the mask, too, so that the fill can run along it to each line that
        // touches it.
        return connectedTo(border, united(whole, border), FillMode::Connected4);
    }

    Bitmap upright() const {
        const Bitmap sides = edges(erodedH, settings.across(17));
        const Bitmap found = connectedTo(sides, Bm_DropShortRunsV(lines, 7 * lines.height / 10), FillMode::Connected4);
        const Bitmap border = grownWithin(found, fixedElement(FixedElement::Bar3), lines);
        return meeting(border, Bm_DropShortRunsH(lines, 3 * lines.width / 10));
    }

    Bitmap level() const {
        const Bitmap ends = edges(erodedV, settings.down(17)), sides = edges(erodedH, settings.across(17));
        const Bitmap found = connectedTo(ends, Bm_DropShortRunsH(lines, 7 * lines.width / 10), FillMode::Connected4);
        const Bitmap border = common(dilatedV(common(dilatedV(found, 3), lines), 3), lines);
        const Bitmap uprightLines = Bm_DropShortRunsV(lines, 3 * lines.height / 10);
        // Unlike the level lines in upright(), these must also touch a side strip, or upright
        // rulings inside the page would be taken along.
        return meeting(border, connectedTo(sides, uprightLines, FillMode::Connected4));
    }
};

} // namespace

void Pg_HalfScaleMasks(Bitmap& pictures, Bitmap& middle, const PassSettings& settings) {
    const Bitmap ink = halved(pictures), borders = BorderSearch{ink, settings}.find();
    if (Bm_IsEmpty(borders)) return;
    Bitmap rest = without(ink, borders);
    // Pieces with a core go back to the pictures; thinner ones are left for the middle mask.
    const Bitmap cores = erodedV(erodedH(rest, settings.across(5)), settings.down(5));
    pictures = doubled(takeConnected(cores, rest, FillMode::Connected8));
    add(middle, doubled(rest));
}

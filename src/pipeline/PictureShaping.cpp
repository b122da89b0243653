/*
 * Settles where pictures end: first against the rulings, then against text and long stretches of
 * white.
 */
#include "pipeline/PictureShaping.h"

#include "imaging/DirectionalFill.h"
#include "imaging/ImageSteps.h"
#include "imaging/StructuringElement.h"

#include <utility>

void Pg_RefineMaskPair(Bitmap& pictures, RulingMasks& rulings) {
    const Strel& square = fixedElement(FixedElement::Square5);
    const Bitmap surroundings = doubled(dilated(halved(pictures), square));
    for (Bitmap* mask : {&rulings.vertical, &rulings.horizontal}) {
        // A ruling that reaches beyond the surroundings at any point stays whole, while one wholly
        // within them goes to the pictures.
        Bitmap inside = std::move(*mask);
        *mask = takeConnected(without(inside, surroundings), inside, FillMode::Connected4);
        add(pictures, inside);
    }
    pictures = closed(pictures, square);
}

void Pg_MaskPairStep(Bitmap& pictures, const RulingMasks& rulings, const Bitmap& text, const PassSettings& settings) {
    Bitmap occupied = copyOf(pictures);
    if (text) add(occupied, eroded(text, fixedElement(FixedElement::Square5)));
    // White runs of half the page or more, like the rulings, are limits that the closing may not
    // bridge. At 150 dpi it spans 150 * 20 / 75 = 40 pixels.
    Bitmap limits = longRuns(inverted(occupied), pictures.width / 2, pictures.height / 2);
    add(limits, rulings.horizontal);
    add(limits, rulings.vertical);
    const Bitmap whole = without(closedByBlock(pictures, settings.across(20), settings.down(20)), limits);
    Bm_DirectionalFill(whole, pictures, 3, 2, FillSteps::All, 1);
}

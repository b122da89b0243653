/*
 * Changes the mask of pictures in place, in three separate steps. Pg_RefineMaskPair moves rulings
 * from their masks into the pictures, Pg_MaskPairStep closes gaps but cuts out the rulings that
 * are still in the masks, and Pg_CombineReducedMasks adds dense print. A ruling that belongs to a
 * picture must therefore have left its mask before the gaps are closed, or it parts the picture.
 */
#include "imaging/bitmap/DirectionalFill.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/pictures/PictureMask.h"

#include <utility>

namespace {

Bitmap closedBothWays(const Bitmap& image, int length) {
    return common(closedV(image, length), closedH(image, length));
}

// Lines of text outside the pictures, on a page of half the middle scale
Bitmap textLines(const Bitmap& page, const Bitmap& pictures) {
    const Bitmap outside = without(page, dilated(pictures, fixedElement(FixedElement::Square3)));
    const Bitmap blocks = closedBothWays(closed(outside, fixedElement(FixedElement::Square4)), 20);
    return connectedTo(dilated(openedH(blocks, 9), fixedElement(FixedElement::Square3)), page, FillMode::Connected4);
}

} // namespace

void Pg_RefineMaskPair(Bitmap& pictures, RulingMasks& rulings) {
    const Strel& square = fixedElement(FixedElement::Square5);
    const Bitmap surroundings = doubled(dilated(halved(pictures), square));
    for (Bitmap* mask : {&rulings.vertical, &rulings.horizontal}) {
        // Pieces that reach beyond the surroundings go back to the mask as a whole; what is left
        // in inside lies within them and goes to the pictures.
        Bitmap inside = std::move(*mask);
        *mask = takeConnected(without(inside, surroundings), inside, FillMode::Connected4);
        add(pictures, inside);
    }
    pictures = closed(pictures, square);
}

void Pg_MaskPairStep(Bitmap& pictures, const RulingMasks& rulings, const Bitmap& text, const PassSettings& settings) {
    const Bitmap lines = text ? eroded(text, fixedElement(FixedElement::Square5)) : blankLike(pictures);
    Bitmap limits = longRuns(inverted(united(pictures, lines)), pictures.width / 2, pictures.height / 2);
    // Text within pictures sets no limit, else it would cut holes into them.
    add(limits, without(lines, pictures));
    add(limits, rulings.horizontal);
    add(limits, rulings.vertical);
    const Bitmap whole = without(closedByBlock(pictures, settings.across(20), settings.down(20)), limits);
    Bm_DirectionalFill(whole, pictures, 3, 2, FillSteps::All, 1);
}

void Pg_CombineReducedMasks(Bitmap& pictures, const Bitmap& large) {
    const Bitmap page = without(halved(large), pictures), ink = united(page, pictures);
    // A piece counts as thick if it has a 2 by 2 block of ink somewhere; lines one pixel thin drop
    // out.
    const Bitmap thick = connectedTo(eroded(ink, fixedElement(FixedElement::Square2)), ink, FillMode::Connected8);
    const Bitmap smallPage = halved(page), smallPictures = halved(pictures);
    const Bitmap text = textLines(smallPage, smallPictures);
    const Bitmap rest = united(without(smallPage, text), smallPictures);
    // Text is taken out a second time, since the closing can run over it again.
    const Bitmap areas = without(closed(rest, fixedElement(FixedElement::Square6)), text);
    const Bitmap dense = common(areas, closedBothWays(halved(thick), 30));
    // Dense areas are reached from the pictures, so print with no picture touching it makes no new
    // one.
    add(pictures, doubled(connectedTo(smallPictures, dense, FillMode::Connected4)));
}

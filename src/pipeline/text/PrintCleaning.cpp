#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/regions/RegionSearch.h"

#include <utility>

namespace {

// Removes components that are nothing but one pixel thin beside a ruling: what its mask left over.
void removeFringes(Bitmap& print, const Bitmap& thick, const Bitmap& nearRulings) {
    const Bitmap rest = without(print, common(without(print, thick), nearRulings));
    print = connectedTo(rest, print, FillMode::Connected8);
}

// Keeps the print that is no thinner than strokes once letters of a line and the rulings are joined.
void removeThin(Bitmap& print, const RulingMasks& rulings, const PassSettings& settings, int widestGap,
                FixedElement stroke) {
    const Bitmap ink = united(print, united(rulings.horizontal, rulings.vertical));
    const Bitmap joined = closedH(closedV(ink, settings.down(4)), widestGap);
    Bitmap cores = united(erodedH(joined, settings.across(3)), erodedV(joined, settings.down(4)));
    add(cores, eroded(joined, fixedElement(stroke)));
    print = common(print, connectedTo(cores, joined, FillMode::Connected8));
}

} // namespace

// Scattered dirt would join up into text. Where most of the ink is in specks it is the print.
Bitmap withoutSpecks(const Bitmap& large) {
    constexpr int longerThanSpecks = 3, mostSpecks = 5;
    const Bitmap cores = united(openedH(large, longerThanSpecks), openedV(large, longerThanSpecks));
    Bitmap print = connectedTo(cores, large, FillMode::Connected8);
    const int64_t ink = Bm_CountPixels(large), specks = ink - Bm_CountPixels(print);
    return mostSpecks * specks < ink ? std::move(print) : copyOf(large);
}

// Specks and creases far from any letter would widen the text, and link its columns.
Bitmap printNearLetters(const Bitmap& large, const PassSettings& settings) {
    constexpr int mostDirt = 5; // times less than all ink: more is small or broken print
    Bitmap print = withoutSpecks(large);
    const Bitmap stems = openedV(print, std::max(settings.down(4), 3)), joined = closedH(print, settings.across(6));
    const Bitmap words = openedH(openedV(joined, std::max(settings.down(2), 3)), settings.across(20)); // in small print
    Bitmap near = common(print, dilatedV(dilatedH(united(stems, words), settings.across(33)), settings.down(7)));
    near = common(print, connectedTo(near, joined, FillMode::Connected8));
    const int64_t ink = Bm_CountPixels(print);
    return mostDirt * (ink - Bm_CountPixels(near)) < ink ? std::move(near) : std::move(print);
}

void Pg_RefineWorkMasks(Bitmap& middle, const RulingMasks& rulings, const PassSettings& settings) {
    const Bitmap nearRulings = united(dilatedV(rulings.horizontal, 3), dilatedH(rulings.vertical, 3));
    removeFringes(middle, openedV(middle, 2), nearRulings);
    removeFringes(middle, openedH(middle, 2), nearRulings);
    removeThin(middle, rulings, settings, settings.across(6), FixedElement::Square2);
    removeThin(middle, rulings, settings, 2 * settings.across(6), FixedElement::Square3);
}

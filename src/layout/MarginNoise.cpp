#include "engine/EngineState.h"
#include "layout/LayoutPasses.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

constexpr int smallArea = 50000;

// Too small for a text, or narrow at the side of the page, or low at its top or foot.
bool maybeNoise(const LaStats& page, const LATextRgn& region) {
    const int sideMargin = std::min(page.pageWidth / 8, 100), endMargin = std::min(page.pageHeight / 12, 127);
    const bool isSmall = region.area() <= smallArea;
    if (region.width() <= 45 || region.height() <= 45) return true;
    if (isSmall && (region.width() <= 150 || region.height() <= 70)) return true;
    if (region.width() <= 100) return region.left <= sideMargin || page.pageWidth - region.right <= sideMargin;
    return isSmall && region.height() <= 70 &&
           (region.top - page.contentTop() < endMargin || page.pageHeight - region.bottom < endMargin);
}

bool isNearMiddle(const LaStats& page, const LATextRgn& region) {
    return region.left > page.pageWidth / 4 && region.right < page.pageWidth * 3 / 4;
}

// A slip has hardly a margin, and a book on the scanner's bed has its edges far from those of the image.
bool isInMargin(const LA& la, const LATextRgn& region) {
    return std::ranges::none_of(la.regions.text, [&](const LATextRgn* text) {
        return text->isWide && !maybeNoise(la.stats, *text) && sharedWidth(*text, region) == region.width();
    });
}

// Clear letters always stay, and whatever stands within the width of the text.
bool isNoise(const LA& la, const LATextRgn& region, const ObjectReading& reading) {
    const LaStats& page = la.stats;
    constexpr int edge = 63, stroke = 2;
    const int margin = page.pageWidth > 80 ? 80 : 0, width = region.width(), height = region.height();
    if (reading.characters < 1) return !isMarkColumn(region) || !isNearMiddle(page, region); // colons hold no letters
    if (reading.solidCharacters >= solidCharactersOfText) return false;
    if (!isInMargin(la, region) && width > height) return false;
    if (height > width * 3 && isInMargin(la, region)) return true;
    if (reading.solidCharacters > 0) return false; // the number of a page or a slide
    if (region.left >= margin && region.right <= page.pageWidth - margin) return false;
    if (width < height * 3 && (region.left < edge || region.right > page.pageWidth - edge)) return true;
    return width <= stroke;
}

} // namespace

void removeMarginNoise(LA& la) {
    constexpr int lowestPage = 636; // what was cut out of a page has no margins
    if (la.stats.pageHeight < lowestPage) return;
    const auto isPiece = [&](const LATextRgn* region) { return maybeNoise(la.stats, *region); };
    for (LATextRgn* region : textsThat(la.regions.text, isPiece)) {
        const std::optional<ObjectReading> reading = la.page.QueryObject(region->id);
        if (!reading || !isNoise(la, *region, *reading)) continue;
        la.page.ExcludeBlock(region->id);
        la.regions.removeText(*region);
    }
}

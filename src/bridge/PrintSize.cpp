#include "bridge/PrintSize.h"

#include "bridge/ImageDoubling.h"
#include "ipshared/ConnectedComponents.h"

#include <algorithm>
#include <vector>

using namespace hostara;

namespace {

// The middle height among all pieces of ink that may be letters; 0 without any.
int usualLetterHeight(BitImage& image) {
    constexpr int lowestLetter = 5, tallestLetter = 200;
    std::vector<int> counts(tallestLetter + 1);
    int total = 0, code;
    const auto count = [&](const FoundComponent& found) {
        if (found.height <= tallestLetter) ++counts[size_t(found.height)], ++total;
        return 0;
    };
    const ImageRows rows{image.rows.data(), image.bytesPerRow, image.width, image.height};
    Ip_BoundBoxes1(Ip_State(), rows, 0, 0, image.width, image.height, 1, lowestLetter, Connectivity::Eight, count,
                   code);
    int height = 0;
    for (int below = 0; 2 * below < total; below += counts[size_t(height)]) ++height;
    return height;
}

PixelRect enlarged(const PixelRect& rect, Enlargement factor) {
    return {rect.left * factor.across, rect.top * factor.down, rect.right * factor.across, rect.bottom * factor.down};
}

}

Enlargement neededEnlargement(BitImage& image) {
    constexpr int smallPrint = 17;
    Enlargement factor;
    int x = image.xDpi, y = image.yDpi;
    for (; 2 * y > 3 * x; x *= 2) factor.across *= 2;
    for (; 2 * x > 3 * y; y *= 2) factor.down *= 2;
    const int height = usualLetterHeight(image) * factor.down;
    if (height > 0 && height <= smallPrint) factor = {2 * factor.across, 2 * factor.down};
    const bool fits = image.width * factor.across <= largestSide && image.height * factor.down <= largestSide;
    return fits ? factor : Enlargement{};
}

Page* enlargedPage(const Page& page, Enlargement factor) {
    BitImage image = page.image;
    for (Enlargement left = factor; left != Enlargement{};) {
        // The coarser direction first: both then smooth the same edges.
        const bool across = left.across >= left.down && left.across > 1,
                   down = left.down >= left.across && left.down > 1;
        image = doubled(image, across, down);
        left = {across ? left.across / 2 : left.across, down ? left.down / 2 : left.down};
    }
    Page* large = newPage(std::move(image));
    if (!large) return nullptr;
    large->languages = page.languages;
    large->characterSets = page.characterSets;
    large->zones = page.zones;
    for (Zone& zone : large->zones) {
        zone.box = enlarged(zone.box, factor);
        for (PixelRect& part : zone.parts) part = enlarged(part, factor);
    }
    return large;
}

void placeOnOriginal(std::span<Letter> letters, Enlargement factor) {
    for (Letter& letter : letters) {
        const int right = (letter.left + letter.width + factor.across - 1) / factor.across;
        const int bottom = (letter.top + letter.height + factor.down - 1) / factor.down;
        letter.left /= factor.across;
        letter.top /= factor.down;
        letter.width = right - letter.left;
        letter.height = bottom - letter.top;
        letter.size /= factor.across;
        letter.baseline = (letter.baseline + factor.down - 1) / factor.down;
    }
}

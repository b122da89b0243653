#include "host/LightRulings.h"

#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>
#include <functional>
#include <span>
#include <utility>
#include <vector>

namespace hostara {

namespace {

// The pixels of an image row by row, or column by column
struct Lines {
    int count, length;
    ptrdiff_t toNext, along; // from a pixel to that of the next line, and to the next of its own
};

struct Ruling {
    int line, first, last;
    int length() const { return last - first; }
};

class RulingSearch {
public:
    RulingSearch(const GreyImage& image, Lines lines, int thickest, int leastApart)
        : pixels_(image.pixels.data()), lines_(lines), thickest_(thickest), leastApart_(leastApart) {}

    // Dark ones, too. A thick one comes as several.
    std::vector<Ruling> find(int leastLength) {
        const int step = 3 * thickest_;
        std::vector<Ruling> rulings;
        std::vector<int> next(size_t(lines_.count)); // place of each line to look at
        const auto follow = [&](int line, int place) {
            if (place < next[size_t(line)] || !isRuled(line, place + step)) return;
            int ruled = 1;
            const int first = endFrom(line, place, -1, ruled), last = endFrom(line, place, 1, ruled);
            if (last - first >= leastLength && 10 * ruled > 9 * (last - first)) rulings.push_back({line, first, last});
            next[size_t(line)] = last / step * step + step;
        };
        // Row by row of the image, also where the lines are columns: a whole row is looked at fast.
        if (lines_.along == 1)
            for (int line = thickest_; line + thickest_ < lines_.count; ++line) {
                const std::span<const uint8_t> isRuled = ruledIn(pixelAt(line, 0), lines_.length);
                for (int place = 0; place + step < lines_.length; place += step)
                    if (isRuled[size_t(place)]) follow(line, place);
            }
        else
            for (int place = 0; place + step < lines_.length; place += step) {
                const std::span<const uint8_t> isRuled =
                    ruledIn(pixelAt(thickest_, place), std::max(lines_.count - 2 * thickest_, 0));
                for (size_t i = 0; i < isRuled.size(); ++i)
                    if (isRuled[i]) follow(int(i) + thickest_, place);
            }
        return rulings;
    }

    int nextRuled(int line, int place) const {
        while (place + 1 < lines_.length && !isRuled(line, place)) ++place;
        return place;
    }

    // The numbers before the lines of a chart pass for a part of these, but each stroke of them is short.
    int solidEnd(const Ruling& ruling, int place, int inwards) const {
        int ruled = 0;
        for (; ruled < thickest_ && place >= ruling.first && place <= ruling.last; place += inwards)
            ruled = isRuled(ruling.line, place) ? ruled + 1 : 0;
        return place - thickest_ * inwards;
    }

private:
    const uint8_t* pixels_;
    Lines lines_;
    int thickest_, leastApart_;
    std::vector<uint8_t> isRuled_;

    const uint8_t* pixelAt(int line, int place) const { return pixels_ + line * lines_.toNext + place * lines_.along; }

    // It is lighter on both sides.
    bool isRuled(int line, int place) const {
        const uint8_t* const pixel = pixelAt(line, place);
        const ptrdiff_t away = thickest_ * lines_.toNext;
        return *pixel + leastApart_ <= std::min(pixel[away], pixel[-away]);
    }

    // Tells of so many pixels beside each other in the image whether they are.
    std::span<const uint8_t> ruledIn(const uint8_t* pixels, int count) {
        isRuled_.resize(size_t(count));
        const uint8_t leastApart = uint8_t(std::min(leastApart_, 255));
        inFastestForm([=, away = thickest_ * lines_.toNext, isRuled = isRuled_.data()] {
            for (int i = 0; i < count; ++i) {
                const uint8_t beside = std::min(pixels[i + away], pixels[i - away]);
                isRuled[i] = uint8_t(std::max(beside, pixels[i]) - pixels[i]) >= leastApart;
            }
        });
        return isRuled_;
    }

    // Other rulings may cross it. Where print does, as on lined paper, it goes on behind each letter, and too little of
    // it is ruled.
    int endFrom(int line, int place, int step, int& ruled) const {
        int end = place, crossed = 0; // by rulings as light as this one
        for (int next = place + step; next >= 0 && next < lines_.length && (next - end) * step <= 2 * thickest_;
             next += step) {
            if (!isRuled(line, next)) {
                crossed += std::abs(*pixelAt(line, next) - *pixelAt(line, end)) < leastApart_;
                continue;
            }
            end = next;
            ruled += 1 + std::exchange(crossed, 0);
        }
        return end;
    }
};

// Boxes of forms for one letter each stand side by side, as wide as each other. Their level sides are no ruling with
// gaps: in each gap there are two upright sides, with white around both.
bool isOfLetterBoxes(const RulingSearch& search, const Ruling& ruling, int thickest, int widestBox, auto isInkAt) {
    const auto partsBoxes = [&](int first, int end) {
        return std::ranges::any_of(std::array{-thickest, thickest}, [&](int away) {
            int edges = 0;
            bool isInk = true;
            for (int place = first - thickest; place < end + thickest; ++place)
                edges += std::exchange(isInk, isInkAt(ruling.line + away, place)) != isInk;
            return edges > 4;
        });
    };
    int narrowest = widestBox, widest = 0, side = ruling.first;
    bool hasGaps = false; // the ruling may begin within a box
    for (int place = ruling.first, next; place <= ruling.last; place = next + 1) {
        next = search.nextRuled(ruling.line, place);
        if (next == place || !partsBoxes(place, next)) continue;
        widest = std::max(widest, place - side);
        if (std::exchange(hasGaps, true)) narrowest = std::min(narrowest, place - side);
        side = next;
    }
    return hasGaps && std::max(widest, ruling.last - side) < std::min(widestBox, narrowest + 2 * thickest);
}

}

void forEachLightRuling(const GreyImage& image, int dpi, int grainOfPaper, const std::function<bool(int, int)>& isInk,
                        const std::function<void(int, int)>& take) {
    constexpr int faintest = 12;
    const int thickest = std::max(dpi / 50, 3), leastApart = std::max(faintest, grainOfPaper);
    RulingSearch levelOnes(image, {image.height, image.width, image.width, 1}, thickest, leastApart),
        uprightOnes(image, {image.width, image.height, 1, image.width}, thickest, leastApart);
    const std::vector<Ruling> level = levelOnes.find(dpi / 4), upright = uprightOnes.find(dpi / 4);
    const auto complete = [=](const RulingSearch& search, std::vector<Ruling> rulings,
                              const std::vector<Ruling>& others, int widestBox, auto isInkAt, auto takePixel) {
        // They would make a dark ruling thicker, and the letters close to it would go with it.
        std::erase_if(rulings, [&](const Ruling& softEdge) {
            int besideInk = 0;
            for (int place = softEdge.first; place <= softEdge.last; ++place)
                besideInk += !isInkAt(softEdge.line, place) &&
                             (isInkAt(softEdge.line - 1, place) || isInkAt(softEdge.line + 1, place));
            return 10 * besideInk > 9 * softEdge.length();
        });
        for (const Ruling& ruling : rulings) {
            const auto meets = [&](const Ruling& other) {
                const auto isNear = [=](int place, const Ruling& one) {
                    return place + 2 * thickest >= one.first && place - 2 * thickest <= one.last;
                };
                // Those around links are shorter together, even where boxes touch.
                return 2 * (ruling.length() + other.length()) >= 3 * dpi && isNear(other.line, ruling) &&
                       isNear(ruling.line, other);
            };
            const auto isPartlyInk = [&] {
                int ink = 0;
                for (int place = ruling.first; place <= ruling.last; ++place) ink += isInkAt(ruling.line, place);
                return (ruling.length() >= dpi ? 8 : 4) * ink > ruling.length(); // short ones may touch a letter
            };
            if (std::ranges::none_of(others, meets) && !isPartlyInk()) continue;
            const int first = search.solidEnd(ruling, ruling.first, 1), last = search.solidEnd(ruling, ruling.last, -1);
            if (widestBox > 0 && isOfLetterBoxes(search, {ruling.line, first, last}, thickest, widestBox, isInkAt))
                continue;
            for (int place = first; place <= last; ++place) takePixel(ruling.line, place);
        }
    };
    complete(
        levelOnes, level, upright, dpi / 3, [&](int y, int x) { return isInk(x, y); },
        [&](int y, int x) { take(x, y); });
    complete(uprightOnes, upright, level, 0, isInk, take);
}

}

#include "host/LightRulings.h"

#include "host/WideOperations.h"

#include <algorithm>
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
        std::ranges::stable_sort(rulings, {}, &Ruling::line);
        return rulings;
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

// With all that go on in the next line: so do thick ones, and those of a tilted page.
struct WholeRuling {
    std::vector<Ruling> parts;
    int first, last;

    int length() const { return last - first; }
};

std::vector<WholeRuling> wholeOnes(const std::vector<Ruling>& rulings) {
    std::vector<WholeRuling> result;
    for (const Ruling& ruling : rulings) { // from line to line
        const auto goesOn = [&](const WholeRuling& whole) {
            for (auto part = whole.parts.rbegin(); part != whole.parts.rend() && part->line >= ruling.line - 1; ++part)
                if (part->first <= ruling.last + 1 && ruling.first <= part->last + 1) return true;
            return false;
        };
        auto whole = std::ranges::find_if(result, goesOn);
        if (whole == result.end()) whole = result.insert(whole, {{}, ruling.first, ruling.last});
        whole->parts.push_back(ruling);
        whole->first = std::min(whole->first, ruling.first);
        whole->last = std::max(whole->last, ruling.last);
    }
    return result;
}

}

void forEachLightRuling(const GreyImage& image, int dpi, int grainOfPaper, const std::function<bool(int, int)>& isInk,
                        const std::function<void(int, int)>& take) {
    constexpr int faintest = 12;
    const int thickest = std::max(dpi / 50, 3), leastApart = std::max(faintest, grainOfPaper);
    RulingSearch levelOnes(image, {image.height, image.width, image.width, 1}, thickest, leastApart),
        uprightOnes(image, {image.width, image.height, 1, image.width}, thickest, leastApart);
    const std::vector<WholeRuling> level = wholeOnes(levelOnes.find(dpi / 4)),
                                   upright = wholeOnes(uprightOnes.find(dpi / 4));
    const auto areClose = [=](const Ruling& one, const Ruling& other) {
        const auto isNear = [=](int place, const Ruling& ruling) {
            return place + 2 * thickest >= ruling.first && place - 2 * thickest <= ruling.last;
        };
        return isNear(other.line, one) && isNear(one.line, other);
    };
    const auto complete = [=](const RulingSearch& search, const std::vector<WholeRuling>& rulings,
                              const std::vector<WholeRuling>& others, auto isInkAt, auto takePixel) {
        for (const WholeRuling& ruling : rulings) {
            const auto meets = [&](const WholeRuling& other) {
                // Those around links are shorter together, even where boxes touch.
                return 2 * (ruling.length() + other.length()) >= 3 * dpi &&
                       std::ranges::any_of(ruling.parts, [&](const Ruling& part) {
                           return std::ranges::any_of(other.parts, std::bind_front(areClose, part));
                       });
            };
            const auto isPartlyInk = [&] {
                int ink = 0, pixels = 0;
                for (const auto& [line, first, last] : ruling.parts) {
                    for (int place = first; place <= last; ++place) ink += isInkAt(line, place);
                    pixels += last - first;
                }
                return (ruling.length() >= dpi ? 8 : 4) * ink > pixels; // short ones may touch a letter
            };
            if (std::ranges::none_of(others, meets) && !isPartlyInk()) continue;
            for (const Ruling& part : ruling.parts) {
                const int last = search.solidEnd(part, part.last, -1);
                for (int place = search.solidEnd(part, part.first, 1); place <= last; ++place)
                    takePixel(part.line, place);
            }
        }
    };
    complete(
        levelOnes, level, upright, [&](int y, int x) { return isInk(x, y); }, [&](int y, int x) { take(x, y); });
    complete(uprightOnes, upright, level, isInk, take);
}

}

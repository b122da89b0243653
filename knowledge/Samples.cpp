/*
 * Makes the samples that letter shapes are learnt from. For each font and letter it draws a random
 * size and resolution, prints, and tries again until the height suits the kind of print. Each
 * print is then scaled to a square pattern and stored with its code, font, proportions and number
 * of pieces.
 */
#include "Samples.h"

#include "Parallel.h"
#include "classify/templates/RasterNormaliser.h"

#include <algorithm>
#include <cmath>

namespace maker {

namespace {

constexpr int attempts = 6; // to get a print of the wanted height

bool hasWantedHeight(const PrintedLetter& letter, PrintKind kind) {
    // Coarse prints may have any height. Normal ones need at least `normalRows` rows, small ones
    // must have fewer.
    if (kind == PrintKind::Coarse) return true;
    return (letter.raster.height >= normalRows) == (kind == PrintKind::Normal);
}

// Moves letters together until they touch, as a heavy print does.
std::optional<PrintedLetter> printTouching(LetterPress& press, const std::u32string& text, Impression how,
                                           RandomNumbers& random) {
    constexpr double step = 0.03, closest = -0.12; // in parts of the em
    const bool hasDot = text.find_first_of(U"ijﬁﬃ") != std::u32string::npos;
    for (double gap = 0; gap >= closest; gap -= step) {
        how.letterGap = gap * how.emSize;
        auto printed = press.print(text, how, random);
        // A dot may stand apart, so text with an i or j may have two pieces, while "rn" must be a
        // single one. If the letters are still apart at the closest gap, there is no print.
        if (printed && printed->pieces <= 1 + hasDot) return printed;
    }
    return std::nullopt;
}

// The sign that fonts have for letters which would run into each other; empty: there is none. What it looks like is up
// to the font: the head of the f often takes the place of the dot.
std::u32string ligatureSign(std::u32string_view text) {
    constexpr std::u32string_view signs[][2] = {{U"fi", U"ﬁ"}, {U"fl", U"ﬂ"}, {U"ffi", U"ﬃ"}, {U"ffl", U"ﬄ"}};
    for (const auto& [letters, sign] : signs)
        if (text == letters) return std::u32string(sign);
    return {};
}

}

Impression impressionOf(PrintKind kind, RandomNumbers& random) {
    // Sizes rise by equal factors: a letter is as likely between 8 and 9 points as a headline between 16 and 18.
    constexpr double points[] = {6, 7, 8, 9, 9, 10, 10, 10, 11, 11, 12, 12, 12, 14, 16, 20, 28};
    // Repeated entries are drawn more often: 300 comes up in three of five cases.
    constexpr int resolutions[] = {200, 240, 300, 300, 300};
    const double size = points[random.below(std::size(points))] * random.between(0.95, 1.05);
    if (kind == PrintKind::Normal) return officePrint(size, resolutions[random.below(std::size(resolutions))], random);
    if (kind == PrintKind::Coarse) return coarsePrint(size, random.below(2) ? 150 : 200, random);
    constexpr int smallResolutions[] = {150, 200, 200, 300};
    return officePrint(size, smallResolutions[random.below(std::size(smallResolutions))], random);
}

std::optional<PrintedLetter> printLetter(LetterPress& press, const LetterToPrint& letter, PrintKind kind,
                                         RandomNumbers& random) {
    // A font that lacks one of the characters gives no print at all, rather than one with a gap or
    // a substitute.
    if (!std::ranges::all_of(letter.text, [&](char32_t one) { return press.has(one); })) return std::nullopt;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        // Each attempt draws a new size and resolution, as the old ones may never give the wanted
        // height.
        Impression how = impressionOf(kind, random);
        if (kind == PrintKind::Small && !letter.touches) how.mostRows = normalRows;
        auto printed =
            letter.touches ? printTouching(press, letter.text, how, random) : press.print(letter.text, how, random);
        if (printed && hasWantedHeight(*printed, kind)) return printed;
    }
    return std::nullopt;
}

Sample sampleOf(const PrintedLetter& letter, uint16_t code, uint16_t font) {
    ByteRaster scaled{patternSide, patternSide, std::vector<uint8_t>(patternSide * patternSide)};
    Rn_Scale(letter.raster, scaled);
    // Scaling to a square loses the proportions, so they are kept here, with 128 for a square. A
    // letter 20 wide and 40 high gives 64, and one twice as wide as high would give 256 and is cut
    // to 255.
    const int aspect = std::min(255, letter.raster.width * 128 / letter.raster.height);
    return {code, font, uint8_t(aspect), uint8_t(std::min(letter.pieces, 255)), patternOf(scaled)};
}

std::vector<Sample> printSamples(const std::vector<FontEntry>& fonts, const std::vector<LetterToPrint>& letters,
                                 PrintKind kind, uint64_t seed) {
    std::vector<std::vector<Sample>> byFont(fonts.size());
    inParallel(int(fonts.size()), [&](int font) {
        LetterPress press(fonts[font]);
        for (const LetterToPrint& letter : letters) {
            // Seeded by font and letter, so that neither the threads nor the other letters of the
            // list influence a print.
            RandomNumbers random(seed + uint64_t(font) * 1000 + letter.code);
            const auto print = [&](const LetterToPrint& form) {
                for (int i = 0; i < form.prints; ++i)
                    if (const auto printed = printLetter(press, form, kind, random))
                        byFont[font].push_back(sampleOf(*printed, letter.code, uint16_t(font)));
            };
            print(letter);
            // The sign is printed in addition to the separate letters and under the same code, so
            // that both forms are learnt as one.
            if (const std::u32string sign = ligatureSign(letter.text); !sign.empty())
                print({letter.code, sign, letter.prints, letter.touches});
        }
    });
    std::vector<Sample> all;
    // Joined by font, so the order does not depend on which thread finishes first.
    for (const std::vector<Sample>& samples : byFont) all.insert(all.end(), samples.begin(), samples.end());
    return all;
}

}

/*
 * Prints the letters of the Cyrillic code page in many fonts, turns each print into zone densities
 * with the number of its class, and trains a small network on them, which is returned as source
 * text. The fonts are worked on in parallel, each filling its own set of examples; the sets are
 * joined afterwards in the order of the fonts.
 */
#include "CyrillicNetworkMaker.h"

#include "NetworkSource.h"
#include "Parallel.h"
#include "Samples.h"
#include "classify/templates/ZoneDensities.h"

#include <sstream>

namespace maker {

namespace {

// The first given layer has one number for each of these 10 units, the second one for each of the
// 6 outputs, so the sizes must stay in step.
constexpr int hiddenUnits = 10;
// These stand; only the weights are learnt.
const std::vector<GivenLayer> givenLayers{{502, {25, -31, 22, -1, -30, -21, -103, 56, 10, -41}},
                                          {1552, {-69, -73, -71, -47, -52, -48}}};
// In the order of the network's outputs; after them comes one for every other letter.
constexpr std::u32string_view classes[] = {U"иИ", U"нНH", U"пП", U"u", U"n"};
constexpr std::u32string_view cursiveForms = U"ип"; // in slanted print they are a u and an n

// п gives 2; б is in no class, so the count runs to the end and gives 5, the last output.
int classOf(char32_t letter) {
    int number = 0;
    for (std::u32string_view letters : classes) {
        if (letters.find(letter) != letters.npos) break;
        ++number;
    }
    return number;
}

void addPrints(LetterPress& press, char32_t letter, int prints, RandomNumbers& random, Examples& examples) {
    for (int i = 0; i < prints; ++i) {
        // One print in four is small: 15 of 60, or 2 of 6.
        const PrintKind kind = i % 4 ? PrintKind::Normal : PrintKind::Small;
        auto printed = press.print(std::u32string(1, letter), impressionOf(kind, random), random);
        if (!printed) continue;
        // Changes the raster itself, so it must come before the densities are taken.
        Cls_Deslant(printed->raster);
        examples.add(Cls_ZoneDensities(printed->raster), classOf(letter));
    }
}

}

Examples cyrillicExamples(const std::vector<FontEntry>& fonts) {
    constexpr int prints = 60, printsOfOthers = 6;
    std::vector<Examples> byFont(fonts.size(), Examples{int(std::tuple_size_v<ZoneDensities>)});
    inParallel(int(fonts.size()), [&](int font) {
        LetterPress press(fonts[size_t(font)]);
        if (!press.has(U'и')) return;
        // A generator for each font, seeded by its number, keeps the prints the same however the
        // threads share out the work.
        RandomNumbers random(77 + uint64_t(font));
        for (int code = '0'; code < 256; ++code) {
            const char32_t letter = unicodeOf(Script::Cyrillic, uint8_t(code));
            if (!letter || !press.has(letter)) continue;
            // The shapes would be those of u and n, but filed under the classes of и and п.
            if (fonts[size_t(font)].slanted && cursiveForms.find(letter) != cursiveForms.npos) continue;
            const bool isOther = classOf(letter) == int(std::size(classes));
            addPrints(press, letter, isOther ? printsOfOthers : prints, random, byFont[size_t(font)]);
        }
    });
    // The number of inputs comes from the first font, so the list of fonts must not be empty.
    Examples all{byFont.front().inputs};
    for (const Examples& examples : byFont)
        for (int i = 0; i < examples.count(); ++i) all.add(examples.example(i), examples.classes[size_t(i)]);
    return all;
}

std::string cyrillicWeights(const std::vector<FontEntry>& fonts) {
    const int outputs = int(std::size(classes)) + 1;
    const Network network = trainNetwork(
        cyrillicExamples(fonts), {.hidden = hiddenUnits, .outputs = outputs, .passes = 60, .given = givenLayers});
    return sourceOf(network, "Made by \"make_letters CyrillicWeights.h\".");
}

}

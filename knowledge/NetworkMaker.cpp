/*
 * Prints letters, digits and accents in many fonts, turns each picture into features and trains
 * small networks on them. The example makers differ in what they print and under which code, but
 * share one routine that prints font by font, numbers the codes as classes and collects the
 * examples. Training knows only class numbers, so the list of codes is put into the network
 * afterwards. Seeds are fixed numbers, so that the same fonts can give the same examples again.
 */
#include "NetworkMaker.h"

#include "ConfidenceNetwork.h"
#include "Parallel.h"
#include "ShapeMaker.h"
#include "classify/templates/CharFeatures.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>

namespace maker {

namespace {

// A picture under the code that the network shall answer with.
using Show = std::function<void(const ByteRaster& picture, int code)>;
using PrintForFont = std::function<void(LetterPress&, uint64_t seed, const Show&)>;

// Classes are numbered by code, so that the same codes make the same network.
CodedExamples printExamples(const std::vector<FontEntry>& fonts, uint64_t seed, const PrintForFont& print) {
    struct Shown {
        CharFeatureVector features;
        int code;
    };
    std::vector<std::vector<Shown>> byFont(fonts.size());
    // Each font has its own press, seed and list, so no two threads write to the same place. With
    // a seed of 501, font 2 starts from 2501.
    inParallel(int(fonts.size()), [&](int font) {
        LetterPress press(fonts[size_t(font)]);
        print(press, seed + uint64_t(font) * 1000, [&](const ByteRaster& picture, int code) {
            CharFeatureVector features;
            // A picture that yields no features is left out, so a class may end up with fewer
            // examples than were printed.
            if (Cls_ComputeCharFeatures(picture, features)) byFont[size_t(font)].push_back({features, code});
        });
    });

    std::map<int, int> classes;
    for (const std::vector<Shown>& shown : byFont)
        for (const Shown& one : shown) classes[one.code] = 0;
    CodedExamples result{{featureCount}};
    // The map runs by rising code and closes gaps: codes 0, 4 and 7 become classes 0, 1 and 2. A
    // code without a single example gets no output.
    for (auto& [code, number] : classes) {
        number = int(result.codes.size());
        result.codes.push_back(uint16_t(code));
    }
    // Joined in the order of the fonts, not in the order in which threads finish, because training
    // depends on the order of its examples.
    for (const std::vector<Shown>& shown : byFont)
        for (const Shown& one : shown) {
            std::array<int16_t, featureCount> input;
            // A feature of 255 becomes 510, which stays within the 0 to 512 that the trainer
            // expects.
            std::ranges::transform(one.features, input.begin(), [](uint8_t feature) { return int16_t(2 * feature); });
            result.examples.add(input, classes[one.code]);
        }
    return result;
}

Network trained(const CodedExamples& coded, int hidden, int passes, float decay = 0) {
    Network network = trainNetwork(
        coded.examples, {.hidden = hidden, .outputs = int(coded.codes.size()), .passes = passes, .decay = decay});
    // Class k was made from entry k of the list, and class k is output k, so the list fits as it
    // stands.
    network.codes = coded.codes;
    return network;
}

// The place in its accent group, as the network answers it. It does not tell a breve from a caron.
int accentOf(const CharInfo& record, const CharacterBook& book) {
    constexpr int breve = 3, caron = 4, cedilla = 5, ogonek = 10;
    const auto group = std::ranges::find(book.accentGroups, record.lookAlikeKey, &ConfusionEntry::key);
    if (!record.lookAlikeKey || group == book.accentGroups.end()) return 0;
    const auto place = std::ranges::find(group->members, record.code);
    if (place == std::end(group->members)) return 0;
    // Counted from 1, as 0 means no accent. The third member gives 3, a breve, which is answered
    // as 4.
    const int accent = int(place - group->members) + 1;
    if (accent == cedilla || accent == ogonek) return 0; // nothing above the letter
    return accent == breve ? caron : accent;
}

}

CodedExamples accentExamples(Script script, const CharacterBook& book, const std::vector<FontEntry>& fonts) {
    // Most letters on a page are plain: the network must know them best, where it could see an accent in them.
    constexpr int prints = 12, printsOfPlain = 4, printsOfBases = 48;
    return printExamples(fonts, 501, [&](LetterPress& press, uint64_t seed, const Show& show) {
        RandomNumbers random(seed);
        for (const CharInfo& record : book.records) {
            if (!(record.flags & Char::Letter) || record.code >= firstLigature) continue;
            const char32_t letter = unicodeOf(script, uint8_t(record.code));
            if (!press.has(letter)) continue;
            const int accent = accentOf(record, book);
            const bool isBase = std::ranges::count(book.accentGroups, record.code, &ConfusionEntry::key);
            // A letter that is the key of an accent group gets 48 tries, one with an accent 12,
            // any other 4. A print that fails uses up its try.
            for (int i = 0; i < (isBase ? printsOfBases : accent ? prints : printsOfPlain); ++i) {
                const auto printed =
                    press.print(std::u32string(1, letter), impressionOf(PrintKind::Normal, random), random);
                if (!printed) continue;
                if (const std::optional<ByteRaster> upperPart = Cls_TrimCharRaster(printed->raster))
                    show(*upperPart, accent);
            }
        }
    });
}

CodedExamples digitExamples(const std::vector<FontEntry>& fonts) {
    constexpr int prints = 40;
    return printExamples(fonts, 502, [&](LetterPress& press, uint64_t seed, const Show& show) {
        RandomNumbers random(seed);
        for (char32_t digit = U'0'; digit <= U'9'; ++digit)
            for (int i = 0; i < prints; ++i)
                if (const auto printed =
                        press.print(std::u32string(1, digit), impressionOf(PrintKind::Normal, random), random))
                    show(printed->raster, int(digit));
    });
}

CodedExamples letterExamples(Script script, PrintKind kind, const std::vector<FontEntry>& fonts) {
    const std::vector<LetterToPrint> letters = lettersToLearn(script, kind);
    return printExamples(fonts, 503 + uint64_t(kind), [&](LetterPress& press, uint64_t seed, const Show& show) {
        for (const LetterToPrint& letter : letters) {
            // Seeded by letter, so that a changed number of prints for one letter leaves the
            // pictures of the others as they are.
            RandomNumbers random(seed + letter.code);
            for (int i = 0; i < 2 * letter.prints; ++i)
                if (const auto printed = printLetter(press, letter, kind, random))
                    show(printed->raster, learntCode(script, letter.code));
        }
    });
}

ShapeNetworks makeNetworks(Script script, const CharacterBook& book, const std::vector<FontEntry>& fonts) {
    ShapeNetworks networks;
    networks.confidence = confidenceNetwork();
    networks.accents = trained(accentExamples(script, book, fonts), 60, 20);
    networks.digits = trained(digitExamples(fonts), 40, 20, 0.5F); // it overrules the templates: only when it is sure
    networks.smallLetters = trained(letterExamples(script, PrintKind::Small, fonts), 100, 20);
    networks.letters = trained(letterExamples(script, PrintKind::Normal, fonts), 120, 15);
    return networks;
}

}

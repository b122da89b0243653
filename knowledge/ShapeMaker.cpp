#include "ShapeMaker.h"

#include "NetworkMaker.h"
#include "Pictures.h"

#include <algorithm>

namespace maker {

namespace {

constexpr uint64_t seeds[] = {11, 22, 33}; // by PrintKind

bool isAccentedOrSign(char32_t letter) { return letter >= 0x80; }

Usage usageOf(Script script, int code) {
    constexpr std::u32string_view frequent = U"abcdefghiklmnoprstuvwy", rareSigns = U"`~^|\\{}[]<>_@#;*$%&+=!";
    if (code >= firstLigature) return Usage::Rare;
    const char32_t letter = unicodeOf(script, uint8_t(code));
    if (letter >= 0x80 && (script == Script::Greek || script == Script::Cyrillic))
        return isSmall(letter) ? Usage::Frequent : isCapital(letter) ? Usage::Common : Usage::Rare;
    if (frequent.find(letter) != std::u32string_view::npos) return Usage::Frequent;
    return letter >= 0x80 || rareSigns.find(letter) != std::u32string_view::npos ? Usage::Rare : Usage::Common;
}

}

std::vector<LetterToPrint> lettersToLearn(Script script, PrintKind kind) {
    const int prints = kind == PrintKind::Normal ? 14 : 10, rarePrints = 5;
    const CharacterBook book = describeCharacters(script, alphabetOf(script), {});
    std::vector<LetterToPrint> letters;
    for (const CharInfo& record : book.records) {
        if (!(record.flags & Char::Enabled) || record.code < ' ') continue;
        if (record.code >= firstLigature) {
            letters.push_back({uint16_t(record.code), ligatures()[size_t(record.code - firstLigature)], rarePrints});
            continue;
        }
        const char32_t letter = unicodeOf(script, uint8_t(record.code));
        const bool isOwnScript = script == Script::Greek || script == Script::Cyrillic;
        letters.push_back({uint16_t(record.code), std::u32string(1, letter),
                           isAccentedOrSign(letter) && !isOwnScript ? rarePrints : prints});
    }
    return letters;
}

int learntCode(Script script, int code) {
    return code >= firstLigature ? code : codeOf(script, pictureOf(script, unicodeOf(script, uint8_t(code))));
}

ShapeKnowledge makeShapes(Script script, const std::vector<FontEntry>& allFonts) {
    std::vector<FontEntry> fonts = fontsFor(allFonts, FontUse::Train);
    if (script == Script::Greek)
        for (const FontEntry& font : fontsFor(allFonts, FontUse::TrainGreek)) fonts.push_back(font);

    ShapeKnowledge knowledge;
    knowledge.characters = describeCharacters(script, alphabetOf(script), measureLetters(script, fonts));
    const TemplateRules rules{[&](int code) { return usageOf(script, code); }};
    for (PrintKind kind : {PrintKind::Normal, PrintKind::Small, PrintKind::Coarse}) {
        const auto print = [&](std::vector<LetterToPrint> letters, uint64_t seed) {
            std::vector<Sample> samples = printSamples(fonts, letters, kind, seed);
            for (Sample& sample : samples) sample.code = uint16_t(learntCode(script, sample.code));
            return samples;
        };
        std::vector<LetterToPrint> letters = lettersToLearn(script, kind), fewer = letters;
        for (LetterToPrint& letter : fewer) letter.prints = (letter.prints + 1) / 2;
        const uint64_t seed = seeds[int(kind)];
        knowledge.templates[size_t(kind)] = makeTemplates(print(letters, seed), print(fewer, ~seed), fonts, rules);
    }

    knowledge.networks = makeNetworks(script, knowledge.characters, fonts);
    return knowledge;
}

}

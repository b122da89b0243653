/*
 * Learns what one script needs: makeShapes picks the training fonts, measures the letters, makes a
 * template table for each PrintKind and then the networks from the same fonts. For a table,
 * makeTable prints letters twice, as samples to learn from and as trials to test on, and hands
 * both to makeTemplates. The engine's own signs go through a second pass, with the letter samples
 * as rivals. Samples carry the code from learntCode, which can differ from the code of the
 * character that was printed.
 */
#include "ShapeMaker.h"

#include "NetworkMaker.h"
#include "Pictures.h"
#include "ShapeSets.h"
#include "TemplateOrder.h"

#include <algorithm>

namespace maker {

namespace {

constexpr uint64_t seeds[] = {11, 22, 33}; // by PrintKind

// The most frequent ones, without those that look like another letter: rn, cl, li, ri, vv.
constexpr std::u32string_view touchingPairs[] = {
    U"th", U"he", U"an", U"er", U"re", U"on", U"at", U"nd", U"st", U"es", U"en", U"of", U"te", U"ed", U"or", U"ti",
    U"as", U"ha", U"ar", U"le", U"ou", U"ng", U"al", U"ve", U"ry", U"ra", U"rv", U"ta", U"tt", U"ty", U"ft", U"wa",
    U"we", U"ma", U"me", U"mi", U"em", U"um", U"un", U"us", U"ut", U"tr", U"ea", U"se", U"de", U"ro", U"ca", U"ec",
    U"ze", U"iz", U"ct", U"rs", U"rt", U"ke", U"ye", U"ay", U"ow", U"av", U"co", U"oo", U"ee", U"ss", U"00", U"11"};

bool isOwnScript(Script script) { return script == Script::Greek || script == Script::Cyrillic; }

// Accented letters are frequent but in the Western languages, which English is read with.
bool isFrequentlyPrinted(Script script, char32_t letter) {
    // Greek and Cyrillic print everything often, signs too. Elsewhere é gets the full number of
    // prints in Central but only the rare number in Western.
    const bool isLetter = isSmall(letter) || isCapital(letter);
    return letter < 0x80 || isOwnScript(script) || (isLetter && script != Script::Western);
}

// Other forms that some fonts give a letter, where they are characters of their own.
constexpr std::pair<char32_t, char32_t> otherForms[] = {
    {U'θ', U'ϑ'}, {U'φ', U'ϕ'}, {U'κ', U'ϰ'}, {U'≤', U'⩽'}, {U'≥', U'⩾'}};

// The other form is learnt under the usual letter's code, so ϑ is read as θ. Each form gets the
// full number of prints.
void addForms(std::vector<LetterToPrint>& letters, int code, char32_t letter, int prints) {
    letters.push_back({uint16_t(code), std::u32string(1, letter), prints});
    for (const auto& [usual, other] : otherForms)
        if (letter == usual) letters.push_back({uint16_t(code), std::u32string(1, other), prints});
}

Usage usageOf(Script script, int code) {
    // The order of the tests matters. In Greek and Cyrillic a Latin letter is rare, a small one of
    // their own frequent and a capital common. Otherwise é is common in Central but falls through
    // to rare in Western, while digits and letters such as q end up common.
    constexpr std::u32string_view frequent = U"abcdefghiklmnoprstuvwy", rareSigns = U"`~^|\\{}[]<>_@#;*$%&+=!";
    if (code >= firstLigature) return Usage::Rare;
    const char32_t letter = unicodeOf(script, uint8_t(code));
    const bool isLetter = isSmall(letter) || isCapital(letter);
    if (isOwnScript(script) && isLetter)
        return letter < 0x80 ? Usage::Rare : isSmall(letter) ? Usage::Frequent : Usage::Common;
    if (letter >= 0x80 && isLetter && script != Script::Western) return Usage::Common;
    if (frequent.find(letter) != std::u32string_view::npos) return Usage::Frequent;
    return letter >= 0x80 || rareSigns.find(letter) != std::u32string_view::npos ? Usage::Rare : Usage::Common;
}

// Those that the engine has beside the code page.
std::vector<LetterToPrint> ownSigns(Script script, int prints) {
    // Codes from the space on belong to lettersToLearn, which skips those below, so no code is
    // learnt in both passes. A code without a character gives 0 and is passed over.
    std::vector<LetterToPrint> signs;
    for (int code = firstSign; code < ' '; ++code)
        if (const char32_t sign = unicodeOf(script, uint8_t(code))) addForms(signs, code, sign, prints);
    return signs;
}

}

std::vector<LetterToPrint> lettersToLearn(Script script, PrintKind kind) {
    const int prints = kind == PrintKind::Normal ? 14 : 10, rarePrints = 5;
    const CharacterBook book = describeCharacters(script, alphabetOf(script), {});
    std::vector<LetterToPrint> letters;
    for (const CharInfo& record : book.records) {
        if (!(record.flags & Char::Enabled) || record.code < ' ') continue;
        if (record.code >= firstLigature) {
            // Ligatures are looked up by their distance from firstLigature; from firstTouchingPair
            // on they are printed with their letters touching.
            letters.push_back({uint16_t(record.code), ligatures()[size_t(record.code - firstLigature)], rarePrints,
                               record.code >= firstTouchingPair});
            continue;
        }
        const char32_t letter = unicodeOf(script, uint8_t(record.code));
        if (hasAccentInFront(letter)) continue;
        addForms(letters, record.code, letter, isFrequentlyPrinted(script, letter) ? prints : rarePrints);
    }
    return letters;
}

// Characters for which pictureOf gives the same letter get one code and are learnt together.
// Ligature codes do not fit the byte that unicodeOf takes, so they are returned as they are.
int learntCode(Script script, int code) {
    return code >= firstLigature ? code : codeOf(script, pictureOf(script, unicodeOf(script, uint8_t(code))));
}

std::vector<Template> makeTable(Script script, PrintKind kind, const std::vector<FontEntry>& fonts) {
    const auto print = [&](const std::vector<LetterToPrint>& letters, uint64_t seed) {
        std::vector<Sample> samples = printSamples(fonts, letters, kind, seed);
        // noCharacter is 2, which learntCode would take for a place in the code page.
        for (Sample& sample : samples)
            if (sample.code != noCharacter) sample.code = uint16_t(learntCode(script, sample.code));
        return samples;
    };
    const std::vector<LetterToPrint> letters = lettersToLearn(script, kind);
    std::vector<LetterToPrint> trials = letters;
    // Half as many, rounded up: 14 prints become 7, and 5 become 3.
    for (LetterToPrint& letter : trials) letter.prints = (letter.prints + 1) / 2;
    // Letters that touch must not be taken for one.
    constexpr int printsOfPairs = 3;
    for (std::u32string_view pair : touchingPairs) trials.push_back({noCharacter, std::u32string(pair), printsOfPairs});
    const uint64_t seed = seeds[int(kind)];
    const TemplateRules rules{[&](int code) { return usageOf(script, code); }};
    const std::vector<Sample> samples = print(letters, seed);
    // The inverted seed gives the trials other impressions than the samples, so templates are
    // tested on prints that they were not made from.
    std::vector<Sample> trialSamples = print(trials, ~seed);
    std::vector<Template> templates = makeTemplates(samples, {}, trialSamples, fonts, rules);

    // Hardly a page has these, so they are learnt last and keep away from all others. The networks never see them.
    constexpr int printsOfSigns = 10;
    // The letter samples limit how far the signs reach but give no templates here. The trials now
    // hold letters, touching pairs and signs, so a sign that takes a letter's print is pulled in
    // as well.
    const std::vector<Sample> signs = print(ownSigns(script, printsOfSigns), seed);
    std::ranges::copy(print(ownSigns(script, printsOfSigns / 2), ~seed), std::back_inserter(trialSamples));
    std::ranges::copy(makeTemplates(signs, samples, trialSamples, fonts, rules), std::back_inserter(templates));
    putAlikeTogether(templates);
    return templates;
}

ShapeKnowledge makeShapes(Script script, const std::vector<FontEntry>& allFonts) {
    std::vector<FontEntry> fonts = fontsFor(allFonts, FontUse::Train);
    if (script == Script::Greek)
        for (const FontEntry& font : fontsFor(allFonts, FontUse::TrainGreek)) fonts.push_back(font);

    ShapeKnowledge knowledge;
    knowledge.characters = describeCharacters(script, alphabetOf(script), measureLetters(script, fonts));
    for (PrintKind kind : {PrintKind::Normal, PrintKind::Small, PrintKind::Coarse})
        knowledge.templates[size_t(kind)] = makeTable(script, kind, fonts);
    knowledge.networks = makeNetworks(script, knowledge.characters, fonts);
    return knowledge;
}

}

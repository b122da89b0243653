/*
 * Translates between Unicode and the engine's one-byte codes. The pages are read through iconv at
 * the first request and kept as tables of 256 letters, in which 0 marks a code without a
 * character; lookups in both directions go through pageOf. Questions of case go to one fixed
 * locale, so the language settings of the process don't alter the answers.
 */
#include "CodePage.h"

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

#include <iconv.h>
#include <locale.h>
#include <wctype.h>

namespace maker {

namespace {

using Page = std::array<char32_t, 256>;

constexpr std::u32string_view engineSigns = U"≠≤≥", fractions = U"¼½";

Page readPage(Script script) {
    const std::string name = "CP" + std::to_string(int(script));
    const iconv_t converter = iconv_open("UTF-32LE", name.c_str());
    if (converter == iconv_t(-1)) throw std::runtime_error("iconv does not know " + name);
    Page page{};
    for (int code = ' '; code < 256; ++code) {
        char from = char(code);
        char* input = &from;
        char32_t letter = 0;
        auto output = reinterpret_cast<char*>(&letter);
        size_t inputLeft = 1, outputLeft = sizeof letter;
        // A code that iconv refuses keeps its 0.
        if (iconv(converter, &input, &inputLeft, &output, &outputLeft) != size_t(-1)) page[code] = letter;
        // Puts the converter back in its initial state, so that a refused code can't affect the
        // next one.
        iconv(converter, nullptr, nullptr, nullptr, nullptr);
    }
    iconv_close(converter);
    std::ranges::copy(engineSigns, page.begin() + firstSign);
    // Page 1252 has both fractions itself, so 0x17 and 0x18 stay 0 there; 1251 has neither and
    // gets both.
    for (size_t i = 0; i < fractions.size(); ++i)
        if (std::ranges::find(page, fractions[i]) == page.end()) page[firstFraction + i] = fractions[i];
    return page;
}

const Page& pageOf(Script script) {
    // The first call reads all six pages, whichever is asked for, and other threads wait until
    // they are ready. If a page fails, the exception passes to the caller and the next call tries
    // again.
    static const std::map<Script, Page> pages = [] {
        std::map<Script, Page> all;
        for (Script script :
             {Script::Western, Script::Central, Script::Turkish, Script::Baltic, Script::Greek, Script::Cyrillic})
            all[script] = readPage(script);
        return all;
    }();
    return pages.at(script);
}

locale_t unicodeLocale() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!locale) throw std::runtime_error("the locale C.UTF-8 is missing");
    return locale;
}

}

char32_t unicodeOf(Script script, uint8_t code) { return pageOf(script)[code]; }

uint8_t codeOf(Script script, char32_t letter) {
    const Page& page = pageOf(script);
    // Starts at 1, since 0 is the answer for a missing letter.
    for (int code = 1; code < 256; ++code)
        if (page[code] == letter) return uint8_t(code);
    return 0;
}

char32_t otherCaseOf(char32_t letter) {
    const auto capital = char32_t(towupper_l(wint_t(letter), unicodeLocale()));
    const auto small = char32_t(towlower_l(wint_t(letter), unicodeLocale()));
    // ä gives Ä and Ä gives ä; a 5, which neither function changes, gives 0.
    if (capital != letter) return capital;
    return small != letter ? small : 0;
}

char32_t otherCaseOf(Script script, char32_t letter) {
    constexpr std::pair<char32_t, char32_t> turkish[] = {{U'i', U'İ'}, {U'İ', U'i'}, {U'I', U'ı'}, {U'ı', U'I'}};
    // Must come before the general rule, which would pair i with I.
    if (script == Script::Turkish)
        for (const auto& [one, other] : turkish)
            if (letter == one) return other;
    return otherCaseOf(letter);
}

bool isCapital(char32_t letter) { return char32_t(towlower_l(wint_t(letter), unicodeLocale())) != letter; }

bool isSmall(char32_t letter) {
    // A letter without a capital, such as ß, counts as small. The locale takes ª and º for
    // alphabetic, so they are excluded by name.
    return !isCapital(letter) && iswalpha_l(wint_t(letter), unicodeLocale()) && letter != U'ª' && letter != U'º';
}

std::u32string fromUtf8(std::string_view text) {
    std::u32string result;
    for (size_t i = 0; i < text.size();) {
        const auto first = uint8_t(text[i]);
        // A byte from 0x80 to 0xBF can't begin a character and gets length 0.
        const int length = first < 0x80 ? 1 : first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 0;
        if (!length || i + length > text.size()) throw std::runtime_error("text is not UTF-8");
        // Keeps the bits behind the length mark: é is C3 A9, so C3 & 1F leaves 3, and 3 << 6 | 29
        // (all in hexadecimal but the 6) makes E9.
        char32_t letter = length == 1 ? first : first & (0x7F >> length);
        for (int k = 1; k < length; ++k) {
            if ((text[i + k] & 0xC0) != 0x80) throw std::runtime_error("text is not UTF-8");
            letter = letter << 6 | (text[i + k] & 0x3F);
        }
        result += letter;
        i += length;
    }
    return result;
}

std::string inCodePage(Script script, std::u32string_view text) {
    std::string result;
    for (char32_t letter : text)
        if (const uint8_t code = codeOf(script, letter)) result += char(code);
    return result;
}

}

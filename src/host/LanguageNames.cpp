/*
 * Translates between the numbers of languages, their English names and the tags for documents. One
 * table serves all directions and is searched from its start, since it is short. Numbers without
 * an entry are still accepted and are shown as digits.
 */
#include "host/LanguageNames.h"

#include "host/HostPage.h"

#include <algorithm>
#include <charconv>

namespace hostara {

namespace {

// Names must be in small letters without blanks, or languageNumber never finds them.
struct NamedLanguage {
    const char* name;
    int number;
    const char* tag;
};

// The languages that have a word list. Others are known by number alone.
constexpr NamedLanguage languages[] = {
    {"english", 0, "en"},  {"german", 1, "de"},  {"french", 2, "fr"},  {"dutch", 3, "nl"},      {"norwegian", 4, "no"},
    {"swedish", 5, "sv"},  {"finnish", 6, "fi"}, {"danish", 7, "da"},  {"portuguese", 9, "pt"}, {"spanish", 10, "es"},
    {"italian", 13, "it"}, {"greek", 15, "el"},  {"polish", 16, "pl"}, {"czech", 17, "cs"},     {"hungarian", 19, "hu"},
    {"turkish", 24, "tr"}, {"russian", 36, "ru"}};

}

std::optional<int> languageNumber(std::string_view text) {
    std::string name(text);
    std::erase(name, ' ');
    for (char& c : name) // in Turkish locales, std::tolower leaves an I as it is
        if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
    for (const NamedLanguage& language : languages)
        if (name == language.name) return language.number;
    // What is no name must be a number as a whole, from 0 to 124. "1 3" has become "13" and gives
    // 13; "125", "13x" and an empty text give nothing.
    int number = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    const bool isNumber = error == std::errc() && end == name.data() + name.size();
    return isNumber && number >= 0 && number < languageCount ? std::optional(number) : std::nullopt;
}

std::string languageTag(const Page& page) {
    std::string tag;
    for (int number = 0; number < languageCount; number++) {
        if (page.languages[size_t(number)] != 1) continue;
        const auto* language = std::ranges::find(languages, number, &NamedLanguage::number);
        // A tag that is already there means that this is the second enabled language. One without
        // an entry also ends the search with an empty answer.
        if (!tag.empty() || language == std::end(languages)) return {};
        tag = language->tag;
    }
    return tag;
}

std::string languageName(int number) {
    const auto* language = std::ranges::find(languages, number, &NamedLanguage::number);
    return language == std::end(languages) ? std::to_string(number) : language->name;
}

std::string languageNames() {
    std::string names;
    // The first name is made a string because two plain character pointers cannot be added.
    for (const NamedLanguage& language : languages) names += (names.empty() ? "" : ", ") + std::string(language.name);
    return names;
}

}

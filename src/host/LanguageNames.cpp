#include "host/LanguageNames.h"

#include "host/HostPage.h"

#include <algorithm>
#include <cctype>
#include <charconv>

namespace hostara {

namespace {

struct NamedLanguage {
    const char* name;
    int number;
};

// The languages that have a word list. Others are known by number alone.
constexpr NamedLanguage languages[] = {
    {"english", 0}, {"german", 1}, {"french", 2},     {"dutch", 3},    {"norwegian", 4}, {"swedish", 5},
    {"finnish", 6}, {"danish", 7}, {"portuguese", 9}, {"spanish", 10}, {"italian", 13},  {"greek", 15},
    {"polish", 16}, {"czech", 17}, {"hungarian", 19}, {"turkish", 24}, {"russian", 36}};

}

std::optional<int> languageNumber(std::string_view text) {
    std::string name(text);
    std::erase(name, ' ');
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
    for (const NamedLanguage& language : languages)
        if (name == language.name) return language.number;
    int number = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    const bool isNumber = error == std::errc() && end == name.data() + name.size();
    return isNumber && number >= 0 && number < languageCount ? std::optional(number) : std::nullopt;
}

std::string languageNames() {
    std::string names;
    for (const NamedLanguage& language : languages) names += (names.empty() ? "" : ", ") + std::string(language.name);
    return names;
}

}

#include "bridge/WordSearchPartner.h"

#include "bridge/PageLanguages.h"
#include "lines/search/WordSearch.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

using namespace hostara;

namespace {

// What print confuses, in both directions.
constexpr std::pair<std::string_view, std::string_view> lookAlikes[] = {
    {"rn", "m"}, {"cl", "d"}, {"ri", "n"}, {"li", "h"}, {"c", "e"}, {"e", "o"}, {"a", "o"}, {"a", "s"}, {"l", "i"},
    {"l", "t"},  {"f", "t"},  {"f", "l"},  {"i", "j"},  {"u", "n"}, {"h", "b"}, {"v", "y"}, {"g", "q"}, {"n", "r"},
    {"I", "l"},  {"O", "C"},  {"H", "F"},  {"B", "E"},  {"1", "l"}, {"0", "o"}, {"5", "s"}, {"r", "t"}};

std::u16string unicodeOf(const std::string& text) {
    std::u16string characters;
    for (const char code : text)
        if (char16_t character; toUnicode(pageLanguages().codePage, uint8_t(code), character)) characters += character;
    return characters;
}

// The word itself when it is listed; else all listed words that differ in a single place where letters look alike.
std::vector<std::string> findAlike(const SearchRequest& request, const Page& page, WordChecker& words) {
    constexpr size_t longest = 30;
    const std::string& word = request.text;
    const auto isKnown = [&](const std::string& text) {
        return words.find(page, 0, unicodeOf(request.halves.before + text + request.halves.after)) >= 0;
    };
    if (word.size() > longest) return {};
    if (isKnown(word)) return {word};
    std::vector<std::string> found;
    for (const auto& [one, other] : lookAlikes)
        for (const auto& [from, to] : {std::pair{one, other}, std::pair{other, one}})
            for (size_t place = word.find(from); place != std::string::npos; place = word.find(from, place + 1)) {
                std::string changed = word;
                changed.replace(place, from.size(), to);
                if (isKnown(changed)) found.push_back(std::move(changed));
            }
    return found;
}

} // namespace

WordSearchPartner::WordSearchPartner(const Page& page, WordChecker* words) {
    if (!words) return;
    Wd_SetSearchPartner([&page, words](const SearchRequest& request) -> std::vector<std::string> {
        try {
            return findAlike(request, page, *words);
        } catch (...) { // the host's fault is not the page's
            return {};
        }
    });
}

WordSearchPartner::~WordSearchPartner() { Wd_SetSearchPartner({}); }

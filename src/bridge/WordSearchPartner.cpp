#include "bridge/WordSearchPartner.h"

#include "lines/search/WordSearch.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

using namespace hostara;

namespace {

// What print confuses, in both directions.
constexpr std::pair<std::string_view, std::string_view> lookAlikes[] = {
    {"rn", "m"}, {"cl", "d"}, {"ri", "n"}, {"li", "h"}, {"c", "e"}, {"e", "o"}, {"a", "o"}, {"a", "s"}, {"l", "i"},
    {"l", "t"},  {"f", "t"},  {"f", "l"},  {"i", "j"},  {"u", "n"}, {"h", "b"}, {"v", "y"}, {"g", "q"}, {"n", "r"},
    {"I", "l"},  {"O", "C"},  {"H", "F"},  {"B", "E"},  {"1", "l"}, {"0", "o"}, {"5", "s"}, {"r", "t"}};

bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// The one listed word that differs in a single place where letters look alike.
std::optional<std::string> findAlike(const std::string& word, const Page& page, WordChecker& words) {
    constexpr size_t shortest = 5, longest = 30; // too many short words are like one another
    const auto begin = std::ranges::find_if(word, isLetter);
    const auto end = std::find_if(word.rbegin(), word.rend(), isLetter).base();
    if (begin >= end) return {};
    const std::string before(word.begin(), begin), core(begin, end), after(end, word.end());
    const auto isKnown = [&](const std::string& text) {
        return words.find(page, 0, std::u16string(text.begin(), text.end())) >= 0;
    };
    const bool isPlain = std::ranges::all_of(core, [](char c) { return isLetter(c) || (c >= '0' && c <= '9'); });
    if (!isPlain || core.size() < shortest || core.size() > longest || isKnown(core)) return {};
    std::optional<std::string> found;
    for (const auto& [one, other] : lookAlikes) {
        for (const auto& [from, to] : {std::pair{one, other}, std::pair{other, one}}) {
            for (size_t place = core.find(from); place != std::string::npos; place = core.find(from, place + 1)) {
                std::string changed = core;
                changed.replace(place, from.size(), to);
                if (!std::ranges::all_of(changed, isLetter) || !isKnown(changed)) continue;
                if (found && *found != changed) return {};
                found = changed;
            }
        }
    }
    if (found) found = before + *found + after;
    return found;
}

} // namespace

WordSearchPartner::WordSearchPartner(const Page& page, WordChecker* words) {
    if (!words) return;
    Wd_SetSearchPartner([&page, words](const WordString& string) -> std::optional<std::string> {
        std::string word;
        for (const SearchedCharacter& character : string) {
            if (character.code < ' ' || character.code > '~') return {};
            word += char(character.code);
        }
        try {
            return findAlike(word, page, *words);
        } catch (...) { // the host's fault is not the page's
            return {};
        }
    });
}

WordSearchPartner::~WordSearchPartner() { Wd_SetSearchPartner({}); }

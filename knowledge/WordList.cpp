#include "WordList.h"

#include <fstream>
#include <stdexcept>

namespace maker {

namespace {

// The lists name chemical elements, units, states and single letters too. One of them is always near, and nothing in so
// short a word speaks against it: "ln" would do for "In".
bool isTooShortToBelieve(std::u32string_view word, const Language& language) {
    if (word.ends_with(U"'s")) word.remove_suffix(2);
    if (word.size() > 2) return false;
    std::u32string small(1, U' ');
    for (char32_t letter : word) small += isCapital(letter) ? otherCaseOf(letter) : letter;
    return language.shortWords.find(small + U' ') == std::u32string::npos;
}

}

std::vector<std::u32string> readWords(const Language& language) {
    constexpr size_t fewestWords = 10000; // fewer: the list is damaged
    std::vector<std::u32string> words;
    for (const std::string& path : language.wordLists) {
        std::ifstream file(path);
        if (!file)
            throw std::runtime_error("the word list " + path + " is missing: install the packages in packages.txt");
        const size_t before = words.size();
        for (std::string line; std::getline(file, line);)
            if (const std::u32string word = fromUtf8(line); !word.empty() && !isTooShortToBelieve(word, language))
                words.push_back(word);
        if (words.size() - before < fewestWords) throw std::runtime_error("the word list " + path + " is damaged");
    }
    return words;
}

std::vector<std::u32string> abbreviations(const Language&) {
    return {U"etc",  U"vs",   U"Inc", U"Ltd", U"Co",  U"Corp", U"Mr",  U"Mrs",  U"Ms",   U"Dr",
            U"Prof", U"St",   U"No",  U"Nos", U"Vol", U"pp",   U"Fig", U"Figs", U"ed",   U"eds",
            U"al",   U"ibid", U"cf",  U"ca",  U"Jr",  U"Sr",   U"Ph",  U"Dept", U"Univ", U"approx"};
}

}

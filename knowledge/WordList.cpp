#include "WordList.h"

#include "FinnishForms.h"
#include "TextDecoder.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace maker {

namespace {

// The lists name chemical elements, units, states and single letters too. One of them is always near, and nothing in so
// short a word speaks against it: "ln" would do for "In".
bool isTooShortToBelieve(std::u32string_view word, const Language& language) {
    if (word.ends_with(U"'s")) word.remove_suffix(2);
    if (word.size() > 2) return false;
    std::u32string small(1, U' '), capital(word);
    for (char32_t letter : word) small += isCapital(letter) ? otherCaseOf(letter) : letter;
    return language.shortWords.find(small + U' ') == std::u32string::npos &&
           language.shortWords.find(U' ' + capital + U' ') == std::u32string::npos;
}

std::vector<std::u32string> readList(const WordSource& source) {
    if (source.path.ends_with(".dic")) return readAffixDictionary(source.path, source.affixes);
    const TextDecoder decode(source.encoding);
    std::ifstream file(source.path);
    std::vector<std::u32string> words;
    if (source.path.ends_with(".index")) {
        for (std::string line; std::getline(file, line);)
            if (const std::string word = line.substr(0, line.find('\t')); word.find(' ') == std::string::npos)
                std::ranges::move(finnishForms(decode(word)), std::back_inserter(words));
        return words;
    }
    for (std::string line; std::getline(file, line);) words.push_back(decode(line));
    return words;
}

}

std::vector<std::u32string> readWords(const Language& language) {
    constexpr size_t fewestWords = 10000; // fewer: the list is damaged
    std::vector<std::u32string> words;
    for (const WordSource& source : language.wordLists) {
        if (!std::ifstream(source.path))
            throw std::runtime_error("the word list " + source.path + " is missing: install packages/knowledge");
        const size_t before = words.size();
        try {
            for (std::u32string& word : readList(source))
                if (!word.empty() && !isTooShortToBelieve(word, language)) words.push_back(std::move(word));
        } catch (const std::runtime_error& error) {
            throw std::runtime_error("the word list " + source.path + " is damaged: " + error.what());
        }
        if (words.size() - before < fewestWords)
            throw std::runtime_error("the word list " + source.path + " is damaged: it has too few words");
    }
    std::ranges::move(wordsIn(language.shortWords), std::back_inserter(words)); // many lists leave them out
    return words;
}

}

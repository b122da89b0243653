#include "bridge/letters/PageLetters.h"
#include <algorithm>
#include <span>
#include <string>
#include <vector>

using namespace hostara;

namespace {

constexpr size_t longestWord = 128, longestQuery = 64;
constexpr int notFound = -1, noChecker = -2;
constexpr char16_t softHyphen = 0xAD;

// One word and what the dictionaries say of each of its letters. A place where it was split becomes a space.
struct CheckedWord {
    std::u16string text;
    std::vector<int> results;
};

class WordSearch {
public:
    WordSearch(const Page& page, int zone, WordChecker* checker) : page_(page), zone_(zone), checker_(checker) {}

    bool CheckZoneWord(std::span<char16_t> word, std::span<int> results) {
        if (!checker_) {
            std::ranges::fill(results, noChecker);
            return true;
        }
        if (CheckZoneWordForms(word, results)) return true;
        const auto hyphen = word.empty() ? word.end() : std::find(word.begin() + 1, word.end(), u'-');
        return hyphen != word.end() && splitAt(size_t(hyphen - word.begin()), word, results,
                                               &WordSearch::CheckZoneWordForms, &WordSearch::CheckZoneWord);
    }

private:
    using Check = bool (WordSearch::*)(std::span<char16_t>, std::span<int>);

    // The word as it is; a hyphen at a line's end first left out, then kept; at last the parts beside it.
    bool CheckZoneWordForms(std::span<char16_t> word, std::span<int> results) {
        std::ranges::fill(results, notFound);
        if (word.size() >= longestQuery) return false;
        const auto lineEnd = std::find(word.rbegin(), word.rend(), softHyphen);
        const bool hasLineEnd = lineEnd != word.rend();
        if (lookUp(word, false, results) || (hasLineEnd && lookUp(word, true, results))) return true;
        const size_t place = hasLineEnd ? size_t(word.rend() - lineEnd) - 1 : 0;
        const bool hasHyphen = !word.empty() && std::find(word.begin() + 1, word.end(), u'-') != word.end();
        if (place == 0 || hasHyphen) return false;
        return splitAt(place, word, results, &WordSearch::CheckZoneWord, &WordSearch::CheckZoneWordForms);
    }

    bool splitAt(size_t place, std::span<char16_t> word, std::span<int> results, Check checkFront, Check checkBack) {
        const bool front = (this->*checkFront)(word.first(place), results.first(place));
        const bool back = (this->*checkBack)(word.subspan(place), results.subspan(place));
        if (!front && !back) return false;
        word[place] = u' ';
        return true;
    }

    bool lookUp(std::span<const char16_t> word, bool keepsHyphen, std::span<int> results) {
        std::u16string query;
        for (const char16_t c : word)
            if (c != softHyphen)
                query += c;
            else if (keepsHyphen)
                query += u'-';
        const int dictionary = query.empty() ? notFound : checker_->find(page_, zone_, query);
        if (dictionary < 0) return false;
        std::ranges::fill(results, dictionary);
        return true;
    }

    const Page& page_;
    int zone_;
    WordChecker* checker_;
};

void markWord(std::span<Letter> letters, const CheckedWord& word) {
    for (size_t k = letters.size(); k-- > 0;) {
        if (word.text[k] == u' ' && k > 0) letters[k - 1].flags |= LetterFlag::EndsWord;
        if (word.results[k] != notFound) letters[k].doubt &= ~unconfirmedWord;
        if (word.results[k] >= 0) letters[k].dictionary = word.results[k];
    }
}

}

void checkWords(const Page& page, WordChecker* checker, std::span<Letter> letters) {
    for (Letter& letter : letters) {
        letter.doubt |= unconfirmedWord;
        letter.dictionary = notFound;
    }
    size_t start = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        if (!(letters[i].flags & LetterFlag::EndsWord)) continue;
        const std::span<Letter> inWord = letters.subspan(start, i + 1 - start);
        start = i + 1;
        if (inWord.size() >= longestWord) continue;
        CheckedWord word{{}, std::vector<int>(inWord.size())};
        for (const Letter& letter : inWord)
            word.text += letter.code == u'-' && letter.flags & LetterFlag::EndsLine ? softHyphen : letter.code;
        if (WordSearch(page, inWord.back().zone, checker).CheckZoneWord(word.text, word.results))
            markWord(inWord, word);
    }
}

#include "lines/search/PageWords.h"

#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <numeric>

namespace {

// Letters to change, put in or take out
int editsBetween(const std::string& a, const std::string& b) {
    std::vector<int> row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (const char letter : a) {
        int diagonal = row[0]++;
        for (size_t i = 0; i < b.size(); ++i) {
            const int changed = diagonal + (letter != b[i]);
            diagonal = row[i + 1];
            row[i + 1] = std::min({row[i] + 1, diagonal + 1, changed});
        }
    }
    return row.back();
}

}

void PageWords::learn(const WordChunk& word) {
    constexpr size_t shortest = 3;
    std::string text;
    bool hasEnded = false;
    for (const SChunk& chunk : chunksOf(word)) {
        const bool isLetter = beginsWith(&chunk, Char::Letter);
        if (isLetter && hasEnded) return;
        if (isLetter) text += nameOf(*chunk.guesses);
        hasEnded = !isLetter && !text.empty();
    }
    if (text.size() >= shortest) ++counts[text];
}

std::vector<std::string> PageWords::insteadOf(const std::string& text) const {
    const auto same = counts.find(text);
    const int fewest = same == counts.end() ? 2 : 3 * same->second + 1;
    std::vector<std::string> words;
    for (const auto& [word, count] : counts)
        if (count >= fewest && 2 * editsBetween(word, text) <= int(text.size())) words.push_back(word);
    return words;
}

bool PageWords::cameOften(std::string_view text, bool isWhole) const {
    for (auto word = counts.lower_bound(text); word != counts.end() && word->first.starts_with(text); ++word)
        if (word->second > 2 && (!isWhole || word->first == text)) return true;
    return false;
}

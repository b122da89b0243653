// The smallest graph whose paths spell the words of a list: equal endings are kept once.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace maker {

using WordLetter = uint8_t;

struct WordState {
    struct Edge {
        WordLetter letter;
        int target;
        bool operator==(const Edge&) const = default;
    };
    std::vector<Edge> edges; // by letter
    uint32_t categories = 0; // not 0: a word may end here
    bool operator==(const WordState&) const = default;
};

struct WordGraph {
    std::vector<WordState> states; // 0 is the start

    // The state behind a letter, or -1.
    int follow(int state, WordLetter letter) const;
    void link(int from, WordLetter letter, int to);
};

// Words are strings of WordLetters, sorted and each once.
WordGraph buildWordGraph(const std::vector<std::string>& words, uint32_t categories);

}

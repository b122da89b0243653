#pragma once

// The words that this page has shown. Names come again that no lexicon knows, and the commonest words most of all.

#include "text/WordChunk.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

class PageWords {
public:
    void learn(const WordChunk&);
    // Those that came far more often than the text, and may be what it was before some letters were misread.
    std::vector<std::string> insteadOf(const std::string& text) const;
    // Whether it came more than once; or, unless `isWhole`, a word that begins so.
    bool cameOften(std::string_view, bool isWhole) const;

private:
    std::map<std::string, int, std::less<>> counts;
};

#pragma once

// The words that this page has shown. Names come again that no lexicon knows, and the commonest words most of all.

#include "text/WordChunk.h"

#include <map>
#include <string>
#include <string_view>

class PageWords {
public:
    void learn(const WordChunk&);
    // Whether it came more than once; or, unless `isWhole`, a word that begins so.
    bool cameOften(std::string_view, bool isWhole) const;

private:
    std::map<std::string, int, std::less<>> counts;
};

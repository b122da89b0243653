#pragma once

// Dictionaries that confirm recognised words.

#include "host/HostPage.h"

#include <string>
#include <string_view>
#include <unordered_set>

namespace hostara {

class WordChecker {
public:
    virtual ~WordChecker() = default;
    // The number of the dictionary that has the word, or -1.
    virtual int find(const Page& page, int zone, std::u16string_view word) = 0;
};

// A list of words in UTF-8, one a line.
class WordListChecker : public WordChecker {
public:
    // Throws std::runtime_error when the file cannot be read.
    explicit WordListChecker(const std::string& path);
    // Finds a word also in small letters, with a capital in front, and within marks such as quotes or commas.
    int find(const Page& page, int zone, std::u16string_view word) override;

private:
    std::unordered_set<std::u16string> words_;
};

// A language that the module knows, for one that it does not.
int recommendLanguage(int language);

}

#include "host/Utf8.h"
#include "host/WordChecker.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace hostara {

namespace {

struct CaseRange {
    char16_t firstCapital, lastCapital, toSmall; // toSmall is added; 1: capitals and small letters take turns
};

// The letters of the six code pages.
constexpr CaseRange caseRanges[] = {
    {u'A', u'Z', 32},    {0x00C0, 0x00D6, 32}, {0x00D8, 0x00DE, 32}, {0x0100, 0x012F, 1},  {0x0132, 0x0137, 1},
    {0x014A, 0x0177, 1}, {0x0391, 0x03AB, 32}, {0x0400, 0x040F, 80}, {0x0410, 0x042F, 32}, {0x0490, 0x0491, 1}};
// Pairs that start with an odd code.
constexpr CaseRange oddRanges[] = {{0x0139, 0x0148, 1}, {0x0179, 0x017E, 1}};

char16_t small(char16_t c) {
    for (const CaseRange& range : caseRanges)
        if (c >= range.firstCapital && c <= range.lastCapital)
            return range.toSmall == 1 ? char16_t(c | 1) : char16_t(c + range.toSmall);
    for (const CaseRange& range : oddRanges)
        if (c >= range.firstCapital && c <= range.lastCapital) return c % 2 ? char16_t(c + 1) : c;
    return c == 0x0178 ? char16_t(0x00FF) : c;
}

bool isLetter(char16_t c) {
    return small(c) != c || (c >= u'a' && c <= u'z') || (c >= 0x00DF && c != 0x00F7 && c < 0x2000);
}

bool isLetterOrDigit(char16_t c) { return isLetter(c) || (c >= u'0' && c <= u'9'); }

template<class IsKept> std::u16string within(std::u16string_view word, IsKept isKept) {
    const auto first = std::ranges::find_if(word, isKept);
    const auto last = std::find_if(word.rbegin(), std::make_reverse_iterator(first), isKept).base();
    return {first, last};
}

}

WordListChecker::WordListChecker(const std::string& path) {
    std::ifstream file(path);
    // Some programs put a byte order mark before the first word, and carriage returns behind all of them.
    const auto isPrinted = [](char16_t c) { return c > u' ' && c != 0xFEFF; };
    for (std::string line; std::getline(file, line);) words_.insert(within(fromUtf8(line), isPrinted));
    words_.erase(u"");
    if (!file.is_open() || file.bad()) throw std::runtime_error("cannot read the word list " + path);
}

int WordListChecker::find(const Page&, int, std::u16string_view marked) {
    if (words_.contains(within(marked, isLetterOrDigit))) return 0; // A4
    std::u16string word = within(marked, isLetter);
    if (word.empty()) return -1;
    if (words_.contains(word)) return 0;
    const char16_t first = word.front();
    std::transform(word.begin(), word.end(), word.begin(), small);
    if (words_.contains(word)) return 0;
    word.front() = first;
    return words_.contains(word) ? 0 : -1;
}

int recommendLanguage(int) { return 0; } // English

}

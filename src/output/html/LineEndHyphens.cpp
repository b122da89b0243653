/*
 * Decides what becomes of a hyphen at the end of a line when the lines are joined: it vanishes,
 * stays or stands alone before a word such as "and". learnWords gathers the words of a page into a
 * set kept with the output document, and lineEndHyphen looks both spellings up there. Pages should
 * therefore be learned before their lines are judged. Where the set does not settle it, letter
 * case and the habits of the document's language do.
 */
#include "output/html/LineEndHyphens.h"

#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "output/OutputDocument.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"
#include "text/Signs.h"

#include <algorithm>
#include <span>
#include <sstream>
#include <string>
#include <string_view>
#include <unordered_set>

namespace {

struct LanguageHabits {
    std::string_view tag;
    std::string_view joiningWords; // with a blank around each. Two words before and behind them share their other half
    bool joinsCompounds;           // in one word, without a hyphen
};
constexpr LanguageHabits languages[] = {
    {"en", " and or ", false},  {"de", " und oder bzw bis ", true}, {"nl", " en of ", true},
    {"da", " og eller ", true}, {"no", " og eller ", true},         {"sv", " och eller ", true},
    {"fi", " ja tai ", true},   {"hu", " \xE9s vagy ", true},
};

const LanguageHabits& habits() {
    static constexpr LanguageHabits ofOthers{"", "", false};
    const auto* found = std::ranges::find(languages, Out_Document().language, &LanguageHabits::tag);
    return found == std::end(languages) ? ofOthers : *found;
}

// Of one case, with blanks for signs other than a hyphen
std::string lettersOf(Characters text) {
    std::string letters;
    for (const PageChar& character : text) {
        const uint8_t code = character.code;
        const bool isSign = !Lang_CharHasFlags(code, Char::Letter | Char::Digit) && code != '-';
        // Hyphens and digits stay and other signs become blanks, so "a/b-2" gives the two parts
        // "a" and "b-2".
        letters += Lang_CharHasFlags(code, Char::Letter) ? char(Lang_CharWidthByte(code)) : isSign ? ' ' : char(code);
    }
    return letters;
}

Characters charactersOf(const LineWord& word, const PageLine& line) {
    return std::span(line.block->chars).subspan(size_t(word.firstChar), size_t(word.lastChar - word.firstChar + 1));
}

Characters lastWord(const PageLine& line) {
    LineWord word = firstWordOf(line);
    Characters last;
    do
        if (word.firstChar <= word.lastChar) last = charactersOf(word, line);
    while (moveToNextWord(line, word));
    return last;
}

bool isOneOf(std::string_view words, Characters word) {
    // The blanks around the word keep "un" from being found in "und". Codes are compared as they
    // are, so a capital makes a difference.
    std::string text = " ";
    for (const PageChar& character : word) text += char(character.code);
    return words.find(text + ' ') != words.npos;
}

bool isSmall(const PageChar& character) { return Lang_CharHasFlags(character.code, Char::Small); }
bool isCapital(const PageChar& character) { return Lang_CharHasFlags(character.code, Char::Capital); }

} // namespace

void learnWords(const PageContext& page) {
    std::unordered_set<std::string>& words = Out_Document().html.words;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next)
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            LineWord word = firstWordOf(*line);
            do {
                std::istringstream parts(lettersOf(charactersOf(word, *line)));
                for (std::string part; parts >> part;) words.insert(part);
            } while (moveToNextWord(*line, word));
        }
}

LineEndHyphen lineEndHyphen(const PageLine& line, const PageLine* next) {
    const bool isRead = !endsInsideWord(line); // as a hyphen that stays
    Characters word = lastWord(line);
    if (isRead) {
        // A lone dash is not a hyphen at the end of a word, nor are two hyphens in a row, which
        // the check below sorts out.
        if (word.size() < 2 || (word.back().code != '-' && !Sign::isDash(word.back().code))) return LineEndHyphen::None;
        const bool isDash = word.back().code != '-';
        word = word.first(word.size() - 1);
        if (word.back().code == '-') return LineEndHyphen::None;
        if (isDash) return LineEndHyphen::Stays;
    }
    const LineEndHyphen asRead = isRead ? LineEndHyphen::Stays : LineEndHyphen::Vanishes;
    const bool mayBeJoined = !word.empty() && isSmall(word.back()) && habits().joinsCompounds;
    if (!next) return mayBeJoined ? LineEndHyphen::Vanishes : asRead;
    const Characters rest = firstWord(*next);
    if (word.empty() || rest.empty()) return asRead;
    if (isOneOf(habits().joiningWords, rest)) return LineEndHyphen::IsAlone;

    const std::string letters = lettersOf(word), restLetters = lettersOf(rest);
    // Only the parts next to the break count: "(Haupt-" and "stadt," give "haupt" and "stadt" in
    // one case. Without a blank, rfind gives npos, and adding 1 makes that 0, the whole word.
    const std::string start = letters.substr(letters.rfind(' ') + 1),
                      end = restLetters.substr(0, restLetters.find(' '));
    const auto& words = Out_Document().html.words;
    const bool isWritten = words.contains(start + end), isWrittenApart = words.contains(start + '-' + end);
    // The document decides only if it has exactly one of the two spellings; with both or neither,
    // the rules below do.
    if (isWritten != isWrittenApart) return isWritten ? LineEndHyphen::Vanishes : LineEndHyphen::Stays;

    if (!isSmall(rest[0])) return asRead;
    if (word.size() > 1 && std::ranges::all_of(word, isCapital)) return LineEndHyphen::Stays; // "IP-adresse"
    // In German "Haupt-" and "stadt" become one word even if the hyphen was read as one that
    // stays; in English "well-" and "known" then keep it.
    return mayBeJoined ? LineEndHyphen::Vanishes : asRead;
}

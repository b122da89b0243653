/*
 * Sorts the words of a line into list marks, numbers, labels and plain text, and answers related
 * questions about hyphens, initials and unread characters. Fa_TokenClass is the centre: it tries
 * narrow shapes in a fixed order and the first that fits decides, so moving a test changes the
 * result for words that fit several. Words are spans over the line's characters, and the helpers
 * behind Fa_TokenClass expect at least one character. Text comes from recognition, so letters that
 * resemble digits are accepted in marks.
 */
#include "format/WordTokens.h"

#include "classify/languages/LexiconConstants.h"
#include "engine/Parameters.h"
#include "format/LineWalkers.h"
#include "text/ActiveChars.h"
#include "text/Signs.h"

#include <algorithm>

namespace {

// Dots and slashes close a mark just as brackets do, so "3/" is treated like "3)".
constexpr std::string_view closers = ")}]./\\", openers = "({[";

bool isOneOf(std::string_view set, const PageChar& character) { return set.find(char(character.code)) != set.npos; }
bool hasFlag(const PageChar& character, uint32_t flags) { return Lang_CharHasFlags(character.code, flags); }
bool isDigit(const PageChar& character) { return hasFlag(character, Char::Digit); }
// A mark read as "(lO)" is thus still taken for "(10)".
bool isDigitLike(const PageChar& character) { return isDigit(character) || isOneOf("iloO", character); }
bool isRomanDigit(const PageChar& character) { return isOneOf("iIvVxXl", character); }
bool isSign(const PageChar& character) {
    return hasFlag(character, Char::Numeric) && hasFlag(character, Char::StandsAlone);
}

bool isSeparator(const PageChar& character) { return isOneOf(".>-", character) || Sign::isDash(character.code); }

// Letters and the digit 0 are in this set because a bullet can be read as one of them. That holds
// only for a word of one character, which the caller has to check.
bool isSingleBullet(const PageChar& character) {
    return isOneOf("oO0.,X-=`x", character) || character.code == Sign::Degree || Sign::isBullet(character.code) ||
           character.code == CharCode::NotRead;
}

// "a)", "(1)", "12.", "(12)"
bool isClosedMark(Characters word) {
    const size_t count = word.size();
    if (!isOneOf(closers, word.back()) || count < 2 || count > 4) return false;
    // Whatever precedes the closer is accepted, so "J." passes as well; IsSpecialToken makes an
    // exception for that case.
    if (count == 2) return true;
    const bool isOpened = isOneOf(openers, word[0]);
    // Three characters pass as "a).", "(x)" or "12.". With four, both inner ones must look like
    // digits, so "(ab)" is refused.
    if (count == 3) return word[1].code == ')' || isOpened || (isDigitLike(word[0]) && isDigitLike(word[1]));
    return isOpened && isDigitLike(word[1]) && isDigitLike(word[2]);
}

// "J.R."
bool isInitials(Characters word) {
    return word.size() == 4 && hasFlag(word[0], Char::Capital) && isOneOf(".,", word[1]) &&
           hasFlag(word[2], Char::Capital) && isOneOf(".,", word[3]);
}

// "2.1", "12-3", "a.2."
bool isSectionNumber(Characters word) {
    size_t start = 0;
    for (size_t k = 0; k < word.size(); k++) {
        if (!isSeparator(word[k])) continue;
        // In "12-3" the part "12" ends at the dash and "3" is left as the rest. In "1.2a." the
        // last part is "2a", where only the first character has to look like a digit.
        const Characters part = word.subspan(start, k - start);
        const bool isLast = k + 1 == word.size();
        if (part.size() == 1) {
            // The start stays where it is, so the next part includes this character and its
            // separator.
            if (!hasFlag(part[0], Char::Letter | Char::Digit)) continue;
        } else if (part.size() != 2 || !isDigitLike(part[0]) || (!isLast && !isDigitLike(part[1]))) {
            return false;
        }
        if (isLast) return true;
        start = k + 1;
    }
    // Without a separator start is still 0 and the word is refused. "2.1" passes, but "3.141"
    // leaves three digits and goes on to the test for numbers.
    const Characters rest = word.subspan(start);
    return start > 0 && rest.size() <= 2 && std::ranges::all_of(rest, isDigit);
}

bool isRomanMark(Characters word) {
    if (word.size() == 1 && word[0].code == 'I') return false;
    // "xiv)" passes without its last character.
    return Fa_IsRomanNumeral(word) || (isOneOf(closers, word.back()) && Fa_IsRomanNumeral(word.first(word.size() - 1)));
}

// A fifth character may be anything, so "1987," is a year too.
bool isYear(Characters word) {
    return (word.size() == 4 || word.size() == 5) && word[0].code == '1' && word[1].code == '9' && isDigit(word[2]) &&
           isDigit(word[3]);
}

uint8_t separatorOf(uint8_t ofLanguage, uint8_t otherwise) {
    if (const char* set = Eng_GetParamText(Param::DecimalSign)) return uint8_t(*set);
    // A mark of 0 counts as not given, and the caller's fallback takes its place.
    return ofLanguage ? ofLanguage : otherwise;
}

uint8_t groupSeparator() { return separatorOf(Lang_LexiconConstants().groupingMark(), ','); }

bool isNumber(Characters word) {
    const auto groupsDigits = [](const PageChar& c) { return isDigit(c) || c.code == groupSeparator(); };
    const auto belongsToNumber = [&](const PageChar& c) { return groupsDigits(c) || c.code == decimalSeparator(); };
    if (word.size() > 15) return false;
    if (word.size() > 3 && isSign(word[0]) && !std::ranges::all_of(word, belongsToNumber)) return false;
    const auto runEnd = std::ranges::find_if_not(word, groupsDigits);
    const bool endsRun = runEnd == word.end() || runEnd->code == decimalSeparator();
    // With a dot as decimal sign, "1234.5" is refused for its leading run of four, while "123.5"
    // may go on.
    if ((endsRun && runEnd - word.begin() > 3) || isYear(word)) return false;
    const auto mayStand = [](const PageChar& c) { return isOneOf(".,+-`*>", c) || Sign::isDash(c.code) || isDigit(c); };
    // At least one separator is required, so a plain "250" is not a number in this sense.
    return std::ranges::all_of(isSign(word[0]) ? word.subspan(1) : word, mayStand) &&
           std::ranges::any_of(word, isSeparator);
}

} // namespace

uint8_t decimalSeparator() { return separatorOf(Lang_LexiconConstants().decimalMark(), '.'); }

Characters firstWord(const PageLine& line) {
    const LineWord word = firstWordOf(line);
    // The word's last index is inclusive. An empty word gives a length of 0 instead of a negative
    // one.
    return charsOf(line).first(size_t(std::max(word.lastChar - word.firstChar + 1, 0)));
}

// Only the letters are tested, not their order: "iix" passes, and so does an empty word.
bool Fa_IsRomanNumeral(Characters word) { return std::ranges::all_of(word, isRomanDigit); }

int Fa_TokenClass(Characters word) {
    // The tests below read the first and last character, so an empty word must leave here.
    if (word.empty()) return Token::None;
    const auto consistsOf = [word](uint8_t code) {
        return std::ranges::all_of(word, [code](const PageChar& c) { return c.code == code; });
    };
    if (consistsOf('*')) return Token::Stars;
    if (consistsOf('+')) return Token::Pluses;
    if (word.size() == 1 && isSingleBullet(word[0])) return Token::Bullet;
    if (isClosedMark(word)) return Token::Enumerator;
    // This has to precede the section numbers, where "J.R." would fit as two parts of one letter.
    if (isInitials(word)) return Token::None;
    // "12.5" ends here as an enumerator and does not reach the test for numbers.
    if (isSectionNumber(word) || isRomanMark(word)) return Token::Enumerator;
    if (hasFlag(word[0], Char::Capital) && word.back().code == ':') {
        // "Date:" is a label. "Re:Fw:" has two colons and gets no class at all.
        const auto colons = std::ranges::count(word, ':', &PageChar::code);
        return colons == 1 ? Token::Label : Token::None;
    }
    return isNumber(word) ? Token::Number : Token::None;
}

bool IsSpecialToken(Characters word) {
    // "J." would be an enumerator by its class but is more likely part of a name; "1." stays
    // special.
    const bool isInitial = word.size() == 2 && word[1].code == '.' && hasFlag(word[0], Char::Letter);
    if (!isInitial && Fa_TokenClass(word) != Token::None) return true;
    constexpr std::string_view nothings[] = {"-",    "--",  "---", "-0-", "NONE", "None",
                                             "none", "N/A", "n/a", "N/a", "n/A"};
    return std::ranges::any_of(nothings, [word](std::string_view text) { return Fa_CharsEqualText(word, text); });
}

// Only the first character counts, so "-5" gives 1.
int Fa_BulletKind(Characters word) {
    if (word.empty()) return 0;
    if (word[0].code == '-' || Sign::isDash(word[0].code)) return 1;
    return isOneOf("*>", word[0]) || Sign::isBullet(word[0].code) || word[0].code == Sign::Degree ? 2 : 0;
}

bool Fa_LineStartsWithMarker(const PageLine& line) {
    const Characters word = firstWord(line);
    // Numbers and labels count as markers here, not just bullets and enumerators.
    return Fa_TokenClass(word) != Token::None || Fa_BulletKind(word) != 0;
}

bool startsWithInitial(const PageLine& line) {
    const Characters word = firstWord(line);
    const WhiteMarkup* gap = firstWordOf(line).gapAfter;
    // The gap's charIndex is that of the character behind it, hence the first of the next word.
    return word.size() == 2 && word[1].code == '.' && gap && Lang_CharHasFlags(word[0].code, Char::Capital) &&
           Lang_CharHasFlags(Fa_CharAt(line, gap->charIndex), Char::Capital);
}

bool Fa_CharsEqualText(Characters word, std::string_view text) {
    // Lengths must agree and case matters, which is why the caller lists each spelling of "none"
    // and "n/a".
    return std::ranges::equal(word, text, [](const PageChar& c, char wanted) { return c.code == uint8_t(wanted); });
}

bool Fa_AfterSingleMark(const WhiteMarkup& gap) {
    const WhiteMarkup* before = Fa_PrevGap(&gap);
    const int first = before ? before->charIndex : gap.line->firstChar;
    // The word before the gap starts at the previous gap's index. With 7 there and 8 here, it
    // consists of character 7 alone. The index counts within the block, not the line.
    return first == gap.charIndex - 1 && isSign(gap.line->block->chars[size_t(first)]);
}

bool endsInsideWord(const PageLine& line) { return line.markers.last && line.markers.last->letter == 'H'; }

bool Fa_LineEndsHyphenated(const PageLine& line) {
    const uint8_t last = Fa_CharAt(line, line.lastChar);
    if (last == '-' || last == Sign::SoftHyphen) return true;
    // A division may be recorded only as a marker behind the last character, with no hyphen in the
    // text.
    for (const PageMarker* marker = line.markers.first; marker; marker = marker->next)
        if (marker->letter == 'H' && marker->charIndex > line.lastChar) return true;
    return false;
}

int Fa_CountRejectChars(const PageLine& line, int first, int last) {
    int count = 0;
    // Both ends are included, and a last before first gives 0.
    for (int i = first; i <= last; i++) count += Fa_CharAt(line, i) == CharCode::NotRead;
    return count;
}

int Fa_CountCharsWithFlag(const PageLine& line, uint32_t flag) {
    return int(std::ranges::count_if(charsOf(line), [flag](const PageChar& c) { return hasFlag(c, flag); }));
}

int Fa_CountWordStartsWithFlag(const PageLine& line) {
    int count = 0;
    LineWord word = firstWordOf(line);
    // The index check keeps an empty first word from being read.
    do count += word.firstChar <= word.lastChar && Lang_CharHasFlags(Fa_CharAt(line, word.firstChar), Char::Small);
    while (moveToNextWord(line, word));
    return count;
}

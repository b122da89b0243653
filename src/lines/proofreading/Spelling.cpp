/*
 * Adds up what speaks against a text; 0 means that nothing was found. costOf goes through the runs
 * of letters and digits, has costOfMarks judge what follows each, and lets numbers and known words
 * pass without the costs of unknown ones. Words are known from the lexicons, from the page itself,
 * or from what alsoKnow and askPartner have gathered. Those two and expectLitre change the state
 * that costOf reads, so they have to be called before it. Costs found before and after such a call
 * should not be compared.
 */
#include "lines/proofreading/Spelling.h"

#include "classify/languages/CharLookups.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/Lexicons.h"
#include "classify/languages/WordCategories.h"
#include "engine/Parameters.h"
#include "lines/search/WordSearch.h"
#include "text/ActiveChars.h"
#include "text/ChunkReadings.h"

#include <algorithm>

namespace {

// A char may be signed, and then codes from 0x80 on are negative. The casts turn them into 128 to
// 255 for the tables.
bool isLetter(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Letter); }
bool isDigit(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Digit); }
bool isCapital(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Capital); }

bool isForeignAccent(char code) { return uint8_t(code) >= 0x80 && Lang_CharIsConfusable(uint8_t(code)); }

// Calls visit(word, what follows) for all runs of letters and digits.
template<class Visit> void overWords(std::string_view text, Visit visit) {
    // What follows a word runs to the end of the text, not just to the next word: "a, b" visits
    // "a" with ", b" and then "b" with nothing. Both are views into the text, and costOf steps
    // back from a word to the character before it.
    const auto isOfWord = [](char code) { return isLetter(code) || isDigit(code); };
    for (auto first = text.begin(); (first = std::find_if(first, text.end(), isOfWord)) != text.end();) {
        const auto end = std::find_if_not(first, text.end(), isOfWord);
        visit(std::string_view(first, end), std::string_view(end, text.end()));
        first = end;
    }
}

std::vector<std::string_view> wordsIn(std::string_view text) {
    std::vector<std::string_view> words;
    overWords(text, [&](std::string_view word, std::string_view) { words.push_back(word); });
    return words;
}

// "tHe" is in no lexicon, though they don't mind the case.
bool hasUsualCase(std::string_view word) {
    return std::ranges::all_of(word, isCapital) || std::ranges::none_of(word.substr(1), isCapital);
}

// Many Latin letters look like Greek or Cyrillic ones.
bool mixesScripts(std::string_view word) {
    const auto isLatin = [](char code) { return isLetter(code) && uint8_t(code) < 0x80; };
    const auto isOther = [](char code) { return uint8_t(code) >= 0x80; };
    return !Lang_IsLatinScript() && std::ranges::any_of(word, isLatin) && std::ranges::any_of(word, isOther);
}

// "12", "1st", "10th", "4b", and of French "1er"; but "1l" and "1o" look like figures, and "5x" lacks a blank.
bool isNumber(std::string_view word) {
    if (isQuarter(word) || isRomanOrdinal(word)) return true;
    const std::string_view ending(std::ranges::find_if_not(word, isDigit), word.end());
    const bool isItem =
        ending.size() == 1 && ending[0] >= 'a' && ending[0] <= 'z' && !isOneOf("lox", uint8_t(ending[0]));
    const bool isOrdinal = ending == "st" || ending == "nd" || ending == "rd" || ending == "th" || ending == "er";
    // Without a figure in front the ending is the whole word, so "th" or "b" alone are no numbers.
    return ending.empty() || (ending != word && (isItem || isOrdinal));
}

// "2o1o", "I5": old-style figures and those of typewriters look like these letters.
int twinsBesideDigits(std::string_view word) {
    const auto isTwin = [](char code) { return isOneOf("OoIl", uint8_t(code)); };
    int twins = 0;
    // This counts the borders between a figure and a twin, not the twins: "I5" has one, "2o1o"
    // three.
    for (size_t i = 1; i < word.size(); ++i)
        twins += (isDigit(word[i - 1]) && isTwin(word[i])) || (isTwin(word[i - 1]) && isDigit(word[i]));
    return twins;
}

// Behind a word: says,"No and end.-- Name
bool lacksBlank(std::string_view rest) {
    return rest.starts_with(".--") || (rest.starts_with(",\"") && rest.size() > 2 && isLetter(rest[2]));
}

// "jane @example.com", as narrow faces seem to have it
bool partsAddress(std::string_view text) {
    // Without an @ the search for the point starts at npos and finds nothing, so there is no
    // domain and no index below is used. With one, the point lies behind it, and text[at + 1]
    // exists.
    const size_t at = text.find('@'), point = text.find('.', at);
    const bool hasDomain = point != text.npos && point + 1 < text.size() && isLetter(text[point + 1]);
    return hasDomain && ((at > 1 && text[at - 1] == ' ' && text[at - 2] != ':') || text[at + 1] == ' ');
}

// "JilL": an l with a foot looks like a low L.
bool endsInLowL(std::string_view word) {
    // "JILL" is all capitals and "mL" too short, so neither counts.
    return word.size() > 2 && word.back() == 'L' && !std::ranges::all_of(word, isCapital);
}

// "17]" for "[7]"
int loneBrackets(std::string_view text, bool isWhole) {
    int open = 0, lone = 0;
    for (const char code : text) {
        if (code == '[') ++open;
        if (code == ']') open > 0 ? --open : ++lone;
    }
    // A bracket still open may be closed in what follows, so it counts only in a whole text: "[7"
    // gives one then, and none as a beginning.
    return lone + (isWhole ? open : 0);
}

// "1.234.56" and "1,234.567.89": the mark before the cents is another one than those of the thousands.
bool isBrokenSum(std::string_view number) {
    bool isBroken = false;
    for (size_t place = 0; place < number.size(); ++place) {
        const size_t behind = number.size() - 1 - place;
        // Counted from the end, marks must stand at 2, 6, 10 and so on, and nowhere else. In
        // "1.234.56" they stand at 6 and 2 and are the same, so the sum is broken. "1,234.56" has
        // two kinds, and "1.50" has no mark of thousands to compare.
        const bool isPlaceOfMark = behind % 4 == 2;
        if (isOneOf(".,", uint8_t(number[place])) != isPlaceOfMark) return false;
        isBroken |= isPlaceOfMark && behind > 2 && number[place] == number[number.size() - 3];
    }
    return isBroken;
}

int brokenSums(std::string_view text) {
    int broken = 0;
    for (size_t first = 0; (first = text.find_first_of("0123456789", first)) != text.npos;) {
        const size_t behind = std::min(text.find_first_not_of("0123456789.,", first), text.size());
        // A stop or comma behind the last figure belongs to the sentence and is cut off, or it
        // would upset the places in isBrokenSum.
        const size_t last = text.find_last_of("0123456789", behind - 1);
        const bool isCents = last - first == 1 && first > 1 && text[first - 1] == '.';
        broken += isBrokenSum(text.substr(first, last + 1 - first)) ||
                  (isCents && isOneOf("OBUDSZ", uint8_t(text[first - 2]))); // "U.00" for "0.00", "RMB.99" for "RM8.99"
        first = behind;
    }
    return broken;
}

// The longer a word, the less likely that a misreading spells it by chance. Names and abbreviations are often unknown.
float costOfUnknown(std::string_view word) {
    constexpr float ofSmallLetter = 0.68F, ofCapital = 0.55F, ofTwinBesideDigit = 3, ofTwoScripts = 6, ofLowL = 4;
    constexpr size_t mostLetters = 8;
    // An unknown "modcm" costs 5 * 0.68 = 3.4, and from eight letters on the cost stays at 5.44.
    // "I5" costs 2 * 0.55 and 3 for its twin, 4.1 in all.
    return float(std::min(word.size(), mostLetters)) * (isCapital(word[0]) ? ofCapital : ofSmallLetter) +
           ofTwinBesideDigit * float(twinsBesideDigits(word)) + (mixesScripts(word) ? ofTwoScripts : 0) +
           (endsInLowL(word) ? ofLowL : 0);
}

// "mg/l", "mmol/l"
bool isBehindUnit(std::string_view text, std::string_view word) {
    // The word must be a view into this very text, as its place is found from the two pointers.
    const std::string_view before = text.substr(0, size_t(word.data() - text.data()));
    return before.size() > 1 && before.back() == '/' && isLetter(before[before.size() - 2]);
}

// "approx.", "Dept."
bool keepsStop(std::string_view word) {
    const LexiconHandle* abbreviations = Lex_FindLexicon(LexiconId::Supplement);
    LexCursor cursor = abbreviations ? abbreviations->words : LexCursor{};
    // The order counts: Lex_StepText moves the cursor to the end of the word, where its categories
    // are read.
    return abbreviations && Lex_StepText(word, cursor) && Lex_WordCategories(cursor) & Category::WithMark;
}

}

bool isQuarter(std::string_view word) {
    const size_t at = word.find('Q');
    const char quarter = at == 1 ? word[0] : at == 0 && word.size() > 1 ? word[1] : 0;
    // All but the Q must be figures: "3Q13" has three among four characters. "5Q" fails by its
    // quarter, and a Q alone has none.
    return quarter >= '1' && quarter <= '4' && std::ranges::count_if(word, isDigit) + 1 == std::ssize(word);
}

bool isRomanOrdinal(std::string_view word) {
    const size_t number = std::min(word.find_first_not_of("IVX"), word.size());
    return number > 0 && (word.substr(number) == "e" || word.substr(number) == "er");
}

// The page's words are held by reference and must outlive this object.
Spelling::Spelling(const PageWords& shown, Sequel sequel)
    : lexicons(Lex_WordLexicons()), shown(shown), sequel(sequel) {}

void Spelling::alsoKnow(std::string_view text) {
    overWords(text, [&](std::string_view word, std::string_view) {
        // Words with figures are left out, and so are those like "JilL": once learnt, the
        // misreading would cost nothing.
        if (std::ranges::all_of(word, isLetter) && !endsInLowL(word)) others.emplace_back(word);
    });
}

bool Spelling::askPartner(const std::vector<std::string>& texts) {
    if (!Wd_HasSearchPartner() || !Eng_GetParam(Param::WordSearch)) return false;
    const size_t before = others.size();
    // This looks at the growing list, so a word learnt from one answer is not asked for again
    // later in the loop.
    const auto isUnknown = [this](std::string_view word) { return !isNumber(word) && !knows(word, true); };
    const std::vector<std::string_view> likeliest = wordsIn(texts.front());
    for (const std::string& text : texts) {
        const std::vector<std::string_view> words = wordsIn(text);
        // Words are compared by their place, which makes sense only where both texts have as many.
        // A text that parts or joins words otherwise is passed over. There must be at least one
        // text.
        for (size_t i = 0; i < words.size() && words.size() == likeliest.size(); ++i)
            if (isUnknown(likeliest[i]) && isUnknown(words[i]))
                for (const std::string& answer : Wd_AskSearchPartner({std::string(words[i]), {}})) alsoKnow(answer);
    }
    return others.size() > before;
}

void Spelling::expectLitre() { expectsLitre = true; }

bool Spelling::knows(std::string_view word, bool isWhole) const {
    const auto fits = [&](std::string_view known) { return isWhole ? known == word : known.starts_with(word); };
    const auto isListed = [&](LexCursor cursor) {
        return isWhole ? Lex_IsWord(word, cursor) : Lex_StepText(word, cursor);
    };
    // Only the lexicons need the check of capitals, as they ignore case. The gathered words are
    // compared letter by letter: "Paris" among them does not make "paris" known.
    return (hasUsualCase(word) && std::ranges::any_of(lexicons, isListed)) || std::ranges::any_of(others, fits) ||
           shown.cameOften(word, isWhole);
}

// "lan", "ls" and "l" for "Ian", "Is" and "I": most faces without serifs print the same stroke.
bool Spelling::isKnownWithCapital(std::string_view word, bool isWhole) const {
    return word[0] == 'l' && knows('I' + std::string(word.substr(1)), isWhole);
}

// No list has all compounds and endings. They fall into two beginnings of known words; a wrong accent makes more.
float Spelling::costOfParts(std::string_view word) const {
    constexpr float ofPart = 1.5F;
    constexpr size_t shortest = 6;
    const bool hasAccents = Lang_IsLatinScript() && Lang_GetTableSwitch();
    if (!hasAccents || word.size() < shortest || !std::ranges::all_of(word, isLetter)) return 0;
    int parts = 0;
    // Each round adds one part. It may begin anywhere up to where the last one ended, so parts may
    // overlap, and the furthest end in any lexicon counts. If beginnings lead through "books" and,
    // from its s, through "shelf", then "bookshelf" has two parts and costs nothing; five parts
    // cost 4.5. As reached grows by at least one letter a round, the loop ends even where no
    // lexicon knows a letter.
    for (size_t start = 0, reached = 0; reached < word.size(); ++parts)
        for (const size_t lastStart = reached++; start <= lastStart; ++start)
            for (LexCursor cursor : lexicons) {
                size_t end = start;
                while (end < word.size() && Lex_StepChar(uint8_t(word[end]), cursor)) ++end;
                reached = std::max(reached, end);
            }
    return ofPart * float(std::max(parts - 2, 0));
}

// A comma that has lost its tail looks like a stop, and a fat stop like a comma.
float Spelling::costOfMarks(std::string_view word, std::string_view marks) const {
    constexpr float ofEarlyStop = 5, ofLostStop = 4, ofCommaBeforeCapital = 0.7F, ofLastComma = 2, ofMissingBlank = 2,
                    ofSecondStop = 4;
    constexpr size_t longestAbbreviation = 3;
    if (marks == ".." || marks == ". .") return ofSecondStop; // but "0..9"
    // This has to come before the look at the sequel: "approx." may well stand before a small
    // letter. Such a word with a comma has probably lost its stop.
    if ((marks == "." || marks == ",") && keepsStop(word)) return marks == "," ? ofLostStop : 0;
    if (marks == ",") return sequel == Sequel::Capital ? ofCommaBeforeCapital : sequel == Sequel::End ? ofLastComma : 0;
    if (marks != "." || sequel != Sequel::Small) return lacksBlank(marks) ? ofMissingBlank : 0;
    // Here a stop stands before a small letter. A word of four or more letters makes it doubtful,
    // and so does a short known one without a capital: "the." costs 5, but "Mr." and "p." cost
    // nothing.
    const bool isWord =
        word.size() > longestAbbreviation || (word.size() > 1 && !isCapital(word[0]) && knows(word, true));
    return isWord ? ofEarlyStop : 0;
}

float Spelling::costOf(std::string_view text, bool isWhole) const {
    constexpr float ofThreeStrokes = 2, ofForeignAccent = 1, ofLoneBracket = 2, ofPartedAddress = 4, ofBrokenSum = 4,
                    ofKnownTwin = 6;
    float cost = text.find("'\"") != text.npos || text.find("\"'") != text.npos ? ofThreeStrokes : 0;
    // Without lexicons nearly all words would be unknown, so only the run of three strokes is
    // charged.
    if (lexicons.empty()) return cost;
    cost += ofLoneBracket * float(loneBrackets(text, isWhole)) + ofBrokenSum * float(brokenSums(text)) +
            (partsAddress(text) ? ofPartedAddress : 0);
    overWords(text, [&](std::string_view word, std::string_view rest) {
        cost += costOfMarks(word, rest);
        if (const auto accents = std::ranges::count_if(word, isForeignAccent);
            accents && (word.size() == 1 || !knows(word, false)))
            cost += ofForeignAccent * float(accents); // but "café"
        const bool mayBeLitre = expectsLitre || isBehindUnit(text, word);
        // This has to come before the test for numbers, which would let the "1" pass.
        if (mayBeLitre && (word == "I" || word == "1")) cost += ofKnownTwin;
        // A last word that may go on, or one with a hyphen at the end of the text, needs only to
        // be the beginning of a known word.
        const bool goesOn = rest.empty() ? !isWhole : rest == "-";
        // This ends the visit of one word only; the next ones are still judged.
        if (isNumber(word) || (mayBeLitre && word == "l") || knows(word, !goesOn)) return;
        const bool isJoined = rest.starts_with('\'') || (word.data() != text.data() && word.data()[-1] == '-');
        if (!isJoined && isKnownWithCapital(word, !goesOn)) cost += ofKnownTwin; // but "l'eau", "ls -l"
        // A single unknown letter costs nothing here. An unknown "lan" costs 3 * 0.68 = 2.04, and
        // 6 more where "Ian" is known.
        if (word.size() > 1) cost += costOfUnknown(word) + costOfParts(word);
    });
    return cost;
}

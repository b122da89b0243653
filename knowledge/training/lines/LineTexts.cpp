#include "LineTexts.h"

#include "CodePage.h"
#include "classify/strips/LineNetworkPlan.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace maker {

namespace {

using Pattern = std::u32string_view;

// 9: a digit, 8: one to four of them, X: a capital, x: a small letter, Z: a digit or a capital, W: a word,
// N: a name, ^: any character. What follows \ stands for itself.
constexpr Pattern amounts[] = {
    U"8.99",  U"8.99",   U"9.99",   U"99.99", U"0.00",  U"8.00",   U"8.90",  U"8.50",     U"8",      U"8",
    U"9",     U"1",      U"$8.99",  U"$8",    U"8,999", U"8,000",  U"-8.99", U"9,999.99", U"(8.99)", U"XX8.99",
    U"8.99X", U"8,99",   U"£8",     U"€8,99", U"8%",    U"9.9%",   U"8.9",   U"0.999",    U"@8.99",  U"9 \\x 8.99",
    U"9\\x8", U"9*8.99", U"$9,999", U"8 €",   U"+8",    U"8.99 X", U"9.",    U"8,",       U"8.",     U"(8)"};
constexpr Pattern codes[] = {U"99/99/2099",
                             U"09/19/99",
                             U"99-99-2099",
                             U"99.99.1999",
                             U"2099-09-19",
                             U"19:99",
                             U"09:99:99",
                             U"9:99 PM",
                             U"99:99AM",
                             U"1\\999",
                             U"1\\899,",
                             U"2019",
                             U"(1\\999).",
                             U"8\\th",
                             U"1st",
                             U"2nd",
                             U"9999999",
                             U"00099999",
                             U"9999999999",
                             U"(999) 999-9999",
                             U"09-999 9999",
                             U"+99 999",
                             U"99999",
                             U"8-8",
                             U"8–8",
                             U"9.9.9",
                             U"X8",
                             U"XX8",
                             U"XX-9999",
                             U"XXX999",
                             U"999999-X",
                             U"(8-X)",
                             U"ZZZZZ",
                             U"ZZZZZZZZ",
                             U"ZZ/ZZZ",
                             U"XXX",
                             U"XX",
                             U"XXXX",
                             U"X.",
                             U"X.X.",
                             U"X/X",
                             U"(X)",
                             U"(x)",
                             U"x.",
                             U"[8]",
                             U"[9, 8]",
                             U"#8",
                             U"\\No. 8",
                             U"\\No.8,",
                             U"8xx",
                             U"8X",
                             U"8XX",
                             U"x8",
                             U"W8",
                             U"9/9",
                             U"8°",
                             U"8°C",
                             U"9½",
                             U"¼",
                             U"9¾",
                             U"§ 8",
                             U"© 2099",
                             U"8×8",
                             U"±9",
                             U"8 µm",
                             U"8¢",
                             U"¥8",
                             U"W®",
                             U"N™",
                             U"¶ 9",
                             U"W†",
                             U"•",
                             U"II",
                             U"III",
                             U"IV.",
                             U"VII",
                             U"\\XI",
                             U"ii.",
                             U"(iv)",
                             U"I",
                             U"W@W.com",
                             U"www.W.org",
                             U"http://W.W/W",
                             U"W_W",
                             U"W/W",
                             U"W.W",
                             U"<W>",
                             U"{W}",
                             U"--W",
                             U"-x",
                             U"W()",
                             U"W=8",
                             U"***",
                             U"*W*",
                             U"&",
                             U":",
                             U"-",
                             U"=",
                             U"*",
                             U"/",
                             U"^^^",
                             U"^^^^^^",
                             U"xxxx",
                             U"Xxxxx",
                             U"W.W@W.com",
                             U"<W.x.W@W9.W.org>",
                             U"W@W.edu",
                             U"@W",
                             U"@ 8",
                             U"\\x8",
                             U"8 × 8",
                             U"8 × 8 cm",
                             U"9 × 9",
                             U"½,",
                             U"9½",
                             U"8 ½",
                             U"©",
                             U"`W'",
                             U"``W''",
                             U"`W`",
                             U"\"\"\"",
                             U"\"\"\"W",
                             U"H2O",
                             U"CO2",
                             U"W0",
                             U"W1",
                             U"x1",
                             U"W[0]",
                             U"W[1]",
                             U"8 ± 9",
                             U"±8%",
                             U"©",
                             U"½",
                             U"¶",
                             U"§§ 8,",
                             U"$",
                             U"%",
                             U"~8%",
                             U"~$8",
                             U"8&8",
                             U"X&X",
                             U"XX & XX",
                             U"X9X",
                             U"XX9",
                             U"X99",
                             U"XX000999",
                             U"000999999999",
                             U"09Xxx2019",
                             U"19th",
                             U"10th",
                             U"11th",
                             U"8 lb.",
                             U"8 oz.",
                             U"8 ft.",
                             U"8ML",
                             U"8KG",
                             U"8g",
                             U"8pt",
                             U"8PCS",
                             U"8pm",
                             U"Q.",
                             U"A.",
                             U"Q9",
                             U"v.",
                             U"p. 8",
                             U"pp. 8–8.",
                             U"I,",
                             U"II,",
                             U"III,",
                             U"VI",
                             U"xii",
                             U"xv",
                             U"xix)",
                             U"I/O",
                             U"AI",
                             U"OS",
                             U"{W W}",
                             U"{W},",
                             U"[W W]",
                             U"[X]",
                             U"[]",
                             U"{}",
                             U"W[9]",
                             U"W(W,",
                             U"W(W):",
                             U"__W__",
                             U"_W_",
                             U"W_W_W",
                             U"/*",
                             U"*/",
                             U"//",
                             U"W/W/W.",
                             U"/W",
                             U"\\\\W",
                             U"\\\\W{W}",
                             U"$W",
                             U"${W}",
                             U"%x",
                             U"W++",
                             U"==",
                             U"<=",
                             U">",
                             U"<",
                             U"+",
                             U"|",
                             U"&&",
                             U"#W",
                             U"W;",
                             U"~/W",
                             U"--",
                             U"!!",
                             U"^^",
                             U"^W^",
                             U"W^W",
                             U"^^^^",
                             U"^ ^ ^",
                             U"^^^^^^^^",
                             U"XXXXX",
                             U"XXXXXXX",
                             U"XXX XXX",
                             U"(XXX)",
                             U"(XX)",
                             U"(XXXX.X)",
                             U"Xxxxxxx",
                             U"xxxxxx",
                             U"xx",
                             U"xxx"};
constexpr Pattern labels[] = {U"W",     U"W",   U"W",   U"W W", U"W:",  U"W :",  U"W.",    U"W,",
                              U"(W)",   U"N",   U"N",   U"N,",  U"N N", U"X. N", U"Mr. N", U"Mrs. N",
                              U"Dr. N", U"N's", U"W-W", U"W #", U"W!",  U"W & W"};
constexpr Pattern wordsOfForms[] = {
    U"Total",  U"Subtotal", U"Tax",      U"Cash",        U"Change",   U"Amount",   U"Price",   U"Qty",
    U"Item",   U"Date",     U"Time",     U"Invoice",     U"Receipt",  U"Tel",      U"Fax",     U"No",
    U"ID",     U"Ref",      U"Name",     U"Address",     U"Street",   U"Road",     U"Inc",     U"Ltd",
    U"Co",     U"Sales",    U"Discount", U"Paid",        U"Due",      U"Balance",  U"Card",    U"Account",
    U"Number", U"Order",    U"Code",     U"Description", U"Thank",    U"you",      U"Page",    U"Table",
    U"Figure", U"Section",  U"Chapter",  U"January",     U"February", U"March",    U"April",   U"May",
    U"June",   U"July",     U"August",   U"September",   U"October",  U"November", U"December"};
// What running text has around and between its words, more often than the sources show it.
constexpr Pattern marks[] = {
    U"“W”",   U"“W",    U"W,”",   U"W.”",   U"W?”",     U"‘W’",    U"‘W",    U"W,’", U"\"W\"", U"\"W",     U"W.\"",
    U"W—W",   U"W — W", U"W – W", U"W--W",  U"W - W",   U"W!",     U"W?",    U"W;",  U"W:",    U"(W",      U"W)",
    U"W).",   U"[W]",   U"W’s",   U"W...",  U"W . . .", U"«W»",    U"« W »", U"„W“", U"¿W?",   U"¡W!",     U"`W'",
    U"I’ll",  U"I",     U"I’m",   U"don’t", U"W-W",     U"W · W",  U"O",     U"“I",  U"“I’ll", U"‘I’d",    U"\"I",
    U"'I've", U"I’ve",  U"I’d",   U"“It’s", U"“We’ll",  U"you’re", U"W,’”",  U"W.’", U"W?’",   U"W!”",     U"W!’",
    U"“‘W",   U"’80s",  U"’em",   U"W’",    U"W...”",   U"W...’",  U"W”,",   U"W”.", U"W),",   U"W.)",     U"W.]",
    U"-- N",  U"— N",   U"—N",    U"• W",   U"• N",     U"W—",     U"N",     U"N",   U"N,",    U"X. X. N", U"O N",
    U"McN",   U"Is",    U"In",    U"If"};

char32_t capital(char32_t letter) { return isSmall(letter) && otherCaseOf(letter) ? otherCaseOf(letter) : letter; }

void capitalise(std::u32string& line, bool allLetters) {
    for (size_t i = 0; i < line.size(); ++i)
        if (allLetters || i == 0 || line[i - 1] == ' ') line[i] = capital(line[i]);
}

std::vector<std::u32string> linesOf(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("cannot read " + path);
    std::vector<std::u32string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(fromUtf8(line));
    return lines;
}

}

LineTexts::LineTexts(const std::string& textFile, const std::string& wordFile) {
    for (const std::u32string& paragraph : linesOf(textFile)) text += paragraph + U' ';
    for (std::u32string& word : linesOf(wordFile))
        if (!word.empty() && word.find('\'') == word.npos) (isCapital(word[0]) ? names : words).push_back(word);
}

std::u32string LineTexts::runningText(Dice& dice, size_t length) const {
    constexpr int longestWord = 24;
    size_t start = size_t(dice.below(int(text.size()) - 1000));
    for (int i = dice.percent(4) ? longestWord : 0; i < longestWord && text[start] != ' '; ++i) ++start;
    if (text[start] == ' ') ++start;
    size_t end = start + length;
    const bool isDivided = dice.percent(7) && length > 3 && isSmall(text[end - 2]) && isSmall(text[end - 1]) &&
                           isSmall(text[end]) && isSmall(text[end + 1]);
    if (isDivided) return text.substr(start, length) + U'-';
    while (end < start + length + longestWord && text[end] != ' ') ++end;
    return text.substr(start, end - start);
}

std::u32string LineTexts::wordOfText(Dice& dice) const {
    for (;;) {
        std::u32string word = runningText(dice, 1);
        std::erase_if(word, [](char32_t letter) { return !isSmall(letter) && !isCapital(letter); });
        if (!word.empty()) return word;
    }
}

std::u32string LineTexts::filledIn(Pattern pattern, Dice& dice) const {
    std::u32string result;
    const auto anyOf = [&](char32_t first, int count) { result += first + char32_t(dice.below(count)); };
    for (size_t i = 0; i < pattern.size(); ++i) {
        switch (pattern[i]) {
        case '\\': result += pattern[++i]; break;
        case '8':
            anyOf('1', 9);
            for (int more = int(dice.upTo(4.5)); more > 0; --more) anyOf('0', 10);
            break;
        case '9': anyOf('0', 10); break;
        case 'X': anyOf('A', 26); break;
        case 'x': anyOf('a', 26); break;
        case 'Z': dice.percent(50) ? anyOf('0', 10) : anyOf('A', 26); break;
        case 'N': result += dice.oneOf(names); break;
        case 'W': result += dice.percent(25) ? dice.oneOf(words) : wordOfText(dice); break;
        case '^':
            result += lineAlphabet[size_t(2 + dice.below(dice.percent(50) ? 94 : int(lineAlphabet.size()) - 2))];
            break;
        default: result += pattern[i];
        }
    }
    return result;
}

std::u32string LineTexts::entry(Dice& dice) const {
    const int kind = dice.below(100);
    if (kind < 24) return filledIn(dice.oneOf(amounts), dice);
    if (kind < 62) return filledIn(dice.oneOf(codes), dice);
    if (kind < 70) return std::u32string(dice.oneOf(wordsOfForms)) + (dice.percent(25) ? U":" : U"");
    return filledIn(dice.oneOf(labels), dice);
}

std::u32string LineTexts::anyLine(Dice& dice, int percentOfForms) const {
    const size_t length = size_t(dice.percent(15) ? 1 + dice.below(10) : 14 + dice.below(26));
    const bool isForm = dice.percent(percentOfForms);
    std::u32string line;
    while (line.size() < length) {
        if (!line.empty()) line += ' ';
        if (isForm || dice.percent(13))
            line += entry(dice);
        else if (dice.percent(22))
            line += filledIn(dice.oneOf(marks), dice);
        else
            line += runningText(dice, dice.percent(60) ? length - line.size() + 1 : size_t(1 + dice.below(15)));
    }
    if (dice.percent(isForm ? 50 : 7))
        capitalise(line, true);
    else if (dice.percent(isForm ? 60 : 5))
        capitalise(line, false);
    if (dice.percent(60)) std::ranges::replace(line, U'\'', U'’');
    return line;
}

}

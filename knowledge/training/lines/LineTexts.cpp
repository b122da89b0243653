/*
 * Makes up lines of text that imitate running text, bills and forms. The constructor loads a
 * running text and a word list and notes where the small letters beyond ASCII stand; after that
 * the object no longer changes, and only the dice move on from line to line. anyLine joins pieces
 * until a drawn length is reached: stretches cut from the text, words picked for a rare letter, or
 * patterns from the lists below, which filledIn turns into characters. Signs such as ↑ and ↔ pass
 * through into the result, for the code that prints it.
 */
#include "LineTexts.h"

#include "CodePage.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <stdexcept>

namespace maker {

namespace {

// Limits how far a search for a blank may run. It is also the margin that the constructor keeps at
// both ends of the text for wordWithAnyLetter.
constexpr int longestWord = 24;

using Pattern = std::u32string_view;

// Lists of patterns, which two blanks part. What stands twice comes twice as often.
// 9: a digit, 8: one to four of them, X: a capital, x: a small letter, Z: a digit or a capital, W: a word,
// N: a name, ^: any character. What follows \ stands for itself.
constexpr Pattern amounts = UR"~(
    8.99  8.99  9.99  99.99  0.00  8.00  8.90  8.50  8,99  9,999.99  -8.99  (8.99)  XX8.99  8.99X  8.99 X  @8.99
    8  8  9  1  +8  9.  8,  8.  (8)  8,999  8,000  8.9  0.999  8%  9.9%  (9.9%)  9.9\x
    $8.99  $8  $9,999  £8  €8,99  8 €  9 \x 8.99  9\x8  9*8.99
    8€  8,99€  9.999,99 €  8 999€  9'999.99  9'999'999.00  8'999  99'999  8c
    8 ÷ 9  8÷9  8 ÷ 8 = 9  9.9 ÷ 8  8 + 9  8 + 9  8+9  8 + 8 = 9  8+9=8  9.9 + 8
)~";
// A placeholder that must stay as it is needs a backslash: 1\999 keeps 1 and 9 and draws two
// digits, which gives years such as 1974, and \No keeps its N from becoming a name.
constexpr Pattern codes = UR"~(
    99/99/2099  09/19/99  99-99-2099  99.99.1999  2099-09-19  09Xxx2019  19:99  09:99:99  9:99 PM  99:99AM  8pm
    1\999  1\899,  2019  (1\999).  1\999–1\999  8th  1st  2nd  10th  11th  19th  9½  8 ½  ½  ½,  ¼  9¾  9/9
    9999999  00099999  9999999999  000999999999  (999) 999-9999  09-999 9999  +99 999  99999  8-8  8–8  9.9.9
    X8  X8  XX8  XX9  X99  X9X  Q9  F1  XX-9999  XXX999  XXXX0  XXXX1  XX000999  999999-X  (8-X)  ZZZZZ  ZZZZZZZZ  ZZ/ZZZ
    XX  XXX  XXXX  XXXXX  XXXXXXX  XXX XXX  (XX)  (XXX)  (XXXX.X)  X.  X.X.  X/X  X&X  XX & XX  8&8  Q.  A.  Qtr.  I/O  AI  OS
    xx  xxx  xxxx  xxxxxx  Xxxxx  Xxxxxxx  x.  v.  (X)  (x)  [X]  [8]  [9, 8]  #8  \No. 8  \No.8,  p. 8  pp. 8–8.
    I  I,  II  II,  III  III,  IV.  VI  VII  \XI  ii.  (iv)  \xii  \xv  \xi\x)
    8xx  8X  8XX  8g  8pt  8 lb.  8 oz.  8 ft.  8ML  8KG  8PCS  8 µm  8°  8°C  8¢  ¥8  x8  x1  \x8  W8  W0  W1  H2O  CO2
    8×8  9 × 9  8 × 8 cm  ±9  ±8%  8 ± 9  ~8%  ~$8  § 8  §§ 8,  ¶  ¶ 9  ©  © 2099  W®  N™  W†  •
    W@W.com  W.W@W.com  W@W.edu  <W.x.W@W9.W.org>  @W  @ 8  www.W.org  http://W.W/W  W.W  W/W  W/W/W.  /W  /W/W  ~/W  .W
    W_W  W_W_W  _W_  __W__  _XX_XXXX  <W>  {W}  {W},  {W W}  [W W]  []  {}  W[0]  W[1]  W[9]  W()  W(W,  W(W):  W=8  W=W  W;
    --W  -x  \\W  \\W{W}  $W  ${W}  %x  #W  W++  *W*  `W'  ``W''  `W`  """  """W  /*  */  //  ==  <=  >>  &&  ||  --  !!
    XXX/N  XXXX/XXX  XX8/XX8  x9[9]  x1  W1  XXX-11  XXXX0,  XXX0  8 X.9x 8  8 X.X. 8,  X.X.X. § 8(x)  (XXXX.X)  9.9\x  \N/A  n/a
    ls -l  -l  -xl  xxxl9  W9  __x8  __W  >> W  > > W  0\x0f9a  0f  9e0f9c  RAID0  RAID1  RAID10  """  W"""
    - 9 -  -9-  -8-  * * *  ====  ...  . . .  {  }  };  Q9 FY99  9Q99  1H99  11:19  11/11  (1\999-1\999)  10th;  1st,
    ***  &  :  -  =  *  /  $  %  >  <  +  |  ^^  ^^^  ^^^^  ^^^^^^  ^^^^^^^^  ^ ^ ^  ^W^  W^W
)~";
// The arrows are no placeholders, so they reach the line as they stand: W↑9 becomes a word, the
// sign ↑ and a digit.
constexpr Pattern manners = UR"~(
    1↑st  21↑st  31↑st↕,  2↑nd  22↑nd  2↑nd↕,  3↑rd  23↑rd  3↑rd↕.  9↑th  19↑th  19↑th↕,  29↑th  9↑th↕.  99↑th  1↑er  9↑e  1↑o  n↑o
    W↑9  W↑99  W.↑9  W.↑99  W,↑9  W,↑99  W.”↑9  N↑9↕,  N↑x  W.↑x  ↑9↕W  ↑9 N  ↑x↕N  m↑2  cm↑3  10↑9  10↑-9  x↑2  $9↑99
    W↑9,9  W.↑9,99  W,↑99,99  W↑9–9↕.  W.↑99–99  W↑9,9,9  N↑9,9  N↑x,x↕,  N↑9,↕*  W↑9)  W↑[9]
    H↓2↕O  CO↓2  CO↓2↕,  O↓2  X↓9↕X↓9  XX↓9  x↓9  x↓i  B↓12  ↔W  ↔W  ↔W  ↔W,  ↔N  ↔N  ↔N ↔N  ↔CHAPTER  ↔W ↔W
    T⇣E↕\X  L⇡A↕T⇣E↕\X  L⇡A↕T⇣E↕\X,  XxxT⇣E↕\X
)~";
constexpr Pattern labels = UR"~(
    W  W  W  W W  W:  W :  W.  W,  (W)  W-W  W #  W!  W & W  N  N  N,  N N  X. N  Mr. N  Mrs. N  Dr. N  N's
)~";
constexpr Pattern wordsOfForms = UR"~(
    Total  Subtotal  Ta\x  Cash  Change  Amount  Price  Qty  Item  Date  Time  Invoice  Receipt  Tel  Fa\x  \No  ID  Ref
    \Name  Address  Street  Road  Inc  Ltd  Co  Sales  Discount  Paid  Due  Balance  Card  Account  \Number  Order  Code
    Description  Thank  you  Page  Table  Figure  Section  Chapter  January  February  March  April  May  June  July
    Revenue  Income  Assets  Equity  Shares  Rating  Estimates  Company  LLC  Corp  Plaintiff  Court  Email  Phone
    August  September  October  \November  December
)~";
// What running text has around and between its words, more often than the sources show it.
constexpr Pattern marks = UR"~(
    “W”  “W  W,”  W.”  W?”  W!”  W”,  W”.  "W"  "W  W."  ‘W’  ‘W  W,’  W.’  W?’  W!’  “‘W  W,’”  `W'  `N
    «W»  «W  « W »  „W“  „N  ¿W?  ¡W!  (W  W)  W).  W),  W.)  [W]  [N  W.]  W!  W?  W;  W:  W,  W.  W · W  • W  • N
    W—W  W — W  W – W  W--W  W - W  W-W  W—  W.—N  W,—W  W.”—N  -- N  — N  —N  W...  W...”  W...’
    W . . .  W . . . .  W . . .”  W . . . ”  W . . . ’  . . . W  ...W  daß  muß,  ließ.  Fuß  N’s  n’est  d’un  ma’am
    W’s  W’  don’t  you’re  ’\80s  ’em  ’Tis  L’W  l’W  l’XX  d’W  I’ll  I’m  I’ve  I’d  “I  “I’ll  ‘I’d  "I  'I've  “It’s  “\We’ll
    W, “N  W, "N  W, “I  W. A  x. A  W. The  W: “W  W,---W  W---W  W--W  II’s  Ill  I’ll  All  \Will  Miller  Office  if’s
    W- W  W. -- N  XXX’xx  XXX’XX  XXX’s  XXXI  XXI-W  XXIs  XXXI’xx  İxxxx  İçin  İlk  İşlem  İki  İstanbul  d’œil  cœur
    I  O  O N  N  N  N,  X. X. N  McN  Is  In  If
)~";

// Cuts up the list anew on each call. A single blank stays within a pattern, so that "8.99 X
// @8.99" holds the two patterns "8.99 X" and "@8.99". The views point into the constant lists and
// so outlive this call.
Pattern anyPatternOf(Pattern list, Dice& dice) {
    std::vector<Pattern> patterns;
    for (size_t first = 0; (first = list.find_first_not_of(U" \n", first)) != list.npos;) {
        // Either search may give npos, the largest value, so the minimum is still the nearer end,
        // and substr shortens what would reach past the list.
        patterns.push_back(list.substr(first, std::min(list.find(U"  ", first), list.find('\n', first)) - first));
        first += patterns.back().size();
    }
    return dice.oneOf(patterns);
}

// A small letter for which otherCaseOf gives 0 is kept, or a zero would get into the line.
char32_t capital(char32_t letter) { return isSmall(letter) && otherCaseOf(letter) ? otherCaseOf(letter) : letter; }

void capitalise(std::u32string& line, bool allLetters) {
    // Looked up before the loop, which turns these very letters into capitals. With one of them in
    // the line, i becomes İ.
    const bool isTurkish = line.find_first_of(U"ığş") != line.npos;
    for (size_t i = 0; i < line.size(); ++i)
        if (allLetters || i == 0 || line[i - 1] == ' ') line[i] = isTurkish && line[i] == 'i' ? U'İ' : capital(line[i]);
}

std::vector<std::u32string> linesOf(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("cannot read " + path);
    std::vector<std::u32string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(fromUtf8(line));
    return lines;
}

}

LineTexts::LineTexts(LineScript script, const std::string& textFile, const std::string& wordFile) : script(script) {
    // The blank parts the last word of a line from the first of the next, as the searches for
    // whole words go by blanks.
    for (const std::u32string& paragraph : linesOf(textFile)) text += paragraph + U' ';
    for (std::u32string& word : linesOf(wordFile))
        if (!word.empty() && word.find('\'') == word.npos) (isCapital(word[0]) ? names : words).push_back(word);
    std::map<char32_t, std::vector<size_t>> places;
    // The margin lets wordWithAnyLetter step up to longestWord letters either way without checking
    // the bounds. Letters with a negative class in this script are passed over.
    for (size_t i = longestWord; i + longestWord < text.size(); ++i)
        if (text[i] > 0x7F && isSmall(text[i]) && lineClassOf(script, text[i]) >= 0) places[text[i]].push_back(i);
    // The letters themselves are dropped. Drawing a list first and a place in it second makes each
    // letter equally likely, however often the text has it.
    for (auto& [letter, its] : places) placesOfLetters.push_back(std::move(its));
}

std::u32string LineTexts::runningText(Dice& dice, size_t length) const {
    // The text must be longer than 1000 characters. Those left free at its end make room for the
    // search for a word's start, the length asked for and the search for a word's end, none of
    // which checks the bounds.
    size_t start = size_t(dice.below(int(text.size()) - 1000));
    // Moves on to a blank so that the piece starts with a whole word. In 4 of 100 cases the loop
    // is skipped, and the piece may start inside one.
    for (int i = dice.percent(4) ? longestWord : 0; i < longestWord && text[start] != ' '; ++i) ++start;
    if (text[start] == ' ') ++start;
    size_t end = start + length;
    // The cut needs two small letters on either side, so "learning" may become "lear-" but not
    // "learnin-".
    const bool isDivided = dice.percent(7) && length > 3 && isSmall(text[end - 2]) && isSmall(text[end - 1]) &&
                           isSmall(text[end]) && isSmall(text[end + 1]);
    if (isDivided) return text.substr(start, length) + U'-';
    while (end < start + length + longestWord && text[end] != ' ') ++end;
    return text.substr(start, end - start);
}

std::u32string LineTexts::wordOfText(Dice& dice) const {
    // A length of 1 grows to the next blank and so gives a word. If it held only figures or signs,
    // nothing is left and another is drawn, so the text must contain letters for this to end.
    for (;;) {
        std::u32string word = runningText(dice, 1);
        std::erase_if(word, [](char32_t letter) { return !isSmall(letter) && !isCapital(letter); });
        if (!word.empty()) return word;
    }
}

std::u32string LineTexts::wordWithAnyLetter(Dice& dice) const {
    const std::vector<size_t>& places = dice.oneOf(placesOfLetters);
    const bool beginsSentence = dice.percent(30);
    size_t place = dice.oneOf(places);
    // Looks for a place at the start of a word, but gives up after 100 draws, since a letter may
    // hardly ever stand there. The last place drawn then serves.
    for (int tries = beginsSentence ? 100 : 0; tries > 0 && text[place - 1] != ' '; --tries) place = dice.oneOf(places);
    size_t first = place, end = place + 1;
    const bool standsAlone = beginsSentence && dice.percent(12);
    while (!standsAlone && place - first < longestWord && text[first - 1] != ' ') --first;
    while (!standsAlone && end - place < longestWord && text[end] != ' ') ++end;
    std::u32string word = text.substr(first, end - first);
    // A word for the start of a sentence gets only its first letter raised; of the others, 35 in
    // 100 become capitals throughout.
    if (beginsSentence || dice.percent(35)) capitalise(word, !beginsSentence);
    return word;
}

// Reads the pattern once and only appends, so an X or N inside a drawn word or name is not
// replaced again. A backslash must have a character after it, which is read without a check.
std::u32string LineTexts::filledIn(Pattern pattern, Dice& dice) const {
    std::u32string result;
    const auto anyOf = [&](char32_t first, int count) { result += first + char32_t(dice.below(count)); };
    for (size_t i = 0; i < pattern.size(); ++i) {
        switch (pattern[i]) {
        case '\\': result += pattern[++i]; break;
        case '8':
            // The first digit is 1 to 9, so the number does not start with a zero.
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
            // The first two classes are never drawn. Half the draws stay among the 94 after them
            // and the rest spread over all the others, so the script needs at least 96 classes.
            result +=
                classesOf(script)[size_t(2 + dice.below(dice.percent(50) ? 94 : int(classesOf(script).size()) - 2))];
            break;
        default: result += pattern[i];
        }
    }
    return result;
}

std::u32string LineTexts::entry(Dice& dice) const {
    const int kind = dice.below(100);
    if (kind < 24) return filledIn(anyPatternOf(amounts, dice), dice);
    if (kind < 62) return filledIn(anyPatternOf(codes, dice), dice);
    if (kind < 70) return filledIn(anyPatternOf(wordsOfForms, dice), dice) + (dice.percent(25) ? U":" : U"");
    return filledIn(anyPatternOf(labels, dice), dice);
}

std::u32string LineTexts::anyLine(Dice& dice, int percentOfForms) const {
    // A length to reach, not a limit: the last piece is added whole, so the line may get longer.
    const size_t length = size_t(dice.percent(15) ? 1 + dice.below(10) : 14 + dice.below(26));
    const bool isForm = dice.percent(percentOfForms);
    std::u32string line;
    while (line.size() < length) {
        // The blank may already bring the line to its full length, which is why running text below
        // is asked for one character more than is left: at 20 of 20 it is still asked for 1, not
        // 0.
        if (!line.empty()) line += ' ';
        // Each test sees only what the ones before it left. Outside forms a piece is an entry in
        // about 13 of 100 cases, a manner in 9, a word with a rare letter in 11, marks in 16 and
        // running text in 51.
        if (isForm || dice.percent(13))
            line += entry(dice);
        else if (dice.percent(10))
            line += filledIn(anyPatternOf(manners, dice), dice);
        else if (dice.percent(14))
            line += wordWithAnyLetter(dice);
        else if (dice.percent(24))
            line += filledIn(anyPatternOf(marks, dice), dice);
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

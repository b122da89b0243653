#include "classify/languages/WordVerification.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/punctuation/ChunkRuns.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/Words.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace {

int gapBehind(const SChunk& left) { return left.next->box.left - left.box.right - 1; }

struct UsualGaps {
    int letters = 0, words = 0;
};

// A line of one word has spaces like those of its print.
UsualGaps usualGapsOf(const TextLine& line) {
    std::vector<int> letters, words;
    for (const WordChunk& word : wordsOf(line)) {
        for (const SChunk& chunk : chunksOf(word))
            if (chunk.next) letters.push_back(gapBehind(chunk));
        if (word.next) words.push_back(word.next->box.left - word.box.right - 1);
    }
    const int usual = letters.empty() ? 0 : std::max(medianOf(letters), 0);
    return {usual, words.empty() ? usual + 2 * line.metrics.charWidth / 3 : medianOf(words)};
}

int chunksFrom(const SChunk* chunk) {
    int count = 0;
    for (; chunk; chunk = chunk->next) ++count;
    return count;
}

bool isKnown(const WordChunk& word, SChunk* first) {
    WordChunk part{};
    part.schunks = first;
    part.passFlags = word.passFlags;
    part.region = word.region;
    return Lex_CheckWordCopy(&part, Visit::Last) & Pass::InLexicon;
}

bool areBothKnown(const WordChunk& word, SChunk& left) {
    SChunk* right = std::exchange(left.next, nullptr);
    const bool areKnown = isKnown(word, word.schunks) && isKnown(word, right);
    left.next = right;
    return areKnown;
}

// What stands in brackets is no part of the word before, except a short ending: "licence(s)".
bool opensBracket(const SChunk& left) {
    constexpr int longestEnding = 4;
    return isText(left) && firstCharacter(left.next) == '(' && chunksFrom(left.next) > longestEnding;
}

// A capital after a small letter or a dash is rather the start of the next word than a part of this one. Only hyphens
// and dashes with white before them are parted from names: "Paris—London".
bool startsName(const WordChunk& word, const SChunk& left) {
    const bool isDash = isReadAs(left, "-") || firstCharacter(&left) == Sign::ShortDash;
    const bool isBehindDash = isDash && (&left == word.schunks || Box_Width(left.box) < Box_Width(left.next->box));
    const bool isInitial = left.next->next && isReadAs(*left.next->next, ".");
    return (isBehindDash || beginsWith(&left, Char::Small) || (isInitial && beginsWith(&left, Char::ClosesWord))) &&
           beginsWith(left.next, Char::Capital) && (isInitial || beginsWith(left.next->next, Char::Letter));
}

bool isShortStroke(const SChunk* chunk) {
    return firstCharacter(chunk) == '-' || firstCharacter(chunk) == Sign::ShortDash;
}

// What follows counts white in tenths of a usual space.
constexpr int never = 1000;

// Many faces set the space behind a stop or a comma narrow. What follows tells that there is one.
int leastSpaceBehindMark(const SChunk& mark) {
    const SChunk *next = mark.next, *text = next;
    while (text && isQuoteStroke(*text)) text = text->next;
    const bool isBeforeWord = beginsWith(text, Char::Letter);
    if (isOneOf(",;!?", firstCharacter(&mark)) && isBeforeWord) return text == next || text != next->next ? 2 : never;
    if (isReadAs(mark, "-")) return beginsWith(next, Char::Small) ? 6 : never; // "pre- and post-war"
    if (!isReadAs(mark, ".")) return never;
    if (isShortStroke(next) && isShortStroke(next->next)) return 2;
    return beginsWith(next, Char::Capital) && !beginsWith(next->next, Char::Capital | Char::Sign) ? 3 : never;
}

// As in "Lilly & Co."; between capitals it joins: "R&D".
bool standsBesideAnd(const WordChunk& word, const SChunk& left) {
    const bool endsWord = beginsWith(&left, Char::Small) && firstCharacter(left.next) == '&';
    return endsWord || (&left == word.schunks && firstCharacter(&left) == '&' && isText(*left.next));
}

// ". . .", which is no row of leaders: only the gap tells it from "...".
bool isSpacedEllipsis(const SChunk& left, const UsualGaps& usual) {
    constexpr int mostPoints = 4;
    return isReadAs(left, ".") && isReadAs(*left.next, ".") && chunksFrom(&left) <= mostPoints &&
           8 * gapBehind(left) >= 7 * usual.words;
}

// An f leans over the space behind it, and the tails of J and f reach under the one before them.
int seenGapBehind(const WordChunk& word, const SChunk& left) {
    const SChunk& right = *left.next;
    const int overF = firstCharacter(&left) == 'f' ? Box_Height(left.box) / 8 : 0, tail = Box_Height(right.box) / 8;
    const bool hasTail = isReadAs(right, "J") || (isReadAs(right, "f") && right.box.bottom - word.baseRow >= tail);
    return gapBehind(left) + overF + (hasTail ? tail : 0);
}

// The white behind a 1 belongs to its own width, that beside a dash to the dash, and few marks stand apart from what
// they close.
bool mayStandApart(const SChunk& left) {
    return !isReadAs(left, "1") && !beginsWith(&left, Char::Hyphen) &&
           !beginsWith(left.next, Char::Hyphen | Char::ClosesWord);
}

// How much white behind a chunk is a space.
int leastSpaceBehind(const WordChunk& word, const SChunk& left, bool isBehindLetter) {
    return std::min({startsName(word, left) ? 5 : never, isBehindLetter ? leastSpaceBehindMark(left) : never,
                     mayStandApart(left) ? 9 : never});
}

// "ofpeace": an f may lean all over the space, so that only the lexicon tells where a short word ends.
SChunk* findShortWordBeforeSpace(const WordChunk& word) {
    constexpr int longest = 3;
    int letters = 0;
    for (SChunk& left : chunksOf(word)) {
        letters += isText(left);
        if (letters > longest || !left.next) break;
        if (letters > 1 && isReadAs(left, "f") && isText(*left.next) && areBothKnown(word, left)) return &left;
    }
    return nullptr;
}

// The last chunk before a space that was not seen, or null.
SChunk* findSpace(const WordChunk& word, const UsualGaps& usual) {
    constexpr uint32_t ofCapital = Pass::DropCapital | Pass::JoinedToCapital;
    if (!word.schunks || word.wordFlags & Word::Leader || word.passFlags & ofCapital) return nullptr;
    const int space = std::max(usual.words - usual.letters, 2);
    bool isLettersOnly = !(word.passFlags & Pass::InLexicon), isBehindLetter = false;
    for (SChunk& left : chunksOf(word)) {
        isLettersOnly = isLettersOnly && beginsWith(&left, Char::Letter | Char::ClosesWord);
        if (!left.next) break;
        if (standsBesideAnd(word, left) || isSpacedEllipsis(left, usual)) return &left;
        if (opensBracket(left) && 9 * (gapBehind(left) - usual.letters) >= Box_Height(left.box)) return &left;
        const int white = seenGapBehind(word, left) - usual.letters;
        if (10 * white >= leastSpaceBehind(word, left, isBehindLetter) * space) return &left;
        isBehindLetter = isText(left);
    }
    return isLettersOnly ? findShortWordBeforeSpace(word) : nullptr;
}

// On a typewriter, a speck that was taken for a letter at first leaves its place empty.
SChunk* findEmptyPlace(const WordChunk& word, const LetterGrid& grid) {
    if (word.wordFlags & Word::Leader) return nullptr;
    for (SChunk& left : chunksOf(word))
        if (left.next && grid.firstPlace(left.next->box) > grid.lastPlace(left.box) + 1) return &left;
    return nullptr;
}

void partAfter(TextLine& line, WordChunk& word, SChunk& last) {
    WordChunk* rest = Wc_NewRaw();
    *rest = word;
    rest->fragments = nullptr;
    rest->nextPending = rest->prevPending = nullptr;
    rest->schunks = std::exchange(last.next, nullptr);
    rest->prev = &word;
    (word.next ? word.next->prev : line.lastWord) = rest;
    word.next = rest;
    for (WordChunk* part : {&word, rest}) {
        Wc_BoxFromSChunks(part);
        if (isKnown(*part, part->schunks))
            part->passFlags |= Pass::InLexicon;
        else
            part->passFlags &= ~uint32_t(Pass::InLexicon);
    }
}

bool holdsLettersOnly(const WordChunk& word) {
    return std::ranges::all_of(chunksOf(word),
                               [](const SChunk& chunk) { return beginsWith(&chunk, Char::Letter | Char::Sign); });
}

bool isKnownTogether(const WordChunk& left, const WordChunk& right) {
    SChunk& seam = *lastChunk(left);
    seam.next = right.schunks;
    const bool isWord = isKnown(left, left.schunks);
    seam.next = nullptr;
    return isWord;
}

// "Found" and "ation": only together they are a word.
bool areHalves(const WordChunk& left, const WordChunk& right) {
    const bool hasLetters = right.schunks->next && isText(*right.schunks) && isText(*right.schunks->next); // no initial
    if (!hasLetters || !isText(*lastChunk(left)) || !holdsLettersOnly(left) || !holdsLettersOnly(right)) return false;
    if (isKnown(left, left.schunks) && isKnown(right, right.schunks)) return false;
    return isKnownTogether(left, right);
}

bool isDigit(const SChunk* chunk) { return beginsWith(chunk, Char::Digit); }

// "10." and "75": tills print the point at the left of its place.
bool isFractionBehindPoint(const WordChunk& left, const WordChunk& right) {
    const SChunk* last = left.schunks;
    while (isDigit(last)) last = last->next;
    const bool isPoint = last && last != left.schunks && !last->next && (isReadAs(*last, ".") || isReadAs(*last, ","));
    const SChunk* second = right.schunks->next;
    return isPoint && isDigit(right.schunks) && isDigit(second) && !isDigit(second->next);
}

// A 1 is narrow, and in some typefaces as far from the next digit as the wide ones are.
bool isNumberCutBehindOne(const WordChunk& left, const WordChunk& right) {
    constexpr std::string_view strokes = "1Il";
    const int first = firstCharacter(left.schunks);
    return !left.schunks->next && first && strokes.find(char(first)) != strokes.npos && isDigit(right.schunks);
}

// "02:51" and ":40", "(1" and "st ed.": in such typefaces, too.
bool isCutBehindLastOne(const WordChunk& left, const WordChunk& right) {
    const SChunk &one = *lastChunk(left), &next = *right.schunks;
    const bool isFirst = isReadAs(next, "s") && next.next && isReadAs(*next.next, "t") && !isText(*left.schunks);
    return isReadAs(one, "1") && (isFirst || beginsWith(&next, Char::ClosesWord) || isReadAs(next, "\xB0"));
}

// Addresses have no spaces, but much white around their points and slashes.
bool isAddressWithRest(const WordChunk& left, const WordChunk& right) {
    constexpr std::string_view marks = "./:@_-";
    const std::string text = textOf(left), rest = textOf(right);
    const bool isAddress = text.find("http") != text.npos || text.find("www.") != text.npos;
    return isAddress && !rest.empty() &&
           (marks.find(text.back()) != marks.npos || marks.find(rest.front()) != marks.npos);
}

// "You" and "’re", "can’" and "t": the white beside an apostrophe may look like a space.
bool isCutAtApostrophe(const WordChunk& left, const WordChunk& right) {
    constexpr int longestEnding = 2;
    const SChunk* ending = right.schunks;
    const bool isBehind = isQuoteStroke(*lastChunk(left));
    if (!isBehind && !isQuoteStroke(*ending)) return false;
    if (!isBehind) ending = ending->next;
    int letters = 0;
    for (; beginsWith(ending, Char::Small); ending = ending->next) ++letters;
    return letters > 0 && letters <= longestEnding && (!ending || beginsWith(ending, Char::Sign)) &&
           isKnownTogether(left, right);
}

// "proce" and "-" at the end of a line, when "dures" begins the next one.
bool isHyphenOfLastWord(const WordChunk& left, const WordChunk& right) {
    const WordChunk* rest = !right.next && right.line->next ? right.line->next->firstWord : nullptr;
    return rest && textOf(right) == "-" && beginsWith(lastChunk(left), Char::Letter) &&
           beginsWith(rest->schunks, Char::Small) && isKnownTogether(left, *rest);
}

bool belongTogether(const WordChunk& left, const WordChunk& right, const UsualGaps& usual) {
    if (!left.schunks || !right.schunks || (left.wordFlags | right.wordFlags) & Word::Leader) return false;
    if (left.passFlags & Pass::DropCapital) return false;
    const int gap = right.box.left - left.box.right - 1;
    if (isHyphenOfLastWord(left, right)) return true;
    const int cellGap = 3 * left.line->metrics.charWidth; // in the rows of a table, white between cells is usual
    if (gap > std::min(usual.words, cellGap)) return false;
    if (isAddressWithRest(left, right)) return true;
    const int besideOne =
        gap < usual.words && isCutBehindLastOne(left, right) ? Box_Height(lastChunk(left)->box) / 8 : 0;
    const bool isClose = 4 * (gap - besideOne - usual.letters) <= 3 * (usual.words - usual.letters);
    const bool isOnlyGap = !left.prev && !right.next; // and shows nothing of the line's spaces
    if (isFractionBehindPoint(left, right)) return isOnlyGap ? gap < left.line->metrics.charWidth : isClose;
    return isClose &&
           (besideOne || isNumberCutBehindOne(left, right) || areHalves(left, right) || isCutAtApostrophe(left, right));
}

}

void Ln_JoinFinishedWords(TextLine& line) {
    const UsualGaps usual = usualGapsOf(line);
    for (WordChunk* word = line.firstWord; word; word = word->next)
        while (word->next && belongTogether(*word, *word->next, usual)) {
            WordChunk* rest = word->next;
            if (isNumberCutBehindOne(*word, *rest)) Lex_SetGuessCode(word->schunks->guesses, '1');
            Wc_JoinTwoKeepFont(word, rest);
            if (isKnown(*word, word->schunks)) word->passFlags |= Pass::InLexicon;
        }
}

void Ln_PartFinishedWords(TextLine& line) {
    const LetterGrid& grid = line.metrics.grid;
    if (grid && line.metrics.isLetterSpaced) return;
    const UsualGaps usual = usualGapsOf(line);
    for (WordChunk& word : wordsOf(line))
        if (SChunk* last = grid ? findEmptyPlace(word, grid) : findSpace(word, usual)) partAfter(line, word, *last);
}

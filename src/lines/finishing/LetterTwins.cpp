#include "lines/finishing/ReadingDecisions.h"

#include "classify/DottedStem.h"
#include "classify/StrokeEnds.h"
#include "classify/languages/Lexicons.h"
#include "classify/languages/WordVerification.h"
#include "classify/referencelines/ReferenceLines.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/PageLore.h"
#include "lines/chunking/TwinMarks.h"
#include "text/ChunkReadings.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/TextLine.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ranges>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace {

bool isOneOf(const SChunk& chunk, std::string_view letters) {
    return chunk.guesses && isOneCharacter(*chunk.guesses) &&
           letters.find(char(chunk.guesses->name[0])) != letters.npos;
}

// I or l, and the other one reads as well.
bool isTwin(const SChunk& chunk) {
    constexpr int same = 5; // equal pictures score a point or two apart
    const Guess* other = isOneOf(chunk, "Il") ? Lex_FindGuessByName(&chunk, isReadAs(chunk, "I") ? "l" : "I") : nullptr;
    return other && other->score + same >= chunk.guesses->score;
}

// As I and l both are in most faces without serifs.
bool isBareStroke(const SChunk& chunk) {
    constexpr StrokeEnds bare{StrokeEnd::Plain, StrokeEnd::Plain, StrokeEnd::Plain, StrokeEnd::Plain};
    return isOneOf(chunk, "Il") && strokeEnds(chunk) == bare;
}

bool isClearly(const SChunk& chunk, const char* lookalike) {
    constexpr int clear = 700, clearLead = 250;
    const Guess* other = Lex_FindGuessByName(&chunk, lookalike);
    return chunk.guesses && chunk.guesses->score >= std::max(clear, other ? other->score + clearLead : 0);
}

// A 1 with a flag is never read as an I.
bool mayBe(const SChunk& chunk, const char* letter) {
    return Lex_FindGuessByName(&chunk, letter) && !isClearly(chunk, letter);
}

void readAs(SChunk& chunk, char letter) { Lex_SetGuessCode(chunk.guesses, uint8_t(letter)); }

// The line or the page shows more than the picture does: proofreading does not lightly take that back.
void settleAs(SChunk& chunk, char letter) {
    readAs(chunk, letter);
    chunk.guesses->evidence |= Evidence::Settled;
}

using Letters = std::span<SChunk* const>;

// The lexicon makes Ville of VIIIe.
bool isUndottedStroke(const SChunk& chunk, Letters before) {
    return isReadAs(chunk, "i") && !before.empty() && lacksDot(chunk) && isEvenStroke(chunk) &&
           10 * std::abs(Box_Height(chunk.box) - Box_Height(before.back()->box)) <= Box_Height(chunk.box);
}

// "XVIIIe", but "Ile"
bool isEndOfOrdinal(const SChunk& chunk, Letters before) {
    return isReadAs(chunk, "e") && !beginsWith(chunk.next, Char::Letter) &&
           (before.size() > 2 || (before.size() == 2 && isOneOf(*before[0], "VX")));
}

// The letters of a Roman number, as III and XII: hardly any other word is made of these alone. Empty: it is none.
Letters lettersOfRomanNumber(const Chunks& chunks) {
    Letters letters;
    size_t twins = 0;
    bool hasEnded = false; // nothing stands between the letters of a number
    for (size_t i = 0; i < chunks.size(); ++i) {
        const SChunk& chunk = *chunks[i];
        if (!chunk.guesses || !startsWith(*chunk.guesses, Char::Letter | Char::Digit)) {
            hasEnded = !letters.empty();
            continue;
        }
        if (hasEnded && isReadAs(chunk, "s") && !beginsWith(chunk.next, Char::Letter)) continue; // Henry II's
        if (hasEnded) return {};
        if (isEndOfOrdinal(chunk, letters)) {
            hasEnded = true;
            continue;
        }
        const bool isStroke = isOneOf(chunk, "Il") || isUndottedStroke(chunk, letters);
        letters = Letters(chunks).first(i + 1).last(letters.size() + 1);
        if (isStroke) {
            if (isReadAs(chunk, "l") && !isTwin(chunk) && !isBareStroke(chunk)) return {};
            ++twins;
        } else if (!isOneOf(chunk, "VXLC"))
            return {};
    }
    return letters.size() >= 2 && twins > 0 ? letters : Letters();
}

// French and Italian have "Il", English has "Ill".
bool mayBeIll(Letters letters) {
    constexpr std::string_view ill = "ill";
    return letters.size() <= ill.size() && mayBe(*letters.back(), "l") &&
           std::ranges::all_of(letters, [](const SChunk* chunk) { return isOneOf(*chunk, "Il"); }) &&
           std::ranges::any_of(Lex_WordLexicons(),
                               [&](LexCursor words) { return Lex_IsWord(ill.substr(0, letters.size()), words); });
}

// In many faces an l is a little taller than an I.
bool risesBehindFirst(Letters letters) {
    const int height = Box_Height(letters[0]->box);
    return std::ranges::all_of(letters.subspan(1),
                               [&](const SChunk* chunk) { return 36 * (Box_Height(chunk->box) - height) > height; });
}

// "Ill" starts sentences; a III follows a word, or stands alone.
bool startsSentence(const WordChunk& word, Letters letters) {
    const SChunk* before = word.prev ? lastChunk(*word.prev) : nullptr;
    const bool isBehindWord = before && (beginsWith(before, Char::Letter) || isReadAs(*before, ","));
    const bool goesOn =
        letters.size() < 3 || (!letters.back()->next && word.next && beginsWith(word.next->schunks, Char::Small));
    return goesOn && (isQuoteStroke(*word.schunks) || (!isBehindWord && (before || word.next)));
}

void join(Chunks& chunks, size_t place, char whole) {
    SChunk &left = *chunks[place], &right = *chunks[place + 1];
    readAs(left, whole);
    Box_Union(left.box, right.box);
    left.next = right.next;
    Sc_Destroy(&right);
    chunks.erase(chunks.begin() + int(place) + 1);
}

bool isAloneInLine(const WordChunk& word) { return !word.prev && !word.next; }

// Most letters are small ones, where the line has taller ones, too.
int heightOfSmallLetters(const WordChunk& word) {
    const GroupStats& line = word.line->groupStats;
    const bool hasTaller = line.valid && 4 * (line.baseRow - line.boxTopRow) > 5 * line.medianHeight;
    return hasTaller ? line.medianHeight : pageLore().xHeight;
}

// Stands on the line of the word's capitals and figures, but is clearly lower than each of them. A 6 or 8 alone says
// nothing: they tower over old-style figures, too.
bool isLowerThanOthers(const SChunk& ring, const WordChunk& word) {
    const int ringHeight = Box_Height(ring.box);
    bool hasTall = false;
    for (const SChunk& other : chunksOf(word)) {
        if (&other == &ring || !beginsWith(&other, Char::Capital | Char::Digit) || isOneOf(other, "OJQ")) continue;
        const int height = Box_Height(other.box);
        if (8 * ringHeight > 7 * height || 2 * ringHeight < height ||
            8 * std::abs(ring.box.bottom - other.box.bottom) > height)
            return false;
        hasTall |= !isOneOf(other, "68");
    }
    return hasTall;
}

// Beside a 1 or another low figure, as in the number of a page that has no others.
bool holdsHangingFigure(const WordChunk& word) {
    return std::ranges::any_of(chunksOf(word), [&](const SChunk& figure) {
        return isOneOf(figure, "34579") && std::ranges::any_of(chunksOf(word), [&](const SChunk& other) {
                   return 5 * (figure.box.bottom - other.box.bottom) > Box_Height(figure.box);
               });
    });
}

} // namespace

// An old-style 1 looks like an I as low as small letters, or an i without its dot, and the 0 like an o. A hyphen may
// part numbers from letters: "GS-11".
void readLowFigures(WordChunk& word) {
    const auto heightOf = [](const SChunk& chunk) { return Box_Height(chunk.box); };
    int xHeight = heightOfSmallLetters(word);
    if (!xHeight && word.schunks) xHeight = std::ranges::min(chunksOf(word) | std::views::transform(heightOf));
    const auto lowFigureOf = [&](const SChunk& chunk) {
        const bool isLow = 8 * std::abs(Box_Height(chunk.box) - xHeight) <= xHeight;
        return isLow && isOneOf(chunk, "1Ili") ? '1' : isLow && isOneOf(chunk, "0Oo") ? '0' : 0;
    };
    const auto isOfNumber = [&](const SChunk& chunk) {
        return !beginsWith(&chunk, Char::Letter) || lowFigureOf(chunk);
    };
    const auto isSure = [&](const SChunk& chunk) {
        const int figure = lowFigureOf(chunk);
        return figure == '1' || (beginsWith(&chunk, Char::Digit) && figure != '0' && word.schunks->next);
    };
    if (!pageLore().hasOldFigures() && !holdsHangingFigure(word)) return;
    const Chunks chunks = listOfChunks(word);
    const auto chunkAt = [](SChunk* chunk) -> SChunk& { return *chunk; };
    for (auto first = chunks.begin(), end = first; first != chunks.end(); first = end) {
        end = std::find_if(first + 1, chunks.end(), [](const SChunk* chunk) { return isReadAs(*chunk, '-'); });
        const auto part = std::ranges::subrange(first, end) | std::views::transform(chunkAt);
        if (!std::ranges::all_of(part, isOfNumber) || std::ranges::none_of(part, isSure)) continue;
        for (SChunk& chunk : part) {
            const int figure = lowFigureOf(chunk);
            if (figure && !(figure == '0' && isLowerThanOthers(chunk, word))) settleAs(chunk, char(figure)); // "GPT-4o"
        }
    }
}

void readRomanNumber(WordChunk& word) {
    const Chunks chunks = listOfChunks(word);
    const Letters letters = lettersOfRomanNumber(chunks);
    if (letters.empty()) return;
    const bool rises = risesBehindFirst(letters);
    const bool isIll = mayBeIll(letters) && (rises || startsSentence(word, letters));
    const bool isSure = letters.size() > 2 && (rises || !isIll); // "II" may be "Il" or "!!"
    for (SChunk* letter : letters) {
        if (!isOneOf(*letter, "Iil")) continue;
        (isSure ? settleAs : readAs)(*letter, isIll && letter != letters[0] ? 'l' : 'I');
    }
}

// A word that seems to start with an i without its dot starts with an I. The lexicon knows most in either case: there
// the dot may run into the stem.
void readStart(WordChunk& word) {
    constexpr int fewest = 4;
    if (Wc_CountSChunks(&word) < fewest) return;
    const Chunks chunks = listOfChunks(word);
    const auto first =
        std::ranges::find_if(chunks, [](const SChunk* chunk) { return beginsWith(chunk, Char::Letter); });
    if (first != chunks.end() && isReadAs(**first, "i") && beginsWith((*first)->next, Char::Letter) &&
        lacksDot(**first) && (!(word.passFlags & Pass::InLexicon) || isEvenStroke(**first)))
        readAs(**first, 'I');
}

// Nearer to the capitals of its line than to the small letters. False, too, where the line doesn't tell how tall these
// are. Where the letter stands says nothing: on typewritten lines each one stands as high as its type bar was bent.
bool isTallAsCapital(const SChunk& chunk, const WordChunk& word) {
    if (!word.line || !word.line->estimate) return false;
    const Estimate& estimate = *word.line->estimate;
    int trust[3];
    const int x = centreColumn(chunk.box), base = Est_ValueAt(RefLine::Base, estimate, x, trust[0]);
    const int small = base - Est_ValueAt(RefLine::SmallTop, estimate, x, trust[1]) + 1;
    const int capital = base - Est_ValueAt(RefLine::CapitalTop, estimate, x, trust[2]) + 1;
    return trust[0] && trust[1] && trust[2] && 8 * capital >= 9 * small &&
           5 * (Box_Height(chunk.box) - small) >= 3 * (capital - small);
}

// A 0 is as wide as one between figures, and about as wide as these. Most faces have an O far wider, but not all: among
// letters the ring must be no wider at all.
char ringByFigures(const SChunk& ring, const WordChunk& word) {
    std::vector<int> figures;
    int zero = INT_MAX; // an O may have been taken for one
    bool isBesideFigure = beginsWith(ring.next, Char::Digit);
    const SChunk* before = nullptr;
    for (const SChunk& other : chunksOf(word)) {
        const bool isBehindFigure = beginsWith(std::exchange(before, &other), Char::Digit);
        if (&other == &ring) isBesideFigure |= isBehindFigure;
        const bool isAsTall = 10 * std::abs(Box_Height(other.box) - Box_Height(ring.box)) <= Box_Height(ring.box);
        if (&other == &ring || !isAsTall || !beginsWith(&other, Char::Digit) || isReadAs(other, '1')) continue;
        if (!isReadAs(other, '0'))
            figures.push_back(Box_Width(other.box));
        else if (isBehindFigure && beginsWith(other.next, Char::Digit))
            zero = std::min(zero, Box_Width(other.box));
    }
    if (figures.empty() || word.line->metrics.grid) return 0; // typewriters have letters of one width
    const bool hasZero = zero < INT_MAX;
    const int width = 10 * Box_Width(ring.box), usual = hasZero ? zero : medianOf(figures);
    return width <= (isBesideFigure ? 11 : 10) * usual ? '0' : width >= (hasZero ? 12 : 13) * usual ? 'O' : 0;
}

// In columns of figures, nothing beside it tells proofreading what it is.
void readLoneRing(WordChunk& word) {
    SChunk* ring = word.schunks;
    if (!ring || ring->next || !isOneOf(*ring, "0Oo")) return;
    const int width = Box_Width(ring->box), height = Box_Height(ring->box);
    const GroupStats& line = word.line->groupStats;
    const bool isSmallLetter = isReadAs(*ring, "o") && line.valid && 4 * (line.baseRow - line.boxTopRow) > 5 * height;
    const WordChunk* next = word.next;
    const bool isBeforeWord = next && next->passFlags & Pass::InLexicon && beginsWith(next->schunks, Char::Small);
    if (8 * width >= 7 * height && isReadAs(*ring, "0") && mayBe(*ring, "O") &&
        (isAloneInLine(word) || (isBeforeWord && isTallAsCapital(*ring, word))))
        settleAs(*ring, 'O');
    else if (4 * width <= 3 * height && !isBeforeWord && !isSmallLetter)
        settleAs(*ring, '0');
}

// "OLMo" and "H2O", "RAID0": behind a capital, a ring is the one that is so large here. So is one that begins or ends a
// number beside letters, as in "GPT-4o"; but a 0 that has lost its top is narrower than an o.
void readRings(WordChunk& word) {
    constexpr float clearly = 1.5F;
    bool isBehindCapital = false; // without a mark between them
    const SChunk* last = nullptr;
    const bool holdsLetters = std::ranges::any_of(
        chunksOf(word), [](const SChunk& chunk) { return beginsWith(&chunk, Char::Letter) && !isOneOf(chunk, "Oo"); });
    for (SChunk& chunk : chunksOf(word)) {
        const bool isRing = isOneOf(chunk, "0O"), isBeforeFigure = beginsWith(chunk.next, Char::Digit);
        const bool isBehindFigure = beginsWith(std::exchange(last, &chunk), Char::Digit);
        const bool endsNumber =
            holdsLetters && isBehindFigure != isBeforeFigure && 5 * Box_Height(chunk.box) <= 6 * Box_Width(chunk.box);
        if (!beginsWith(&chunk, Char::Letter | Char::Digit)) isBehindCapital = false;
        if (isRing && ((isBehindCapital && !isBeforeFigure) || endsNumber) && isLowerThanOthers(chunk, word))
            readAs(chunk, 'o');
        else if (isRing && isBehindCapital) {
            const char read = char(firstCharacter(&chunk)), other = read == 'O' ? '0' : 'O';
            if (const char shown = ringByFigures(chunk, word);
                shown ? shown == other : pageLore().letterSizes.speakFor(other, read, chunk.box) > clearly)
                readAs(chunk, other);
        }
        isBehindCapital |= !isRing && beginsWith(&chunk, Char::Capital);
    }
}

// Nothing beside it tells how tall it is, but small letters have no line of their own. The parts of an index have. In a
// column of a table, small letters elsewhere on the page tell, also where it is as tall as the figures before it: "3C".
void readHeadingLetter(WordChunk& word) {
    SChunk* letter = lastChunk(word);
    if (!letter || !isAloneInLine(word) || !beginsWith(letter, Char::Small)) return;
    const auto isTallFigure = [letter](const SChunk& chunk) {
        return (beginsWith(&chunk, Char::Digit) || isOneOf(chunk, "Il")) &&
               10 * std::abs(Box_Height(chunk.box) - Box_Height(letter->box)) <= Box_Height(letter->box);
    };
    for (const SChunk& chunk : chunksOf(word))
        if (&chunk != letter && !isTallFigure(chunk)) return;
    if (10 * std::abs(Box_Height(letter->box) - pageLore().xHeight) <= pageLore().xHeight) return;
    if (const int capital = Lang_CaseTwin(firstCharacter(letter))) settleAs(*letter, char(capital));
}

// As far as letters of the line tell it that look like none of the other case. In most faces small letters are about
// three quarters as high as capitals.
int smallLettersOf(const TextLine& line) {
    const auto usualHeight = [&](std::string_view some) {
        std::vector<int> heights;
        for (const WordChunk& word : wordsOf(line))
            for (const SChunk& chunk : chunksOf(word))
                if (isOneOf(chunk, some)) heights.push_back(Box_Height(chunk.box));
        return heights.empty() ? 0 : medianOf(heights);
    };
    const int small = usualHeight("aemnr");
    return small ? small : 3 * usualHeight("ABDEFGHKLMNPRTY") / 4;
}

// "US" below an address. Nothing beside a word tells how tall it is that stands alone in its line, but it is as large
// as the print around: letters of one height that are above small ones there are capitals. Only the number of a page
// may be larger than the notes before it: "xv".
void readLoneWord(TextLine& line) {
    constexpr std::string_view ofNumbers = "CVXIcvxl", others = "OSUWZosuwz";
    int& above = pageLore().smallLetters;
    if (const int own = smallLettersOf(line)) above = own;
    const int around = std::max(above, line.next ? smallLettersOf(*line.next) : 0);
    if (!around || !line.firstWord || line.firstWord->next || Wc_CountSChunks(line.firstWord) < 2) return;
    int least = INT_MAX, most = 0;
    bool isNumber = true;
    for (const SChunk& chunk : chunksOf(*line.firstWord)) {
        if (!isOneOf(chunk, ofNumbers) && !isOneOf(chunk, others)) return;
        isNumber &= isOneOf(chunk, ofNumbers);
        least = std::min(least, Box_Height(chunk.box));
        most = std::max(most, Box_Height(chunk.box));
    }
    if (isNumber || 10 * (most - least) > most || 8 * least <= 9 * around) return;
    for (SChunk& chunk : chunksOf(*line.firstWord))
        if (beginsWith(&chunk, Char::Small) && !isReadAs(chunk, "l"))
            readAs(chunk, char(Lang_OtherCaseChar(firstCharacter(&chunk))));
}

// "10i", "4o": the line network, which sees neither how low a ring is nor many a dot, makes figures of these.
void readLettersOfNumber(const SChunk& figure, SChunk& letter) {
    const int height = Box_Height(figure.box), below = letter.box.bottom - figure.box.bottom;
    const bool isLow = 5 * Box_Height(letter.box) <= 4 * height && 8 * std::abs(below) <= height;
    const bool isRing = isOneOf(letter, "0o") && isLow && !isOneOf(figure, "68"); // which tower over old-style figures
    if (!isRing && (!isOneOf(letter, "i") || lacksDot(letter))) return;
    settleAs(letter, isRing ? 'o' : 'i');
    letter.guesses->evidence |= Evidence::SeldomMet;
}

void readLettersBehindFigures(WordChunk& word) {
    if (pageLore().hasOldFigures()) return;
    for (const SChunk& figure : chunksOf(word))
        if (beginsWith(&figure, Char::Digit) && figure.next) readLettersOfNumber(figure, *figure.next);
}

// The lexicon knows words in either case: "ServIces". Only names as "McIntosh" have such a capital, which has no dot.
void readInsideKnown(WordChunk& word) {
    const Chunks chunks = listOfChunks(word);
    for (size_t i = 1; i < chunks.size(); ++i) {
        const bool isInName = isReadAs(*chunks[i - 1], "c") && isReadAs(*chunks.front(), "M");
        if (isInName ? lacksDot(*chunks[i]) : beginsWith(chunks[i - 1], Char::Small) && isReadAs(*chunks[i], "I"))
            readAs(*chunks[i], isInName ? 'I' : 'i');
    }
}

// Double angle quotes, cut apart, look like brackets, but brackets reach below the line.
void readAngleQuotes(WordChunk& word) {
    Chunks chunks = listOfChunks(word);
    const auto isHalf = [&](const SChunk& chunk, std::string_view marks) {
        return isOneOf(chunk, marks) && chunk.box.bottom <= word.baseRow && !isComparison(chunk);
    };
    for (size_t i = 0; i + 1 < chunks.size(); ++i) {
        const SChunk &left = *chunks[i], &right = *chunks[i + 1];
        if (isHalf(left, "(<") && isHalf(right, "(<"))
            join(chunks, i, '\xAB');
        else if (isHalf(left, ")>") && isHalf(right, ")>"))
            join(chunks, i, '\xBB');
    }
}

/*
 * Settles characters that look alike, such as 0 and O, by the company they keep. harmoniseClasses
 * cuts a word into runs of letters and digits; for each run the chunks are counted by class and
 * certainty, classOf picks one class, and Wd_PromoteClassReading brings a reading of that class to
 * the front of each chunk's list. Wd_DigitRuns and Wd_ApostropheLetters use the same promotion for
 * rows of zeros and for digits behind an apostrophe. Only readings already in the list are
 * promoted, and the first in the list counts as the best throughout.
 */
#include "classify/languages/LexiconConstants.h"
#include "engine/EngineState.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/WordChunk.h"

#include <cstring>
#include <string_view>
#include <vector>

namespace {

using Run = std::vector<SChunk*>;

// A reading may have several characters, and all of them must fit. An empty reading belongs to no
// class.
bool isOfClass(const Guess& reading, uint32_t wanted) {
    for (const uint8_t* code = reading.name; *code; ++code)
        if (!Lang_CharHasFlags(*code, wanted)) return false;
    return reading.name[0];
}

// Surely: no reading of another class comes close.
bool Wd_ChunkIsClass(const SChunk& chunk, uint32_t wanted) {
    constexpr int close = 200;
    const Guess* best = chunk.guesses;
    if (!best || !isOfClass(*best, wanted)) return false;
    // A digit with a score of 700 is sure if no reading of another class has 500 or more. Rivals
    // of the same class do not matter.
    for (const Guess* other = best->next; other; other = other->next)
        if (!isOfClass(*other, wanted) && other->score >= best->score - close) return false;
    return true;
}

bool isOtherCaseOf(const Guess& a, const Guess& b) {
    return Lex_IsSingleChar(&a) && Lex_IsSingleChar(&b) && Lang_CharHasFlags(a.name[0], Char::Letter) &&
           Lang_OtherCaseChar(a.name[0]) == b.name[0];
}

bool Wd_PromoteClassReading(uint32_t wanted, SChunk& chunk) {
    constexpr int fairScore = 500;
    constexpr int clearLead = 100; // "office1", "Z3_API" and "Q2" are neither words nor numbers
    Guess* best = chunk.guesses;
    if (!best) return false;
    if (isOfClass(*best, wanted)) return true;
    Guess* other = best->next;
    while (other && !isOfClass(*other, wanted)) other = other->next;
    if (!other) return false;
    const bool isDigitOrLetter = isOfClass(*best, Char::Digit) != isOfClass(*other, Char::Digit);
    // Between digit and letter the scores must be close: a best reading of 600 gives way to one of
    // 520, but not to one of 500.
    if (isDigitOrLetter && best->score >= other->score + clearLead) return false;
    // With a lexicon at hand, a best reading above fairScore is not exchanged for its own other
    // case.
    if (Eng_GetState(State::HasLexicon) && best->score > fairScore && isOtherCaseOf(*best, *other)) return false;
    // Has to come before the relinking below: if it were still in its old place, the list would
    // run in a circle.
    Sc_DetachGuess(&chunk, other);
    // The new front takes over the score, so that it does not rank below the reading it displaces.
    other->score = best->score;
    other->evidence |= Evidence::Substituted;
    other->next = best;
    chunk.guesses = other;
    return true;
}

// How many chunks of a run are of each class, surely or perhaps.
struct ClassCounts {
    int chunks = 0;
    // Each chunk of a run raises exactly one of the three sure or the three unsure counts. The
    // counts further down overlap with these and tell how many chunks could change over.
    int digits = 0, capitals = 0, small = 0;                // surely
    int maybeDigits = 0, maybeCapitals = 0, maybeSmall = 0; // by their best reading
    int digitsOrCapitals = 0, digitsOrSmall = 0;            // of the digits, what else they may be
    int capitalsOrDigits = 0, capitalsOrSmall = 0;          // also sure capitals that may be an l
    int smallOrDigits = 0, smallOrCapitals = 0;
    bool startsWithCapital = false, maybeStartsWithCapital = false;
};

bool hasAlternative(const SChunk& chunk, uint32_t wanted) {
    for (const Guess* other = chunk.guesses->next; other; other = other->next)
        if (isOfClass(*other, wanted)) return true;
    return false;
}

void countUnsure(const SChunk& chunk, bool isFirst, ClassCounts& counts) {
    const bool digit = hasAlternative(chunk, Char::Digit), capital = hasAlternative(chunk, Char::Capital),
               small = hasAlternative(chunk, Char::Small);
    // The first character speaks for the whole reading, and what is neither digit nor capital
    // counts as small.
    const int code = chunk.guesses->name[0];
    if (Lang_CharHasFlags(code, Char::Digit)) {
        ++counts.maybeDigits;
        counts.digitsOrCapitals += capital;
        counts.digitsOrSmall += small;
    } else if (Lang_CharHasFlags(code, Char::Capital)) {
        ++counts.maybeCapitals;
        counts.maybeStartsWithCapital = counts.maybeStartsWithCapital || isFirst;
        counts.capitalsOrDigits += digit;
        counts.capitalsOrSmall += small;
    } else {
        ++counts.maybeSmall;
        counts.smallOrDigits += digit;
        counts.smallOrCapitals += capital;
    }
}

ClassCounts count(const Run& run) {
    ClassCounts counts{.chunks = int(run.size())};
    for (const SChunk* chunk : run) {
        const bool isFirst = chunk == run.front();
        if (Wd_ChunkIsClass(*chunk, Char::Digit)) {
            ++counts.digits;
        } else if (Wd_ChunkIsClass(*chunk, Char::Capital)) {
            ++counts.capitals;
            counts.startsWithCapital = counts.startsWithCapital || isFirst;
            // The l may trail far behind and the capital still be sure, so it is looked for by
            // name. At the start of a run a capital is expected and not doubted.
            counts.capitalsOrSmall += !isFirst && Lex_FindGuessByName(chunk, "l");
        } else if (Wd_ChunkIsClass(*chunk, Char::Small)) {
            ++counts.small;
        } else {
            countUnsure(*chunk, isFirst, counts);
        }
    }
    return counts;
}

enum class RunClass { Unchanged, Digits, Capitals, Small, CapitalsElseDigits };

bool isConsistent(const ClassCounts& c) {
    // The last case is a sure capital with nothing but small letters behind it, even if some of
    // those are unsure.
    return c.digits == c.chunks || c.capitals == c.chunks || c.small == c.chunks ||
           (c.startsWithCapital && c.small + c.maybeSmall + 1 == c.chunks);
}

// The tests go from clear majorities to weaker hints and the first that holds decides, so their
// order matters.
RunClass classOf(const ClassCounts& c) {
    const int n = c.chunks, afterCapital = n - c.startsWithCapital, anySmall = c.small + c.maybeSmall;
    const bool isNameLike = c.maybeStartsWithCapital && c.maybeCapitals == 1 && anySmall + 1 == n;
    const bool isMixed = c.digits >= 2 && c.small >= 2; // as dates and addresses are
    if (isConsistent(c) || isMixed) return RunClass::Unchanged;
    // In "1O5" with sure 1 and 5 and an O that may be a 0, two digits and one possible digit cover
    // all three chunks.
    if (c.digits > std::max(c.capitals, c.small) &&
        c.digits + c.maybeDigits + c.capitalsOrDigits + c.smallOrDigits >= n)
        return RunClass::Digits;
    if (c.capitals > std::max(c.small, c.digits) &&
        c.capitals + c.maybeCapitals + c.digitsOrCapitals + c.smallOrCapitals >= n)
        return RunClass::Capitals;
    if (c.small > std::max(c.capitals, c.digits) && anySmall + c.capitalsOrSmall + c.digitsOrSmall >= n &&
        !(isNameLike && c.digits == 0))
        return RunClass::Small;
    // In "AB8" with every chunk sure, the 8 blocks Capitals above. Here the letters stay capitals
    // and the 8 falls back to a digit.
    if ((c.capitals > c.digits && c.digits >= 1 && anySmall == 0) || 4 * c.capitals > 3 * n)
        return RunClass::CapitalsElseDigits;
    if (c.capitals > 0) {
        if ((c.digits > 0 && anySmall == 0) || (c.smallOrDigits >= 1 && c.small == 0)) return RunClass::Digits;
        if (c.maybeSmall >= 1 && c.small == 0) return RunClass::CapitalsElseDigits;
    }
    // An unsure l beside an unsure 0 ends here as digits. More than three quarters of sure small
    // letters prevent that.
    if (anySmall >= 1 && c.digits + c.maybeDigits >= 1 && c.capitals + c.maybeCapitals == 0 &&
        4 * c.small <= 3 * afterCapital)
        return RunClass::Digits;
    if (c.small >= 1 && c.digits >= 1 && c.capitals == 0 && c.maybeCapitals + c.maybeDigits > 0)
        return RunClass::Digits;
    const bool maySmall = c.capitalsOrSmall || c.digitsOrSmall || c.maybeSmall;
    // In "Sti1l" with an unsure 1 that may be an l, three of the four chunks behind the S are
    // surely small, which is enough.
    if (2 * c.small > afterCapital && maySmall && c.digits == 0 && !isNameLike) return RunClass::Small;
    return RunClass::Unchanged;
}

void Wd_HarmoniseClassRun(const Run& run) {
    if (run.empty() || !std::strcmp(readingText(*run.front()->guesses), "I")) return;
    const RunClass wanted = classOf(count(run));
    for (SChunk* chunk : run) {
        switch (wanted) {
        case RunClass::Unchanged: return;
        case RunClass::Digits: Wd_PromoteClassReading(Char::Digit, *chunk); break;
        case RunClass::Capitals: Wd_PromoteClassReading(Char::Capital, *chunk); break;
        case RunClass::Small: Wd_PromoteClassReading(Char::Small, *chunk); break;
        case RunClass::CapitalsElseDigits:
            // The digit is tried only where no capital could be put in front.
            if (!Wd_PromoteClassReading(Char::Capital, *chunk)) Wd_PromoteClassReading(Char::Digit, *chunk);
            break;
        }
    }
}

// Measures the first reading that ends in the wanted character: for '0', both "100" and "00" give
// 2. Lower readings that end in it are not looked at.
int trailing(const SChunk& chunk, char wanted) {
    for (const Guess& reading : readingsOf(chunk)) {
        const std::string_view name = readingText(reading);
        if (!name.ends_with(wanted)) continue;
        const size_t before = name.find_last_not_of(wanted);
        return int(before == name.npos ? name.size() : name.size() - before - 1);
    }
    return 0;
}

// Zeros at the chunk's end that may as well be an O.
int Wd_CountTrailingRound(const SChunk& chunk) { return trailing(chunk, 'O') ? trailing(chunk, '0') : 0; }

bool isApostrophe(const Guess& reading) { return reading.name[0] == '\'' || reading.name[0] == Sign::RightQuote; }

} // namespace

bool isShiftedAgainst(const SChunk& chunk, const SChunk& other) {
    constexpr uint32_t shifted = Mark::Raised | Mark::Lowered;
    // The exclusive or keeps the marks in which the two differ: two raised chunks belong together,
    // a raised one beside a level one does not.
    return chunk.guesses && other.guesses && (chunk.guesses->marks ^ other.guesses->marks) & shifted;
}

// Raised or lowered chunks form runs of their own, so that a raised figure has no say in the class
// of the letters beside it. Every chunk needs at least one reading here.
void harmoniseClasses(WordChunk& word) {
    Run run;
    const auto endRun = [&run] {
        Wd_HarmoniseClassRun(run);
        run.clear();
    };
    for (SChunk& chunk : chunksOf(word)) {
        if (!run.empty() && isShiftedAgainst(*run.back(), chunk)) endRun();
        if (isOfClass(*chunk.guesses, Char::Letter | Char::Digit))
            run.push_back(&chunk);
        else
            endRun();
    }
    // The last run has no chunk behind it to end it. An empty run does no harm.
    endRun();
}

// Looks for a digit, a grouping mark or a round chunk with at least two more possible zeros behind
// it, as in "5OO", and makes digits of them. The answer counts such places, even where no reading
// had to change.
int Wd_DigitRuns(WordChunk& word) {
    const uint8_t groupingMark = Lang_LexiconConstants().groupingMark();
    int changed = 0;
    for (SChunk* start = word.schunks; start && start->next;) {
        // A grouping mark of 0 must match nothing, or an empty reading would pass for it.
        const bool startsAtMark = groupingMark && start->guesses->name[0] == groupingMark;
        if (!startsAtMark && !Lang_CharHasFlags(start->guesses->name[0], Char::Digit) &&
            !Wd_CountTrailingRound(*start)) {
            start = start->next;
            continue;
        }
        int zeros = 0;
        SChunk* end = start->next;
        for (; end; end = end->next) {
            const int more = Wd_CountTrailingRound(*end);
            if (!more) break;
            zeros += more;
        }
        if (zeros > 1) {
            // The grouping mark is left out, since it is to stay a mark.
            for (SChunk* chunk = startsAtMark ? start->next : start; chunk != end; chunk = chunk->next)
                Wd_PromoteClassReading(Char::Digit, *chunk);
            ++changed;
        }
        // The chunk that ended the zeros may itself begin the next row, so it is not skipped. It
        // always lies beyond the old start, so the loop advances.
        start = end;
    }
    return changed;
}

void Wd_ApostropheLetters(WordChunk& word) {
    SChunk* first = word.schunks;
    while (first && !isApostrophe(*first->guesses)) first = first->next;
    if (!first) return;
    Run digits;
    for (SChunk* chunk = first->next; chunk; chunk = chunk->next) {
        if (!isOfClass(*chunk->guesses, Char::Digit)) continue;
        // One digit without a letter as its second reading, as in a year cut short, leaves the
        // whole word alone.
        if (!chunk->guesses->next || !isOfClass(*chunk->guesses->next, Char::Letter)) return;
        digits.push_back(chunk);
    }
    // Promotion waits until all digits have been checked, so that no word is left half changed by
    // the return above.
    for (SChunk* chunk : digits) Wd_PromoteClassReading(Char::Letter, *chunk);
}

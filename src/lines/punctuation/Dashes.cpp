#include "classify/languages/WordVerification.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"
#include "text/Words.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// "proce" and "-", when "dures" begins the next line.
void joinLastHyphen(TextLine& line) {
    WordChunk *hyphen = line.lastWord, *word = hyphen ? hyphen->prev : nullptr;
    const WordChunk* rest = line.next ? line.next->firstWord : nullptr;
    SChunk* seam = word && rest && textOf(*hyphen) == "-" ? lastChunk(*word) : nullptr;
    if (!beginsWith(seam, Char::Letter) || !beginsWith(rest->schunks, Char::Small)) return;
    seam->next = rest->schunks;
    const bool isKnown = Lex_CheckWordCopy(word, Visit::Last) & Pass::InLexicon;
    seam->next = nullptr;
    if (isKnown) Wc_JoinTwoKeepFont(word, hyphen);
}

// The chunk whose hyphen ends the letters of the word, or null.
SChunk* hyphenAfterLetters(const WordChunk& word) {
    int letters = 0;
    SChunk* last = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        last = &chunk;
        if (!chunk.guesses) continue;
        for (const char code : nameOf(*chunk.guesses)) {
            if (Lang_CharHasFlags(uint8_t(code), Char::Digit)) return nullptr;
            if (Lang_CharHasFlags(uint8_t(code), Char::Letter)) ++letters;
        }
    }
    return letters && last->guesses && nameOf(*last->guesses).ends_with('-') ? last : nullptr;
}

bool isKnownWithout(const WordChunk& word, SChunk& hyphen) {
    SChunk* before = word.schunks;
    while (before && before->next != &hyphen) before = before->next;
    if (!before || !isOneCharacter(*hyphen.guesses)) return false;
    before->next = nullptr;
    const bool isKnown = Lex_CheckWordCopy(&word, Visit::Last) & Pass::InLexicon;
    before->next = &hyphen;
    return isKnown;
}

// Only a long dash fills the place of a letter. Where hyphens nearly do, there is no other stroke: they come from a
// typewriter, which has one key for all.
int typedDash(float shareOfPlace) {
    constexpr float nearlyFull = 0.85F, full = 0.98F;
    bool& hasWideHyphens = pageLore().hasWideHyphens;
    if (shareOfPlace > nearlyFull && shareOfPlace < full) hasWideHyphens = true;
    return shareOfPlace >= full && !hasWideHyphens ? int(Sign::Dash) : '-';
}

// Of an n or a figure, say. Where most letters are narrow, as in "an ill-lit hall", a hyphen is as wide as they are.
int widthOfBroadLetters(const TextLine& line) {
    std::vector<int> widths{0};
    for (const WordChunk& word : wordsOf(line))
        for (const SChunk& chunk : chunksOf(word))
            if (beginsWith(&chunk, Char::Small | Char::Digit) && isOneCharacter(*chunk.guesses))
                widths.push_back(Box_Width(chunk.box));
    const auto broad = widths.begin() + ptrdiff_t(3 * widths.size() / 4);
    std::ranges::nth_element(widths, broad);
    return *broad;
}

// The width of a stroke tells what it is: a hyphen is narrower than a letter, a short dash about as wide, a long one
// wider. Between blanks it is rather a dash.
int dashOfWidth(int width, const TextLine& line, bool standsAlone) {
    const LineMetrics& metrics = line.metrics;
    if (!standsAlone && width <= pageLore().widestHyphen + 1) return '-';
    if (metrics.grid) return typedDash(float(width) / metrics.grid.pitch);
    const int letterWidth =
        line.groupStats.isRowOfSigns
            ? pageLore().smallLetters // alone in its cell: those of others, as wide as high
            : std::max(metrics.charWidth, 3 * metrics.charHeight / 5); // "E-mail: bill.ill@illini.it"
    if (5 * width >= 7 * letterWidth) return Sign::Dash;
    const bool isWide = standsAlone ? 5 * width >= 4 * letterWidth
                                    : 7 * width >= 6 * letterWidth && 4 * width >= 3 * widthOfBroadLetters(line);
    return isWide && Lang_CharIsEnabled(Sign::ShortDash) ? int(Sign::ShortDash) : '-';
}

// Hyphens of typewriter letters, and the minus signs that stand for them, are as wide as a short dash. Some show by
// their place what they are, and so what all others beside them are: they begin an option of a command, as "-l" or
// "[--no-backup]", or stand more than once in a word, as in "out-of-date" or "2015-10-21".
void learnWideHyphens(const WordChunk& word) {
    const auto isStroke = [](const SChunk* chunk) {
        return chunk && (isReadAs(*chunk, '-') || Sign::isDash(firstCharacter(chunk)));
    };
    const SChunk* previous = nullptr;
    int joint = 0; // the last stroke between two parts
    for (const SChunk& chunk : chunksOf(word)) {
        const SChunk *before = std::exchange(previous, &chunk), *behind = chunk.next;
        if (!isStroke(&chunk) || !beginsWith(behind, Char::Letter | Char::Digit)) continue;
        int width = Box_Width(chunk.box);
        bool isHyphen = isStroke(before) && beginsWith(behind, Char::Letter);
        if (!isHyphen && dashOfWidth(width, *word.line, false) != Sign::Dash) {
            const bool isCapital = beginsWith(behind, Char::Capital); // speech may begin with a dash, too
            if (beginsWith(before, Char::Letter | Char::Digit)) {
                const int other = std::exchange(joint, width);
                isHyphen = !isCapital && other > 0;
                width = std::min(width, other); // "b-12–b-27" has both
            } else
                isHyphen = beginsWith(behind, Char::Letter) && !(isCapital && beginsWith(behind->next, Char::Letter));
        }
        if (isHyphen) pageLore().widestHyphen = std::max(pageLore().widestHyphen, width);
    }
}

// "AB-" and "12", "Smith-" and "Jones", "IP-" and "Adresse". The next line is not finished: its "1914" may still be an
// "l914".
bool areTwoParts(const WordChunk& word, const WordChunk& next) {
    const SChunk* first = next.schunks;
    const auto isSmall = [](const SChunk& chunk) { return beginsWith(&chunk, Char::Small); };
    return beginsWith(first, Char::Digit) || (first && beginsWith(first->next, Char::Digit)) ||
           (beginsWith(first, Char::Capital) &&
            (beginsWith(first->next, Char::Small) || std::ranges::any_of(chunksOf(word), isSmall)));
}

} // namespace

void Ln_MergeDashes(WordChunk& word) {
    if (!Lang_CharIsEnabled(Sign::Dash)) return;
    if (word.line->groupStats.isRowOfSigns && (word.next || word.prev || !pageLore().smallLetters)) return;
    learnWideHyphens(word);
    SChunk* earlier = nullptr;
    for (SChunk *previous = nullptr, *chunk = word.schunks; chunk; previous = chunk, chunk = chunk->next) {
        if (!chunk->guesses || (chunk->guesses->name[0] != '-' && chunk->guesses->name[0] != Sign::ShortDash)) continue;
        if (!isOneCharacter(*chunk->guesses)) {
            if (nameOf(*chunk->guesses) == "--")
                Lex_SetGuessCode(chunk->guesses, Sign::Dash);
            else
                earlier = nullptr;
            continue;
        }
        const int dash = dashOfWidth(Box_Width(chunk->box), *word.line, !previous && !chunk->next);
        const bool endsLine = previous && !chunk->next && !word.next; // there it is rather a hyphen
        Lex_SetGuessCode(chunk->guesses, endsLine && dash == Sign::ShortDash ? '-' : dash);
        if (!earlier) {
            earlier = chunk;
        } else if (earlier->box.right >= chunk->box.left - 1) {
            earlier->box.right = chunk->box.right;
            Lex_SetGuessCode(earlier->guesses, Sign::Dash);
            previous->next = chunk->next;
            chunk->next = nullptr;
            Sc_Destroy(chunk);
            chunk = previous;
        }
    }
}

void Ln_SoftenLineEndHyphen(TextLine& line) {
    joinLastHyphen(line);
    const WordChunk *word = line.lastWord, *next = line.next ? line.next->firstWord : nullptr;
    if (word && next && areTwoParts(*word, *next)) {
        SChunk* last = lastChunk(*word); // soft already where the lexicon knows the whole
        if (firstCharacter(last) == Sign::SoftHyphen) Lex_SetGuessCode(last->guesses, '-');
        return;
    }
    SChunk* hyphen = word ? hyphenAfterLetters(*word) : nullptr;
    if (!hyphen) return;
    const auto isUnknown = [](const WordChunk& part) { return !(part.passFlags & Pass::InLexicon); };
    if (!isUnknown(*word) && !(next && isUnknown(*next))) return;
    if (next && !isUnknown(*next) && isKnownWithout(*word, *hyphen)) return; // "long-" and "term"
    uint8_t* name = hyphen->guesses->name;
    name[nameOf(*hyphen->guesses).size() - 1] = Sign::SoftHyphen;
}

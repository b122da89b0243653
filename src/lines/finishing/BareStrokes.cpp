#include "lines/finishing/ReadingDecisions.h"

#include "classify/StrokeEnds.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/proofreading/FirstReading.h"
#include "lines/proofreading/Spelling.h"
#include "text/ChunkReadings.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <utility>

namespace {

bool isStroke(const SChunk& chunk) { return isReadAs(chunk, 'I') || isReadAs(chunk, 'l'); }

constexpr StrokeEnds allOf(StrokeEnd end) { return {end, end, end, end}; }

bool looksLikeBoth(const SChunk& chunk) {
    constexpr int same = 50;
    const Guess* other = Lex_FindGuessByName(&chunk, isReadAs(chunk, 'I') ? "l" : "I");
    return other && other->score + same >= chunk.guesses->score;
}

uint32_t marksOf(const SChunk& stroke, const std::optional<StrokeEnds>& ends) {
    const bool isOpen = isStroke(stroke) && looksLikeBoth(stroke), isPlain = ends == allOf(StrokeEnd::Plain);
    const bool mayBeOldOne = !isStroke(stroke) && pageLore().hasOldFigures(); // also an i that lacks its dot
    if ((isOpen || mayBeOldOne) && ends == allOf(StrokeEnd::Serif)) return Chunk::SerifEnds;
    if (isReadAs(stroke, 'i')) return 0;
    const bool isSlim = 3 * Box_Width(stroke.box) <= Box_Height(stroke.box);
    return (isOpen || isPlain ? Chunk::BareStroke : 0) | (isPlain && isSlim ? Chunk::PlainEnds : 0);
}

bool isCapital(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Capital); }
bool isSmall(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Small); }

bool isVowel(char code) {
    constexpr int firstAccented = 0x80;
    const int plain = Lang_CharLookAlikeKey(uint8_t(code));
    return isOneOf("aeiouyAEIOUY", plain ? uint8_t(plain) : uint8_t(code)) ||
           (!plain && uint8_t(code) >= firstAccented);
}

// "HIdgs", but "APIs".
bool isFollowedBySmall(std::string_view word, size_t at) {
    const std::string_view rest = word.substr(at + 1);
    return !rest.empty() && isSmall(rest.front()) && rest != "s";
}

// An I inside a word of small letters is rather an l than its only vowel.
bool hasVowel(std::string_view word) {
    for (size_t i = 0; i < word.size(); ++i)
        if (isVowel(word[i]) && !(word[i] == 'I' && i > 0 && isFollowedBySmall(word, i))) return true;
    return false;
}

bool isConsonant(char code) { return isSmall(code) && !isVowel(code) && code != 'l'; }

// "RAMCloud", but "PCIe"
bool startsName(std::string_view word, size_t capital) {
    constexpr size_t shortest = 4;
    const std::string_view name = word.substr(capital, shortest);
    return name.size() == shortest && std::ranges::all_of(name.substr(1), isSmall);
}

// "IoT", "IaaS"
bool isOfInitialsAndVowels(std::string_view word) {
    return word.size() > 2 && isCapital(word.back()) && std::ranges::none_of(word, isConsonant);
}

// What speaks against the stroke at this place of a word that nobody knows. Costs are those of Spelling.h.
float costOfPlace(std::string_view word, size_t at, bool mayBeForeign) {
    constexpr float rare = 1.5F, odd = 2.2F;
    const char before = at > 0 ? word[at - 1] : 0, behind = at + 1 < word.size() ? word[at + 1] : 0;
    if (word[at] == 'I') {
        if (isSmall(before)) return at > 1 && isConsonant(before) && isConsonant(behind) ? rare : 2 * odd;
        if (isCapital(before)) return isFollowedBySmall(word, at) ? odd : 0;
        if (isOfInitialsAndVowels(word)) return 0;
        return isSmall(behind) && (isVowel(behind) || word.size() == 2) ? rare : 0; // "lb"
    }
    if (!before && isOfInitialsAndVowels(word)) return odd;
    const bool isBehindCapitals = isCapital(before) && at > 1 && isCapital(word[at - 2]);
    if (isCapital(behind) || (isBehindCapitals && !startsName(word, at - 1))) return odd;
    const bool mayBeSmall = at == 1 ? isOneOf(mayBeForeign ? "AEI" : "EI", uint8_t(before)) : at < 4; // "Al", "NaCl"
    if (isCapital(before) && !isFollowedBySmall(word, at) && !mayBeSmall) return rare; // "MI", "OpenAI", "UIs"
    if (!isConsonant(behind)) return !before && behind == 'l' ? rare : 0;
    if (!before) return word.size() > 2 ? odd : 0;
    return isConsonant(before) && !isOneOf("hr", uint8_t(before)) ? odd : 0; // "McIntyre", but "Karlsson"
}

// "LlamaIndex", "BookIT", "eInterns": made of long words and initials, as Scanlon and Markl with an I are not
bool isCompound(std::string_view word, const Spelling& spelling) {
    constexpr size_t shortest = 4;
    for (size_t first = 0, end = 0; first < word.size(); first = end) {
        const auto startsPart = [&](size_t at) {
            return isCapital(word[at]) && (isSmall(word[at - 1]) || (at + 1 < word.size() && isSmall(word[at + 1])));
        };
        for (end = first + 1; end < word.size() && !startsPart(end);) ++end;
        const std::string_view part = word.substr(first, end - first);
        const bool isOfInitials = std::ranges::all_of(part, isCapital) && part.find_first_not_of('I') != part.npos;
        const bool isPrefix = first == 0 && part.size() == 1 && !isOneOf("Il", uint8_t(part[0]));
        if (part == word || !(isOfInitials || isPrefix || (part.size() >= shortest && spelling.knows(part, true))))
            return false;
    }
    return true;
}

bool isOfText(const SChunk* chunk) { return beginsWith(chunk, Char::Letter | Char::Digit); }

bool isBesideHyphen(const SChunk& chunk, const SChunk* before) {
    return (before && isReadAs(*before, '-')) || (chunk.next && isReadAs(*chunk.next, '-'));
}

// "ls -l"
bool isHyphenOfOption(const SChunk* chunk, const WordChunk& word) {
    return chunk && chunk == word.schunks && isReadAs(*chunk, '-');
}

// "n-1", "K-1": any other stroke would be bare.
void readOneBehindHyphen(WordChunk& word) {
    const SChunk *before = nullptr, *last = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        const bool isBehindHyphen = isOfText(before) && isReadAs(*last, '-');
        if (isBehindHyphen && isReadAs(chunk, 'l') && !(chunk.flags & Chunk::EndsOfStroke) && !isOfText(chunk.next))
            Lex_SetGuessCode(chunk.guesses, '1');
        before = std::exchange(last, &chunk);
    }
}

// Where ones have flags, a bare stroke is none: "HMI2", "I-94", "335-I".
void readBareOnes(WordChunk& word) {
    const SChunk* before = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        const bool isAlone = !isOfText(before) && !isOfText(chunk.next);
        if (isReadAs(chunk, '1') && chunk.flags & Chunk::PlainEnds &&
            (beginsWith(before, Char::Capital) || (isAlone && isBesideHyphen(chunk, before))))
            Lex_SetGuessCode(chunk.guesses, isHyphenOfOption(before, word) ? 'l' : 'I');
        before = &chunk;
    }
}

// "Al llegar": most words of its line are unknown, or still to be read.
bool isAmongForeign(const WordChunk& word) {
    int unknown = 0;
    for (const WordChunk& other : wordsOf(*word.line))
        if (&other != &word && (!other.schunks || beginsWith(other.schunks, Char::Small)))
            unknown += isKnownWord(other) ? -1 : 1;
    return unknown > 0;
}

// "Al Jazeera", "Al-Hassan", "Al-Si", "Al2O3"
bool isBeforeUnknown(const SChunk& last, const WordChunk& word, const Spelling& spelling) {
    const bool endsWord = beginsWith(&last, Char::Letter);
    const SChunk* letter = isReadAs(last, '-') ? last.next : endsWord && word.next ? word.next->schunks : nullptr;
    if (beginsWith(&last, Char::Digit)) return true;
    std::string name;
    for (; beginsWith(letter, Char::Letter); letter = letter->next) name += nameOf(*letter->guesses);
    return name.size() > 1 && isCapital(name[0]) && isSmall(name[1]) && !spelling.knows(name, true);
}

// "la IIe" has a number: before the island, "Ile", the article would have lost its vowel.
bool isBehindArticle(const WordChunk& word) {
    return word.prev && Wc_CountSChunks(word.prev) == 2 && isOneOf("aeu", firstCharacter(lastChunk(*word.prev)));
}

class StrokesOfWord {
public:
    StrokesOfWord(const Chunks& letters, bool isInAddress, bool mayBeForeign, bool mayBeSecond)
        : letters(letters), isInAddress(isInAddress), mayBeForeign(mayBeForeign), mayBeSecond(mayBeSecond) {
        for (const SChunk* letter : letters) text += nameOf(*letter->guesses);
        if (text.size() != letters.size()) return;
        for (size_t i = 0; i < text.size(); ++i)
            if (isStroke(*letters[i]) && letters[i]->flags & (Chunk::BareStroke | Chunk::SerifEnds))
                strokes.push_back(i);
    }

    void settle(const Spelling& spelling) {
        constexpr size_t most = 5;
        if (strokes.empty() || strokes.size() > most) return;
        std::string best = text;
        float least = costOf(text, spelling);
        for (unsigned capitals = 0; capitals < 1U << strokes.size(); ++capitals) {
            std::string other = text;
            for (size_t i = 0; i < strokes.size(); ++i) other[strokes[i]] = capitals >> i & 1 ? 'I' : 'l';
            const float cost = other == text ? least : costOf(other, spelling) + costOfChange(other);
            if (cost >= least) continue;
            least = cost;
            best = other;
        }
        for (const size_t at : strokes)
            if (best[at] != text[at]) Lex_SetGuessCode(letters[at]->guesses, uint8_t(best[at]));
    }

private:
    Chunks letters;
    std::string text;
    std::vector<size_t> strokes;
    const bool isInAddress, mayBeForeign, mayBeSecond;

    float costOfChange(const std::string& other) const {
        constexpr float ofAny = 0.25F, ofWholeWord = 1.5F, ofSettled = 3;
        float cost = text.size() > 1 ? ofAny : ofWholeWord;
        for (const size_t at : strokes)
            if (other[at] != text[at] && letters[at]->guesses->evidence & Evidence::Settled) cost += ofSettled;
        return cost;
    }

    float costOf(const std::string& word, const Spelling& spelling) const {
        constexpr float ofUnknown = 2, ofNoVowel = 3, ofCapitalInAddress = 4, ofSerifs = 6;
        float cost = 0;
        // "Il", "II" and "Ill" are words of many languages. Before a mark it is a number.
        const bool isOfStrokes = strokes.size() == word.size() && word.size() > (letters.back()->next ? 2 : 1);
        const bool isOrdinal =
            isRomanOrdinal(word) && word != "Ie" && (mayBeSecond || word.find_first_of("VXr") != word.npos);
        const bool isKnown = isOrdinal || spelling.knows(word, true) || isCompound(word, spelling);
        if (isOfStrokes || !isKnown)
            cost = ofUnknown + (word.size() > 2 && !isInAddress && !hasVowel(word) ? ofNoVowel : 0); // "lb"
        for (const size_t at : strokes)
            if (!isKnown) cost += costOfPlace(word, at, mayBeForeign);
        if (isInAddress && std::ranges::any_of(word, isSmall))
            cost += ofCapitalInAddress * float(std::ranges::count(word, 'I'));
        for (const size_t at : strokes)
            if (!isKnown && word[at] == 'l' && letters[at]->flags & Chunk::SerifEnds) cost += ofSerifs;
        float bySize = 0; // once for all: "All" has two of one size
        for (const size_t at : strokes) {
            const float forCapital = pageLore().letterSizes.speakForI(letters[at]->box);
            bySize = std::max(bySize, word[at] == 'I' ? -forCapital : forCapital);
        }
        return cost + bySize;
    }
};

}

void markBareStrokes(WordChunk& word) {
    const bool isNumber = countChunks(word, [](const SChunk& chunk) { return beginsWith(&chunk, Char::Letter); }) == 0;
    const SChunk* last = nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        const SChunk* before = std::exchange(last, &chunk);
        if (!isStroke(chunk) && !isReadAs(chunk, '1') && !isReadAs(chunk, 'i')) continue;
        const std::optional<StrokeEnds> ends = strokeEnds(chunk);
        chunk.flags |= marksOf(chunk, ends);
        if (isNumber && (beginsWith(before, Char::Digit) || beginsWith(chunk.next, Char::Digit)))
            pageLore().flaggedOnes += ends == allOf(StrokeEnd::Plain) ? -1 : 1;
    }
}

void readBareStrokes(WordChunk& word) {
    readOneBehindHyphen(word);
    if (std::ranges::none_of(chunksOf(word), [](const SChunk& chunk) { return chunk.flags & Chunk::EndsOfStroke; }))
        return;
    if (pageLore().hasFlaggedOnes()) readBareOnes(word);
    const Spelling spelling(pageLore().pageWords, Sequel::Other);
    const bool isInAddress = textOf(word).find('@') != std::string::npos;
    Chunks letters;
    const SChunk* before = nullptr; // that run of letters
    for (SChunk& chunk : chunksOf(word)) {
        if (beginsWith(&chunk, Char::Letter)) letters.push_back(&chunk);
        if (beginsWith(&chunk, Char::Letter) && chunk.next) continue;
        // "I'll", "l'Italia", "mg/l"
        const bool isShortened = (letters.size() == 1 && (chunk.next || isHyphenOfOption(before, word) ||
                                                          (before && isReadAs(*before, '/')))) ||
                                 (letters.size() == 2 && before && isQuoteStroke(*before));
        const bool mayBeForeign = isAmongForeign(word) || isBeforeUnknown(chunk, word, spelling);
        const bool mayBeSecond =
            !before && !chunk.next && (isBehindArticle(word) || (chunk.guesses && chunk.guesses->marks & Mark::Raised));
        if (!isShortened) StrokesOfWord(letters, isInAddress, mayBeForeign, mayBeSecond).settle(spelling);
        letters.clear();
        before = &chunk;
    }
}

/*
 * Turns the network's answers, logarithms for each class, into short lists of page codes with
 * chances, and weighs texts against them. A LineAlphabet, built from the characters enabled at
 * that moment, gives each class its code; framesOf makes Frames with it, or recalls them from a
 * memory that all calls share. costOfText and placesOf then walk a text's states, one for each
 * character and one for each gap and end, through the frames. The former adds up all ways; the
 * latter follows the cheapest and traces it back.
 */
#include "lines/proofreading/FrameChances.h"

#include "classify/languages/CharLookups.h"
#include "classify/languages/CharTables.h"
#include "host/CodePages.h"
#include "text/ActiveChars.h"
#include "text/Signs.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {

// Relative to the likeliest class: about 16.1 below it in logarithms. As chanceOf never falls to
// 0, no logarithm of a chance is infinite.
constexpr float leastChance = 1e-7F;

// States of a text that is being spread: even ones lie between its characters.
uint8_t codeOfState(std::string_view text, size_t state) { return state % 2 ? uint8_t(text[state / 2]) : noCharacter; }

// Of the states in one frame. Blanks at the ends are none.
class StateChances {
public:
    StateChances(std::string_view text, const Frame& frame)
        : text(text), frame(frame), between(frame.chanceOf(noCharacter)), atEnds(between + frame.chanceOf(' ')) {}

    // Before the first character and behind the last, a blank counts as nothing, so margins cost a
    // text little.
    float operator[](size_t state) const {
        if (state % 2) return frame.chanceOf(codeOfState(text, state));
        return state == 0 || state == 2 * text.size() ? atEnds : between;
    }

private:
    std::string_view text;
    const Frame& frame;
    float between, atEnds;
};

// A step of 2 leaps over the gap between two characters. In "ab", state 3 can follow state 1
// directly; in "aa" it can't, or one long a would pass for two. Gaps compare equal to each other,
// so they are entered by single steps.
size_t longestStepInto(std::string_view text, size_t state) {
    return std::min<size_t>(state, state >= 3 && codeOfState(text, state) != codeOfState(text, state - 2) ? 2 : 1);
}

bool isLatinLetter(char code) { return uint8_t(code) < 0x80 && Lang_CharHasFlags(uint8_t(code), Char::Letter); }

constexpr size_t classesAtOnce = 16;
// Or the last group would be read beyond the end of the answer.
static_assert(lineClasses % classesAtOnce == 0);

bool hasAnyFrom(float least, const float* answers) {
    int any = 0;
    for (size_t i = 0; i < classesAtOnce; ++i) any |= answers[i] >= least;
    return any;
}

// "XX", "XIX-XX"
bool beginsWithRomanNumber(std::string_view word) {
    // If the whole word is made of these letters, npos takes all of it. "XIX-XX" gives "XIX", and
    // the hyphen doesn't go on as a letter would; "IV" fails for want of an X.
    const std::string_view number = word.substr(0, word.find_first_not_of("IVXLCDM"));
    const bool goesOn = number.size() < word.size() && Lang_CharHasFlags(uint8_t(word[number.size()]), Char::Letter);
    return number.size() > 1 && !goesOn && number.find('X') != number.npos;
}

// The first reader knows some signs only by others that look like them.
int likenessOf(char16_t character, int code) {
    // Matched by position. This serves only to ask what is enabled: the alphabet still gets the
    // code of the sign itself.
    constexpr std::u16string_view unknown = u"¾µ÷", known = u"¼±+";
    const size_t place = unknown.find(character);
    return place == unknown.npos ? code : Lang_CodeOf(known[place]);
}

// The network takes many a г for an r where no other letter tells the alphabet: "2024 г."
bool isLoneR(std::string_view word) {
    const auto isLetter = [](char code) { return Lang_CharHasFlags(uint8_t(code), Char::Letter); };
    return word.starts_with('r') && std::ranges::none_of(word.substr(1), isLetter);
}

// On a page that was never on paper, the words of a table come again pixel for pixel.
class FrameMemory {
public:
    // What `read` gives, or gave for the same strip and enabled characters.
    template<class Read> const std::vector<Frame>& recall(const LineStrip& strip, Read read) {
        constexpr size_t mostGreys = 1 << 20; // of all strips
        // Frames hold codes of the alphabet, so they are worthless once other characters are
        // enabled. Size is tested before a strip is added, so the last one may exceed the limit.
        if (std::exchange(activation, Lang_CharActivation()) != Lang_CharActivation() || greysKept > mostGreys) {
            known.clear();
            greysKept = 0;
        }
        const std::string_view greys(reinterpret_cast<const char*>(strip.greys.data()), strip.greys.size());
        if (const auto same = known.find(greys); same != known.end()) return same->second;
        greysKept += greys.size();
        // The reference lasts only until a later call clears the map, which is why framesOf
        // returns a copy.
        return known.emplace(greys, read()).first->second;
    }

private:
    int activation = 0;
    size_t greysKept = 0;
    std::map<std::string, std::vector<Frame>, std::less<>> known;
};

}

LineAlphabet::LineAlphabet() : script(Lang_IsLatinScript() ? LineScript::Latin : LineScript::GreekAndCyrillic) {
    const int codePage = hostara::codePageOfWindows(Lang_CodePage());
    for (int code = Sign::Quarter; code < 256; ++code) {
        char16_t character = 0;
        if (!hostara::toUnicode(codePage, uint8_t(code), character)) continue;
        const bool isDash = Sign::isDash(code) || code == Sign::SoftHyphen;
        // A class below 0 means that the network has no such character; its plain form stays 0.
        const int lineClass = lineClassOf(script, code == Sign::SoftHyphen ? '-' : character);
        if (lineClass < 0) continue;
        const char16_t plain = isDash ? '-' : classesOf(script)[size_t(lineClass)];
        // Characters whose class stands for an ASCII one take that form; others, such as accented
        // letters, keep their own code.
        plainForms[size_t(code)] = uint8_t(plain < 0x80 ? plain : code);
        if (code == ' ' || Lang_CharIsEnabled(likenessOf(character, code)))
            codes[size_t(lineClass)] = plainForms[size_t(code)];
    }
    if (Lang_CodePage() == WindowsPage::Greek) { // the network has not learnt Ϊ and Ϋ: where it sees Ι and Υ, they stay
        plainForms[0xDA] = 0xC9;
        plainForms[0xDB] = 0xD5;
    }
    if (script != LineScript::Latin) {
        findOwnTwins();
        return;
    }
    // A foreign name is better without its accent than without the letter.
    for (size_t i = 0; i < withoutAccents.size(); ++i)
        if (uint8_t& code = codes[firstAccentedClass + i]; !code)
            code = codes[size_t(lineClassOf(script, char32_t(withoutAccents[i])))];
    // A price in yen is better with a Y than without any sign.
    if (uint8_t& yen = codes[size_t(lineClassOf(script, U'¥'))]; !yen) yen = codes[size_t(lineClassOf(script, U'Y'))];
}

// Where the look-alike is of the other case, the code's case twin is entered instead, so that the
// exchange keeps the case. A later code replaces an earlier one with the same twin.
void LineAlphabet::findOwnTwins() {
    for (int code = 0x80; code < 256; ++code) {
        if (!Lang_CharHasFlags(code, Char::Letter) || !Lang_CharIsEnabled(code)) continue;
        std::string twin;
        int pieces = 0;
        for (VariantCursor cursor; Lang_NextCharVariant(code, Variant::SamePicture, twin, pieces, cursor);) {
            if (twin.size() != 1 || !isLatinLetter(twin[0])) continue;
            const bool isOfCase =
                Lang_CharFlagBits(uint8_t(twin[0]), Char::Letter) == Lang_CharFlagBits(code, Char::Letter);
            ownTwins[size_t(twin[0])] = uint8_t(isOfCase ? code : Lang_CaseTwin(code));
        }
    }
}

// Each word is changed whole or not at all: one Latin letter without a twin keeps all of it Latin.
// Bytes are exchanged one for one, so the length stays. On Latin pages there are no twins, and
// nothing changes.
std::string LineAlphabet::inOwnLetters(std::string text) const {
    for (size_t start = 0, end; start < text.size(); start = end + 1) {
        end = std::min(text.find(' ', start), text.size());
        const std::span word = std::span(text).subspan(start, end - start);
        // Done before the test below, for which an r without a twin would make the word Latin.
        if (Lang_CodePage() == WindowsPage::Cyrillic && isLoneR({word.data(), word.size()})) word[0] = '\xE3';
        const auto isOnlyLatin = [this](char code) { return isLatinLetter(code) && !ownTwins[size_t(code)]; };
        if (std::ranges::any_of(word, isOnlyLatin) || beginsWithRomanNumber({word.data(), word.size()})) continue;
        for (char& code : word)
            if (isLatinLetter(code)) code = char(ownTwins[size_t(code)]);
    }
    return text;
}

Frame::Frame(const FrameAnswer& answer, const LineAlphabet& alphabet) {
    static const float toLeast = std::log(leastChance);
    float highest = answer[betweenCharacters], sum = 0;
    // The class between characters is entered here, as the loop starts at 1 and passes over
    // classes without a code.
    std::array<uint8_t, lineClasses> mayCount{betweenCharacters};
    size_t found = 1;
    for (size_t group = 0; group < lineClasses; group += classesAtOnce) {
        if (!hasAnyFrom(highest + toLeast, &answer[group])) continue; // as nearly all
        for (size_t i = std::max<size_t>(group, 1); i < group + classesAtOnce; ++i) {
            if (answer[i] < highest + toLeast || !alphabet.codeOf(i)) continue;
            highest = std::max(highest, answer[i]);
            mayCount[found++] = uint8_t(i);
        }
    }
    std::array<Chance, lineClasses> all;
    // Several classes may share a code, as é does with e when é is disabled. Relative chances of 1
    // and 0.5 then make one entry of 1.5; if the sum is 2, it ends as 0.75.
    std::array<uint8_t, 256> places{}; // of the codes in the list, from 1 on
    Chance* end = all.data();
    for (const size_t i : std::span(mayCount).first(found)) {
        // Tested again, since `highest` may have risen after the class was let in.
        if (answer[i] < highest + toLeast) continue;
        uint8_t& place = places[alphabet.codeOf(i)];
        if (!place) {
            *end++ = {alphabet.codeOf(i), 0};
            place = uint8_t(end - all.data());
        }
        // Relative to the highest, so nothing overflows, and the sum is at least 1.
        const float chance = std::exp(answer[i] - highest);
        all[size_t(place - 1)].chance += chance;
        sum += chance;
    }
    const auto isLikelier = [](const Chance& a, const Chance& b) {
        return a.chance != b.chance ? a.chance > b.chance : a.code < b.code;
    };
    count =
        size_t(std::partial_sort_copy(all.data(), end, chances.begin(), chances.end(), isLikelier) - chances.begin());
    // The sum includes what was cut off after the twelfth, so the kept chances may add up to less
    // than 1.
    for (size_t i = 0; i < count; ++i) chances[i].chance /= sum;
}

float Frame::chanceOf(uint8_t code) const {
    for (const Chance& one : likely())
        if (one.code == code) return one.chance;
    // A full list may have cut the code off, so it gets a quarter of the last chance: 0.0005 if
    // that is 0.002. From a shorter list, it was missing for being too unlikely or not in the
    // alphabet.
    return count == chances.size() ? chances.back().chance / 4 : leastChance;
}

std::vector<Frame> framesOf(const LineStrip& strip, const LineAlphabet& alphabet) {
    static FrameMemory memory;
    return memory.recall(strip, [&] {
        std::vector<Frame> frames;
        for (const FrameAnswer& answer : Nn_ReadStrip(strip, alphabet.script)) frames.emplace_back(answer, alphabet);
        return frames;
    });
}

float costOfText(std::string_view text, Frames frames) {
    std::vector<double> ways(2 * text.size() + 1);
    ways[0] = 1;
    double cost = 0;
    for (const Frame& frame : frames) {
        const StateChances chances(text, frame);
        double sum = 0;
        // Downwards, so that the lower states still hold the previous frame's values; upwards, one
        // frame could be used twice.
        for (size_t state = ways.size(); state-- > 0;) {
            for (size_t step = longestStepInto(text, state); step > 0; --step) ways[state] += ways[state - step];
            if (ways[state] > 0) sum += ways[state] *= chances[state];
        }
        // Keeps long passages from sinking to 0; what is divided out goes into the cost.
        for (double& way : ways) way /= sum;
        cost -= std::log(sum);
    }
    // A text may end in its last character or behind it. "a" over one frame with a chance of 0.9
    // costs -ln 0.9, about 0.105. One that needs more frames than there are, as "aa" in two, costs
    // some 690 more instead of infinity.
    return float(cost - std::log(ways.back() + (text.empty() ? 0 : ways.end()[-2]) + 1e-300));
}

std::vector<PlacedCharacter> placesOf(std::string_view text, Frames frames) {
    const size_t states = 2 * text.size() + 1;
    std::vector<float> costs(states, INFINITY);
    // For each frame and state, how many states back the best way came from; 0 means that it
    // stayed.
    std::vector<uint8_t> steps(frames.size() * states);
    costs[0] = 0;
    for (size_t frame = 0; frame < frames.size(); ++frame) {
        const StateChances chances(text, frames[frame]);
        for (size_t state = states; state-- > 0;) {
            uint8_t& best = steps[frame * states + state];
            for (uint8_t step = 1; step <= longestStepInto(text, state); ++step)
                if (costs[state - step] < costs[state - best]) best = step;
            costs[state] = costs[state - best] - std::log(chances[state]);
        }
    }
    std::vector<PlacedCharacter> places(text.size());
    // The first test keeps an empty text, with its single state, from reaching below 0.
    size_t state = states > 1 && costs[states - 2] < costs[states - 1] ? states - 2 : states - 1;
    for (size_t frame = frames.size(); frame-- > 0; state -= steps[frame * states + state]) {
        if (state % 2 == 0) continue;
        PlacedCharacter& place = places[state / 2];
        const float chance = frames[frame].chanceOf(codeOfState(text, state));
        // Frames come last to first, so each further one moves the middle back by half: 6, 5 and 4
        // give 6.5, 6 and 5.5. The best chance of them is kept.
        place = {place.chance > 0 ? place.frame - 0.5F : float(frame) + 0.5F, std::max(place.chance, chance)};
    }
    return places;
}

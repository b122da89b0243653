/*
 * Judges how well a spelling is formed and turns that into a cost. shapeOfWord strips the outer
 * marks, counts the kinds of characters and collects what is odd as flags; Lex_WordPenalty then
 * adds up a price for those flags or refuses the word. The two share nothing but the WordShape,
 * and both should be given the same categories, since some flags already depend on them.
 */
#include "classify/WordShape.h"

#include "classify/languages/Lexicons.h"
#include "classify/languages/WordCategories.h"
#include "text/ActiveChars.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <span>

namespace {

struct Counts {
    int capitals = 0, small = 0, digits = 0, signs = 0;
};

// The result is a view into the given text, so its distance from the start tells how many marks
// were taken off.
std::span<const uint8_t> withoutOuterMarks(std::span<const uint8_t> text) {
    while (!text.empty() && Lang_CharHasFlags(text.front(), Char::OpensWord)) text = text.subspan(1);
    while (!text.empty() && Lang_CharHasFlags(text.back(), Char::ClosesWord)) text = text.first(text.size() - 1);
    return text;
}

// Each part of a word is in small letters, in capitals, or in small letters behind one capital. Answers the capitals
// that stand inside, or -1 when the part is well formed.
int misplacedCapitals(std::span<const uint8_t> part) {
    const auto isCapital = [](uint8_t code) { return Lang_CharHasFlags(code, Char::Capital); };
    const auto isSmall = [](uint8_t code) { return Lang_CharHasFlags(code, Char::Small); };
    const auto firstLetter =
        std::ranges::find_if(part, [](uint8_t code) { return Lang_CharHasFlags(code, Char::Letter); });
    // Without small letters the part is all capitals, like "USA", or has no letters, and nothing
    // can be misplaced.
    if (firstLetter == part.end() || std::ranges::none_of(part, isSmall)) return -1;
    // Counting starts behind the first letter, so "Word" is well formed while "wOrD" has two
    // capitals inside.
    const auto inside = std::count_if(firstLetter + 1, part.end(), isCapital);
    return inside ? int(inside) : -1;
}

bool hasDigitBetweenLetters(std::span<const uint8_t> text) {
    bool letterBefore = false, digitSince = false;
    for (const uint8_t code : text) {
        if (Lang_CharHasFlags(code, Char::Digit)) {
            // Digits in front of the first letter do not count: "1st" and "A4" pass, "w0rd" does
            // not. Signs in between change nothing, so "a1-b" is caught as well.
            digitSince = letterBefore;
        } else if (Lang_CharHasFlags(code, Char::Letter)) {
            if (digitSince) return true;
            letterBefore = true;
        }
    }
    return false;
}

Counts countKinds(std::span<const uint8_t> text) {
    Counts counts;
    for (const uint8_t code : text) {
        if (Lang_CharHasFlags(code, Char::Capital))
            ++counts.capitals;
        else if (Lang_CharHasFlags(code, Char::Small))
            ++counts.small;
        else if (Lang_CharHasFlags(code, Char::Digit))
            ++counts.digits;
        else
            ++counts.signs;
    }
    return counts;
}

void judgeCapitals(WordShape& shape, std::span<const uint8_t> text, size_t secondPart) {
    int misplaced = -1;
    for (size_t start = 0, end = 0; end <= text.size(); ++end) {
        const bool isBetweenParts = end == text.size() || !Lang_CharHasFlags(text[end], Char::Letter | Char::Digit);
        // A second part cuts the word even between two letters. With the cut at 2, "DeWitt" is
        // judged as "De" and "Witt" and has no fault; without it the W would be misplaced.
        if (!isBetweenParts && (!secondPart || end != secondPart)) continue;
        if (const int inPart = misplacedCapitals(text.subspan(start, end - start)); inPart >= 0)
            misplaced = std::max(misplaced, 0) + inPart;
        // The separator becomes the head of the next part, which does no harm because
        // misplacedCapitals looks for the first letter.
        start = end;
    }
    if (misplaced < 0) return;
    shape.flags |= LexFlag::CaseFault;
    // The first misplaced capital is paid for by the CaseFault flag, so only the further ones are
    // surplus.
    shape.surplusCapitals = std::max(misplaced - 1, 0);
}

uint32_t signatureOf(std::span<const uint8_t> text) {
    uint8_t bytes[4]{};
    int place = 0;
    // Signs do not advance the place. The first letter goes into byte 1, the fourth into byte 0
    // and the fifth into byte 1 again. Letters four places apart can swap unnoticed, so equal
    // signatures do not prove equal words.
    for (const uint8_t code : text)
        if (Lang_CharHasFlags(code, Char::Letter | Char::Digit))
            bytes[++place % 4] ^= uint8_t(Lang_CharWidthByte(code));
    return uint32_t(bytes[0]) << 24 | uint32_t(bytes[1]) << 16 | uint32_t(bytes[2]) << 8 | bytes[3];
}

bool isInWordList(std::span<const uint8_t> text) {
    return Lex_FindInWordList({reinterpret_cast<const char*>(text.data()), text.size()});
}

}

WordShape shapeOfWord(const WordText& text, uint32_t categories, uint32_t wantedCategories) {
    const std::span<const uint8_t> whole = text.characters, inner = withoutOuterMarks(whole);
    WordShape shape{.length = int(inner.size())};
    // A rejected shape carries only its flag and length; the other fields keep their defaults.
    if (inner.empty() || std::ranges::find(inner, CharCode::NotRead) != inner.end()) {
        shape.flags = LexFlag::Rejected;
        return shape;
    }
    const size_t marksBefore = size_t(inner.data() - whole.data());
    // The second part is counted from the start of the whole text and must be moved by the marks
    // taken off: 3 behind one opening quote becomes 2. One that falls at or before the first kept
    // character is dropped.
    const size_t secondPart = size_t(text.secondPart) > marksBefore ? text.secondPart - marksBefore : 0;
    const Counts counts = countKinds(inner);
    const int letters = counts.capitals + counts.small;
    const auto isStrangeInside = [](uint8_t code) {
        return !Lang_CharHasFlags(code, Char::Letter | Char::Digit | Char::InsideWord);
    };
    const auto set = [&](bool condition, uint32_t flag) { shape.flags |= condition ? flag : 0; };

    shape.first = inner[0];
    shape.signature = signatureOf(inner);
    judgeCapitals(shape, inner, secondPart);
    set(counts.digits && categories & Category::Name, LexFlag::InnerDigits);
    set(hasDigitBetweenLetters(inner), LexFlag::OddLetter);
    set(std::ranges::any_of(inner, isStrangeInside), LexFlag::InnerSign);
    set(counts.signs > letters + counts.digits, LexFlag::ManySigns);
    set(counts.digits && letters, LexFlag::Mixed);
    set(wantedCategories && !(categories & wantedCategories), LexFlag::Unwanted);
    set(categories & Category::InWordList && !isInWordList(inner), LexFlag::Rejected);
    return shape;
}

std::optional<int> Lex_WordPenalty(const WordShape& shape, uint32_t categories) {
    constexpr uint32_t noSymbol = LexFlag::CaseFault | LexFlag::OddLetter | LexFlag::ManySigns;
    if (shape.flags & LexFlag::Rejected) return {};
    // This holds for words that are symbols and nothing else. ManySigns has its only effect here,
    // as it costs nothing below.
    if (categories == Category::Symbol && (shape.length == 1 || shape.flags & noSymbol)) return {};
    if (categories & Category::Name && shape.length < 3 && !Lang_CharHasFlags(shape.first, Char::Capital)) return {};

    int penalty = 0;
    if (shape.flags & LexFlag::Unwanted) {
        // A word of an unwanted category pays this flat price in place of the single faults,
        // though surplus capitals are still added at the end.
        penalty = 200;
    } else {
        if (shape.flags & LexFlag::CaseFault) penalty += 330;
        if (shape.length < 4) penalty += 20;
        if (shape.flags & LexFlag::Mixed) penalty += 500;
        // "w0rd" is both mixed and has a digit between letters, so it pays 1000.
        if (shape.flags & LexFlag::OddLetter) penalty += 500;
        if (shape.flags & LexFlag::InnerDigits) penalty += 250;
        if (shape.flags & LexFlag::InnerSign) penalty += 160;
        if (categories == Category::Numeric && shape.length == 1) penalty += 100;
    }
    // "wOrD" costs 330 for the case fault and 250 for its second misplaced capital, 580 in all.
    return penalty + 250 * shape.surplusCapitals;
}
